#include "desk/windows/map_furniture.h"

#include <QPainter>
#include <cmath>

#include "platform/locale_settings.h"
#include "platform/ui/app.h"
#include "platform/ui/look.h"

namespace desk {
namespace {

namespace colours = platform::ui::colours;

constexpr int margin = 10;
constexpr int padding = 8;

/// The largest 1, 2 or 5 times a power of ten that is not above `limit`.
double roundBelow(double limit) {
    const double power = std::pow(10, std::floor(std::log10(limit)));
    return limit >= 5 * power ? 5 * power : limit >= 2 * power ? 2 * power : power;
}

}  // namespace

QString lengthText(double metres) {
    using platform::NumberStyle;
    constexpr double metresPerKilometre = 1000;
    const bool isFar = metres >= metresPerKilometre;
    const double length = isFar ? metres / metresPerKilometre : metres;
    const std::string number = length >= 100 ? platform::formatNumber(length, NumberStyle::Grouped, 0)
                                             : platform::formatNumber(length, NumberStyle::General, 3);
    return platform::ui::toQt(number) + (isFar ? " km" : " m");
}

void paintScaleBar(QPainter& painter, const QRect& area, double metresPerPixel) {
    constexpr double longestBar = 130;
    if (!(metresPerPixel > 0) || !std::isfinite(metresPerPixel)) return;
    const double metres = roundBelow(longestBar * metresPerPixel);
    const double length = metres / metresPerPixel;
    const QString text = lengthText(metres);
    const QSizeF size(length + painter.fontMetrics().horizontalAdvance(text) + 3 * padding,
                      painter.fontMetrics().height() + padding);
    const QRectF card(QPointF(area.left() + margin, area.bottom() - margin - size.height()), size);

    painter.setPen(Qt::NoPen);
    painter.setBrush(QColor(255, 255, 255, 215));
    painter.drawRoundedRect(card, 4, 4);
    painter.setPen(QPen(colours::text, 1.2));
    const QPointF start(card.left() + padding, card.center().y() + 3);
    const QPointF end = start + QPointF(length, 0);
    const QPointF tick(0, -6);
    painter.drawPolyline(QPolygonF({start + tick, start, end, end + tick}));
    painter.drawText(card.adjusted(0, 0, -padding, 0), Qt::AlignRight | Qt::AlignVCenter, text);
}

void paintWarning(QPainter& painter, const QRect& area, const QString& text) {
    constexpr QColor paleAmber{0xfd, 0xf1, 0xd6};
    const QRect strip(area.topLeft(), QSize(area.width(), painter.fontMetrics().height() + 2 * padding));
    const QRect inner = strip.adjusted(margin, 0, -margin, 0);
    painter.fillRect(strip, paleAmber);
    painter.setPen(colours::text);
    painter.drawText(inner, Qt::AlignVCenter, painter.fontMetrics().elidedText(text, Qt::ElideMiddle, inner.width()));
}

}  // namespace desk
