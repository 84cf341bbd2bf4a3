#include "desk/map/qt_styles.h"

#include <QPainter>
#include <QPainterPath>
#include <cmath>

#include "desk/map/viewport.h"
#include "platform/ui/app.h"

namespace desk {
namespace {

/// A regular figure of radius 1 with a corner at the top; with an `innerRadius`, a star.
QPainterPath regularFigure(int corners, double innerRadius = 0) {
    const int steps = innerRadius > 0 ? 2 * corners : corners;
    QPolygonF outline;
    for (int step = 0; step <= steps; ++step) {
        const double angle = 2 * std::numbers::pi * step / steps;
        outline << QPointF(std::sin(angle), -std::cos(angle)) * (innerRadius > 0 && step % 2 == 1 ? innerRadius : 1);
    }
    QPainterPath path;
    path.addPolygon(outline);
    return path;
}

/// Shapes from 32 on: six filled ones, then the same six hollow. All others are circles.
constexpr int blankShape = 31;
constexpr int firstFilledShape = 32;
constexpr int firstHollowShape = 38;
constexpr int figureCount = 6;

QPainterPath figureOf(int shape) {
    const bool isKnown = shape >= firstFilledShape && shape < firstHollowShape + figureCount;
    QPainterPath path;
    switch (isKnown ? (shape - firstFilledShape) % figureCount : -1) {
        case 0: path.addRect(-0.85, -0.85, 1.7, 1.7); return path;
        case 1: return regularFigure(4);
        case 3: return regularFigure(5, 0.45);
        case 4: return regularFigure(3);
        case 5: return QTransform::fromScale(1, -1).map(regularFigure(3));
        default: path.addEllipse(QPointF(), 1, 1); return path;
    }
}

QPainterPath glyphOf(const Symbol& symbol) {
    QFont font(platform::ui::fromAnsi(symbol.name.view()));
    font.setPixelSize(64);
    QPainterPath path;
    path.addText(0, 0, font, QString(QChar(symbol.shape)));
    const QRectF box = path.boundingRect();
    if (box.isEmpty()) return figureOf(0);
    const double scale = 2 / std::max(box.width(), box.height());
    return QTransform().rotate(-symbol.rotationTenths / 10.0).scale(scale, scale).map(path.translated(-box.center()));
}

}  // namespace

QPen toQPen(const Pen& pen, double pixelRatio) {
    QPen made = platform::ui::patternPen(static_cast<int>(pen.width), pen.pattern, toColour(pen.colour));
    made.setWidthF(made.widthF() * pixelRatio);
    return made;
}

QBrush toQBrush(const Brush& brush) {
    const auto background = brush.transparent != 0 ? std::nullopt : std::optional(toColour(brush.background));
    return platform::ui::patternBrush(brush.pattern, toColour(brush.foreground), background);
}

QFont toQFont(const Font& font) {
    QFont made(platform::ui::fromAnsi(font.name.view()));
    if (font.size > 0) made.setPixelSize(qRound(font.size * pixelsPerPoint));
    made.setBold((font.styleBits & boldBit) != 0);
    made.setItalic((font.styleBits & italicBit) != 0);
    made.setUnderline((font.styleBits & underlineBit) != 0);
    return made;
}

QImage symbolPicture(const Symbol& symbol, double diameterPixels) {
    constexpr double smallestWithShape = 2;
    constexpr double smallestWithOutline = 5;
    const int side = diameterPixels < smallestWithShape ? 1 : 2 * qRound(diameterPixels / 2 + 0.5) + 1;
    const QColor colour = toColour(symbol.colour);
    const bool isVector = symbol.kind == geo::SymbolKind::Vector;
    const bool isBlank = isVector && symbol.shape == blankShape;
    QImage picture(side, side, QImage::Format_ARGB32_Premultiplied);
    picture.fill(side == 1 && !isBlank ? colour : Qt::transparent);
    if (side == 1 || isBlank) return picture;

    const bool isHollow = isVector && symbol.shape >= firstHollowShape && symbol.shape < firstHollowShape + figureCount;
    const QPainterPath figure = symbol.kind == geo::SymbolKind::Font ? glyphOf(symbol) : figureOf(symbol.shape);
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.translate(side / 2.0, side / 2.0);
    painter.setPen(Qt::NoPen);
    if (isHollow) {
        painter.setPen(colour);
    } else {
        painter.setBrush(colour);
        if (isVector && diameterPixels >= smallestWithOutline) painter.setPen(QPen(colour.darker(170), 0.8));
    }
    painter.drawPath(QTransform::fromScale(diameterPixels / 2, diameterPixels / 2).map(figure));
    return picture;
}

}  // namespace desk
