/*
 * Paints the gradient bar from the gradient and the histogram bars kept at the last resize, and
 * changes neither. paintEvent works from back to front: frame and title, histogram, axis, colour
 * row, then the markers, so each step may cover what came before. All steps take their places from
 * bar(), plot() and xOf(), which the mouse handling uses too; that is why a marker is hit where it
 * is seen.
 */
#include <QPainter>
#include <QPainterPath>
#include <algorithm>

#include "colourpicker/gradient_bar.h"
#include "gridfile/format/histogram_bars.h"
#include "platform/locale_settings.h"
#include "platform/ui/app.h"
#include "platform/ui/look.h"

namespace colourpicker {
namespace {

namespace colours = platform::ui::colours;

QColor toQColor(Rgb colour) {
    return QColor::fromRgb(gridfile::packHostColour(colour));
}

/// One row of pixels from the grid's minimum to its maximum.
QImage colourRow(const Gradient& gradient, int width) {
    const Stops stops = gradient.byValue();
    QImage row(width, 1, QImage::Format_RGB32);
    for (int x = 0; x < width; ++x) {
        // The first pixel gets the minimum and the last the maximum: a width of 5 gives the
        // fractions 0, 0.25, 0.5, 0.75 and 1. The width must be more than 1, or this divides by
        // zero.
        row.setPixelColor(x, 0, toQColor(colourOf(stops, gradient.range().valueAt(x / (width - 1.0)))));
    }
    return row;
}

}  // namespace

void GradientBar::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(hasFocus() ? colours::accent : colours::border);
    painter.setBrush(Qt::white);
    // Moved in by half a pixel, so that the outline one pixel wide fills whole pixels and is not
    // blurred by the antialiasing.
    painter.drawRoundedRect(QRectF(rect()).adjusted(0.5, 0.5, -0.5, -0.5), 3, 3);
    painter.setPen(colours::quietText);
    painter.drawText(QRect(bar().left(), 0, bar().width(), plot().top()), Qt::AlignCenter, title_);

    paintHistogram(painter);
    paintAxis(painter);
    // One image pixel for each pixel of the screen: at a ratio of 1.5 a bar 344 wide gets a row of
    // 516, which drawImage stretches to the bar's height.
    painter.drawImage(bar(), colourRow(gradient_, qRound(bar().width() * devicePixelRatioF())));
    painter.setPen(colours::border);
    painter.setBrush(Qt::NoBrush);
    painter.drawRect(QRectF(bar()).adjusted(-0.5, -0.5, 0.5, 0.5));

    for (int index = 0; index < gradient_.count(); ++index) {
        if (gradient_.isVisible(index) && index != gradient_.selected()) paintMarker(painter, index);
    }
    // Painted last, so that no neighbour covers the selected marker; markerAt prefers it in the
    // same way on a shared column.
    if (const std::optional<int> selected = gradient_.selected()) paintMarker(painter, *selected);
}

/// The area under the curve is tinted with the colours that its cells get on the map. Bars that rise beyond the top
/// have a gap below it.
void GradientBar::paintHistogram(QPainter& painter) const {
    if (histogram_.empty()) return;
    const QRectF area = plot();
    constexpr double gapOfCutBars = 3;
    // At least 1, so that bars without cells do not lead to a division by zero below.
    const double top = std::max(gridfile::topOfBars(histogram_), 1.0);
    const Stops stops = gradient_.byValue();
    QPolygonF curve;
    const auto columnAt = [&](double place) {
        // The half is that of xOf, so bars and markers line up; rounding then finds the nearest
        // pixel edge. With a lastColumn() of 343, place 1 gives 343.5 and so 344, the full width
        // of the area.
        return area.left() + std::clamp(std::round(place * lastColumn() + 0.5), 0.0, area.width());
    };
    painter.save();
    // With antialiasing, neighbouring bars could show seams where they meet. The restore below
    // brings it back, and full opacity, for the curve.
    painter.setRenderHint(QPainter::Antialiasing, false);
    painter.setOpacity(0.6);
    for (const gridfile::HistogramBar& bar : histogram_) {
        const double left = columnAt(bar.from);
        const double width = columnAt(bar.to) - left;
        const double height = std::min(bar.cells / top, 1.0) * area.height();
        const QColor colour = toQColor(colourOf(stops, gradient_.range().valueAt(bar.middle())));
        painter.fillRect(QRectF(left, area.bottom() - height, width, height), colour);
        if (bar.cells > top)
            painter.fillRect(QRectF(left, area.top() + 2 * gapOfCutBars, width, gapOfCutBars), Qt::white);
        // Two points at the same height for each bar make the curve a row of steps.
        curve << QPointF(left + 0.5, area.bottom() - height) << QPointF(left + width - 0.5, area.bottom() - height);
    }
    painter.restore();
    painter.setPen(QPen(colours::quietText, 0));
    painter.drawPolyline(curve);
}

void GradientBar::paintAxis(QPainter& painter) const {
    // Indexed by a tick's rank, which must therefore be 0, 1 or 2.
    constexpr int tickLengths[] = {3, 5, 8};
    constexpr double gapBetweenLabels = 10;
    // The bottom of a QRectF is its true lower edge, one more than that of the QRect.
    const double baseline = QRectF(plot()).bottom() + 0.5;
    painter.setPen(colours::text);
    painter.drawLine(QLineF(bar().left(), baseline, bar().right() + 1, baseline));

    const ValueAxis axis = valueAxis(gradient_.range());
    double freeFrom = 0;
    for (const AxisTick& tick : axis.ticks) {
        const double x = xOf(tick.value);
        painter.drawLine(QLineF(x, baseline, x, baseline + tickLengths[tick.rank]));
        if (!tick.isLabelled) continue;
        const QString label =
            platform::ui::toQt(platform::formatNumber(tick.value, platform::NumberStyle::General, axis.digits));
        const double labelWidth = fontMetrics().horizontalAdvance(label);
        const double left = std::max(std::min(x - labelWidth / 2, width() - labelWidth - 3), 3.0);
        // Ticks must come from left to right for this. A label at 100 that is 40 wide frees the
        // axis from 150 on; one that would begin at 148 is left out, while its tick stays.
        if (left < freeFrom) continue;
        painter.drawText(QPointF(left, baseline + 8 + fontMetrics().ascent()), label);
        freeFrom = left + labelWidth + gapBetweenLabels;
    }
}

/// A pentagon that points at the bar and holds the stop's colour, and a line through the histogram above it.
void GradientBar::paintMarker(QPainter& painter, int index) const {
    const bool isSelected = index == gradient_.selected();
    const double x = xOf(gradient_.at(index).value);
    const QColor outline = isSelected && hasFocus() ? colours::accent : colours::quietText;
    painter.setPen(isSelected ? QPen(outline) : QPen(colours::disabledText, 1, Qt::DotLine));
    painter.drawLine(QLineF(x, plot().top(), x, plot().bottom()));

    static const QPolygonF pentagon({{0, 0}, {7, 8}, {7, 24}, {-7, 24}, {-7, 8}});
    const QPointF tip(x, bar().bottom() + 3.5);
    // Set anew, as the line above may have left a dotted pen.
    painter.setPen(outline);
    painter.setBrush(isSelected ? outline : colours::window);
    painter.drawPolygon(pentagon.translated(tip));
    painter.setPen(isSelected ? QColor(Qt::white) : colours::border);
    painter.setBrush(toQColor(gradient_.at(index).colour));
    painter.drawRect(QRectF(-5, 10, 10, 12).translated(tip));
}

}  // namespace colourpicker
