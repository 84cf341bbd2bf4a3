#include "platform/ui/patterns.h"

#include <QImage>
#include <QPainter>
#include <array>

namespace platform::ui {
namespace {

constexpr std::uint32_t firstOrnatePattern = 3;

}  // namespace

QPen patternPen(int width, std::uint32_t pattern, const QColor& colour) {
    if (pattern <= noPattern || width <= 0) return Qt::NoPen;
    constexpr int widestInPixels = 10;
    constexpr double pixelsPerPoint = 96.0 / 72;
    const double pixels = width <= widestInPixels ? width : (width - widestInPixels) / 10.0 * pixelsPerPoint;
    QPen pen(colour, pixels, Qt::SolidLine, Qt::FlatCap, Qt::RoundJoin);
    static const std::array<QList<qreal>, lastPenPattern - solidPattern> dashes{
        {{1, 2}, {2, 2}, {4, 3}, {8, 3}, {14, 4}, {8, 3, 1, 3}, {8, 3, 1, 3, 1, 3}}};
    if (pattern > solidPattern) pen.setDashPattern(dashes[(pattern - firstOrnatePattern) % dashes.size()]);
    return pen;
}

QBrush patternBrush(std::uint32_t pattern, const QColor& foreground, const std::optional<QColor>& background) {
    if (pattern <= noPattern) return Qt::NoBrush;
    if (pattern == solidPattern) return foreground;
    constexpr std::array<Qt::BrushStyle, lastBrushPattern - solidPattern> hatches{
        Qt::HorPattern,       Qt::VerPattern,    Qt::BDiagPattern,  Qt::FDiagPattern,  Qt::CrossPattern,
        Qt::DiagCrossPattern, Qt::Dense1Pattern, Qt::Dense2Pattern, Qt::Dense3Pattern, Qt::Dense4Pattern,
        Qt::Dense5Pattern,    Qt::Dense6Pattern, Qt::Dense7Pattern};
    QImage tile(8, 8, QImage::Format_ARGB32_Premultiplied);
    tile.fill(background.value_or(Qt::transparent));
    const Qt::BrushStyle hatch = hatches[(pattern - firstOrnatePattern) % hatches.size()];
    QPainter(&tile).fillRect(tile.rect(), QBrush(foreground, hatch));
    return tile;
}

}  // namespace platform::ui
