/*
 * Lays a chart out as panes stacked over a common x axis and paints them. The constructor does the
 * measuring: the sheet first takes its room for titles and legend, then layOutPanes divides what
 * is left, choosing scales from zoom, manual range or data. Painting only reads that result, pane
 * by pane, with the x axis last. The chart is held by reference and the legend entries point into
 * its data sets, so neither may change or go away while the plot is in use.
 */
#include "platform/ui/chart/chart_plot.h"

#include <QPainter>
#include <algorithm>
#include <limits>

#include "platform/ui/chart/chart_series.h"

namespace platform::ui {
namespace {

constexpr double tickLength = 4;
constexpr double labelGap = 3;
constexpr double shadowOffset = 3;
constexpr double smallestPane = 8;

int axisCount(const Chart& chart) {
    return std::min(static_cast<int>(chart.axes.size()), Chart::mostAxes);
}

// A set's own method wins over that of its axis. An axis number outside the drawn axes falls back
// to Line, so that the legend can still ask about a set that no pane shows.
PlottingMethod methodOf(const Chart& chart, const DataSet& set) {
    const bool hasAxis = set.axis >= 0 && set.axis < axisCount(chart);
    return set.method.value_or(hasAxis ? chart.axes[set.axis].method : PlottingMethod::Line);
}

// Has one entry for every data set, labelled or not, because inkOf finds an entry by the index of
// its data set. Leaving some out would shift the looks of the others.
std::vector<ChartSheet::LegendEntry> legendEntries(const Chart& chart) {
    std::vector<ChartSheet::LegendEntry> entries;
    entries.reserve(chart.dataSets.size());
    for (const DataSet& set : chart.dataSets) entries.push_back({&set, methodOf(chart, set)});
    return entries;
}

/// The smallest range around the values that it is given; 0 to 1 without any.
class RangeFinder {
public:
    void add(double value) { found_ = {std::min(found_.minimum, value), std::max(found_.maximum, value)}; }
    ChartRange range() const { return found_.minimum <= found_.maximum ? found_ : ChartRange{}; }

private:
    // Starts reversed, so that the first value replaces both ends; still reversed means that
    // nothing was added.
    ChartRange found_{std::numeric_limits<double>::max(), std::numeric_limits<double>::lowest()};
};

/// The middle of the pixel, where a line one pixel wide is sharp.
double sharp(double coordinate) {
    return std::floor(coordinate) + 0.5;
}

}  // namespace

ChartPlot::ChartPlot(const Chart& chart, const ChartZoom& zoom, QSizeF size, const QFont& font)
    : chart_(chart), sheet_(chart, legendEntries(chart), size, font) {
    layOutPanes(zoom);
}

void ChartPlot::layOutPanes(const ChartZoom& zoom) {
    const int count = axisCount(chart_);
    const double line = sheet_.lineHeight();
    const double titleRoom = 1.5 * line;
    const double paneGap = 1.2 * line;
    QRectF area = sheet_.freeArea();
    // The 0.6 of a line at the top leaves room for the upper half of a label that stands at the
    // top edge of the first pane.
    area.adjust(0, 0.6 * line, 0, -(tickLength + labelGap + line + (chart_.xTitle.isEmpty() ? 0 : titleRoom)));

    double shares = 0;
    for (int axis = 0; axis < count; ++axis) shares += chart_.axes[axis].share;
    // With 424 units of height, a line of 20 and shares of 1 and 3, the gap takes 24 and the panes
    // get 100 and 300.
    const double heightPerShare = (area.height() - (count - 1) * paneGap) / shares;
    std::vector<ChartScale> scales;
    double labelRoom = 0;
    bool hasTitles = false;
    for (int axis = 0; axis < count; ++axis) {
        const double height = chart_.axes[axis].share * heightPerShare;
        // Written as a negation so that a NaN height also ends here. Panes are added only after
        // both size checks, so a sheet that is too small gets none and paint shows just the sheet
        // itself.
        if (!(height >= smallestPane)) return;
        scales.push_back(yScale(axis, height, zoom));
        labelRoom = std::max(labelRoom, widestLabel(scales.back()));
        hasTitles = hasTitles || !chart_.axes[axis].title.isEmpty();
    }
    area.setLeft(area.left() + (hasTitles ? titleRoom : 0) + labelRoom + labelGap + tickLength);
    // Half of a label at the right end sticks out past the frame. Taking off that room changes the
    // width, so the x scale is made anew below.
    area.setRight(area.right() - widestLabel(xScale(area.width(), zoom)) / 2);
    if (area.width() < smallestPane) return;

    const ChartScale x = xScale(area.width(), zoom);
    double top = area.top();
    for (int axis = 0; axis < count; ++axis) {
        const double bottom = top + chart_.axes[axis].share * heightPerShare;
        const QRectF box(QPointF(sharp(area.left()), sharp(top)), QPointF(sharp(area.right()), sharp(bottom)));
        panes_.push_back({box, x, scales[axis]});
        top = bottom + paneGap;
    }
}

ChartScale ChartPlot::yScale(int axis, double height, const ChartZoom& zoom) const {
    // One step for each 2.2 lines, at most 10: a height of 220 with lines of 20 asks for 5.
    const double steps = std::min(height / (2.2 * sheet_.lineHeight()), 10.0);
    if (zoom.y.contains(axis)) return {zoom.y.at(axis), steps, ChartScale::Ends::AsGiven};
    if (const auto& manual = chart_.axes[axis].manualRange) return {*manual, steps, ChartScale::Ends::AsGiven};

    RangeFinder finder;
    for (const DataSet& set : chart_.dataSets) {
        if (set.axis != axis) continue;
        const PlottingMethod method = methodOf(chart_, set);
        if (method == PlottingMethod::Stick || method == PlottingMethod::Bar)
            finder.add(0);  // their length is the value
        for (const ChartPoint& point : set.points) {
            if (!chart_.isNull(point)) finder.add(point.y);
        }
    }
    return {finder.range(), steps, ChartScale::Ends::OnMarks};
}

ChartScale ChartPlot::xScale(double width, const ChartZoom& zoom) const {
    RangeFinder finder;
    for (const DataSet& set : chart_.dataSets) {
        const PlottingMethod method = methodOf(chart_, set);
        const bool standsOnAxis = method == PlottingMethod::Stick || method == PlottingMethod::Bar;
        // Half a bar group takes 0.4 of the spacing, so 0.6 leaves 0.2 to the frame. Bars at x 1,
        // 2 and 3 give the range 0.4 to 3.6.
        const double room = standsOnAxis ? 0.6 * pointSpacing(chart_, set) : 0;
        for (const ChartPoint& point : set.points) {
            if (chart_.isNull(point)) continue;
            finder.add(point.x - room);
            finder.add(point.x + room);
        }
    }
    const ChartRange range = zoom.x.value_or(finder.range());
    const double line = sheet_.lineHeight();
    // How far marks must stand apart depends on their labels, which in turn depend on the step. A
    // trial with marks about 4 lines apart gives labels to measure, and the final scale spaces its
    // marks by the widest of them.
    const ChartScale finest(range, width / (4 * line), ChartScale::Ends::AsGiven);
    return {range, width / std::max(4 * line, widestLabel(finest) + 1.5 * line), ChartScale::Ends::AsGiven};
}

double ChartPlot::widestLabel(const ChartScale& scale) const {
    const QFontMetricsF metrics(sheet_.labelFont());
    double widest = 0;
    for (const double mark : scale.marks()) widest = std::max(widest, metrics.horizontalAdvance(scale.label(mark)));
    return widest;
}

void ChartPlot::paint(QPainter& painter) const {
    sheet_.paint(painter);
    for (int axis = 0; axis < static_cast<int>(panes_.size()); ++axis) {
        paintBackground(painter, panes_[axis]);
        paintYAxis(painter, axis);
        paintDataSets(painter, axis);
    }
    if (!panes_.empty()) paintXAxis(painter);
}

void ChartPlot::paintBackground(QPainter& painter, const ChartPane& pane) const {
    const ChartStyle& style = sheet_.style();
    painter.fillRect(pane.box.translated(shadowOffset, shadowOffset), style.shadowColour);
    painter.fillRect(pane.box, style.graphBackground);
    painter.setPen(sheet_.gridPen());
    if (style.gridLines == GridLines::Both || style.gridLines == GridLines::XOnly) {
        for (const double mark : pane.x.marks()) {
            const double x = sharp(pane.placeOf(mark, 0).x());
            painter.drawLine(QLineF(x, pane.box.top() + 0.5, x, pane.box.bottom()));
        }
    }
    if (style.gridLines == GridLines::Both || style.gridLines == GridLines::YOnly) {
        for (const double mark : pane.y.marks()) {
            const double y = sharp(pane.placeOf(0, mark).y());
            painter.drawLine(QLineF(pane.box.left() + 0.5, y, pane.box.right(), y));
        }
    }
    painter.setPen(sheet_.framePen());
    painter.setBrush(Qt::NoBrush);
    painter.drawRect(pane.box);
}

void ChartPlot::paintDataSets(QPainter& painter, int axis) const {
    std::vector<ChartSeries> series;
    for (std::size_t index = 0; index < chart_.dataSets.size(); ++index) {
        const DataSet& set = chart_.dataSets[index];
        // inkOf needs the index among all data sets, not among those of this axis, to match the
        // legend.
        if (set.axis == axis)
            series.emplace_back(chart_, set, methodOf(chart_, set), panes_[axis], sheet_.inkOf(index));
    }
    const auto isBar = [](const ChartSeries& one) { return one.method() == PlottingMethod::Bar; };
    const auto barSets = static_cast<int>(std::ranges::count_if(series, isBar));
    int barSet = 0;
    // The fills of all sets come before lines and symbols, so that no area or bar hides the line
    // of another set. A bar set without values still takes its slot in the group.
    for (const ChartSeries& one : series) {
        if (one.method() == PlottingMethod::Area) one.paintArea(painter);
        if (isBar(one)) one.paintBars(painter, barSet++, barSets);
    }
    for (const ChartSeries& one : series) one.paintLinesAndSymbols(painter);
}

void ChartPlot::paintYAxis(QPainter& painter, int axis) const {
    const ChartPane& pane = panes_[axis];
    const double line = sheet_.lineHeight();
    const double left = sheet_.freeArea().left();
    painter.setFont(sheet_.labelFont());
    for (const double mark : pane.y.marks()) {
        const double y = sharp(pane.placeOf(0, mark).y());
        painter.setPen(sheet_.framePen());
        painter.drawLine(QLineF(pane.box.left() - tickLength, y, pane.box.left(), y));
        painter.setPen(sheet_.style().textColour);
        const QRectF box(left, y - line / 2, pane.box.left() - tickLength - labelGap - left, line);
        painter.drawText(box, Qt::AlignRight | Qt::AlignVCenter | Qt::TextDontClip, pane.y.label(mark));
    }
    painter.save();
    painter.setPen(sheet_.style().textColour);
    painter.setFont(sheet_.axisTitleFont());
    // After the turn, x runs up the page from half a line below the pane. The title may thus
    // overshoot by half a line at each end, and the gap of 1.2 lines keeps neighbours apart.
    painter.translate(left, pane.box.bottom() + line / 2);
    painter.rotate(-90);
    drawFittedText(painter, QRectF(0, 0, pane.box.height() + line, line), Qt::AlignCenter, chart_.axes[axis].title);
    painter.restore();
}

void ChartPlot::paintXAxis(QPainter& painter) const {
    // All panes share the x scale and the left and right edges, so the last one can stand for
    // them.
    const ChartPane& pane = panes_.back();
    const double line = sheet_.lineHeight();
    const double labelTop = pane.box.bottom() + tickLength + labelGap;
    painter.setFont(sheet_.labelFont());
    for (const double mark : pane.x.marks()) {
        const double x = sharp(pane.placeOf(mark, 0).x());
        painter.setPen(sheet_.framePen());
        painter.drawLine(QLineF(x, pane.box.bottom(), x, pane.box.bottom() + tickLength));
        painter.setPen(sheet_.style().textColour);
        painter.drawText(QRectF(x - 1, labelTop, 2, line), Qt::AlignCenter | Qt::TextDontClip, pane.x.label(mark));
    }
    painter.setPen(sheet_.style().textColour);
    painter.setFont(sheet_.axisTitleFont());
    drawFittedText(painter, QRectF(pane.box.left(), labelTop + 1.4 * line, pane.box.width(), line), Qt::AlignCenter,
                   chart_.xTitle);
}

}  // namespace platform::ui
