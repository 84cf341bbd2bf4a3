/*
 * Paints the banner in layers from the back: sky, landscape, logo and last the name, so that a
 * later layer covers an earlier one. The landscape is computed from a fixed formula at each paint
 * and scaled to the widget, so it follows resizing and keeps its shape. The logo and the name stay
 * at fixed pixel positions.
 */
#include "about/banner.h"

#include <QPainter>
#include <cmath>

#include "platform/ui/look.h"

namespace about {
namespace {

constexpr int profiles = 22;
constexpr int pointsPerProfile = 120;

/// The height, about 0 to 1, of a landscape over the unit square; it rises to the right, away from the texts.
double heightAt(double x, double depth) {
    const auto hill = [=](double hillX, double hillDepth, double width) {
        return std::exp(-std::pow((x - hillX) / width, 2) - std::pow((depth - hillDepth) / 0.3, 2));
    };
    const double roughness = 1 + 0.09 * std::sin(31 * x + 9 * depth) + 0.05 * std::sin(57 * x - 14 * depth);
    return roughness * (hill(0.84, 0.3, 0.13) + 0.42 * hill(0.58, 0.6, 0.12) + 0.2 * hill(0.18, 0.7, 0.16));
}

/// From the back to the front, each profile hiding what lies behind it.
void paintLandscape(QPainter& painter, const QSizeF& size) {
    for (int profile = 0; profile < profiles; ++profile) {
        // Dividing by one less than the count makes the last profile's depth exactly 1; the count
        // must therefore be at least 2.
        const double depth = static_cast<double>(profile) / (profiles - 1);
        QPolygonF line;
        for (int point = 0; point <= pointsPerProfile; ++point) {
            const double x = static_cast<double>(point) / pointsPerProfile;
            // Y grows downwards, so height is subtracted. On flat ground the back profile lies at
            // 0.74 of the widget's height and the front one at 1.01, just below its edge.
            line << QPointF(x * size.width(), size.height() * (0.74 + 0.27 * depth - 0.42 * heightAt(x, depth)));
        }
        const auto nearness = static_cast<float>(depth);
        painter.setPen(Qt::NoPen);
        painter.setBrush(QColor::fromHsvF(0.575F - 0.04F * nearness, 0.8F, 0.4F - 0.12F * nearness));
        // The two bottom corners go into a copy, so that the line drawn afterwards follows the
        // ridge alone and not the sides.
        painter.drawPolygon(QPolygonF(line) << QPointF(size.width(), size.height()) << QPointF(0, size.height()));
        painter.setPen(QPen(QColor::fromHsvF(0.53F - 0.3F * nearness, 0.45F, 0.9F, 0.45F + 0.4F * nearness), 1.1));
        painter.drawPolyline(line);
    }
}

}  // namespace

void Banner::paintEvent(QPaintEvent*) {
    const QRectF logo(28, 26, 64, 64);
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    QLinearGradient sky(0, 0, 0, height());
    sky.setColorAt(0, QColor(0x0b, 0x1f, 0x38));
    sky.setColorAt(1, QColor(0x17, 0x50, 0x8a));
    painter.fillRect(rect(), sky);
    paintLandscape(painter, size());
    platform::ui::paintLogo(painter, logo);

    QFont name = font();
    name.setPixelSize(36);
    name.setBold(true);
    painter.setFont(name);
    painter.setPen(Qt::white);
    painter.drawText(QPointF(textLeft - 3, logo.top() + 34), name_);
}

}  // namespace about
