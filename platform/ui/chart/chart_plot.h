#pragma once

#include <map>
#include <optional>
#include <vector>

#include "platform/ui/chart/chart_scale.h"
#include "platform/ui/chart/chart_sheet.h"

namespace platform {
namespace ui LU_DOOR {

/// The ranges that the user has zoomed into.
struct ChartZoom {
    std::optional<ChartRange> x;
    std::map<int, ChartRange> y;  ///< by axis
};

/// The part of the plot that belongs to one y axis.
struct ChartPane {
    QRectF box;
    ChartScale x;
    ChartScale y;

    QPointF placeOf(double xValue, double yValue) const {
        return {box.left() + x.fractionOf(xValue) * box.width(), box.bottom() - y.fractionOf(yValue) * box.height()};
    }
    QPointF valuesAt(const QPointF& place) const {
        return {x.valueAt((place.x() - box.left()) / box.width()),
                y.valueAt((box.bottom() - place.y()) / box.height())};
    }
    /// The box with a little room around it, so that what lies on the edge counts as inside.
    QRectF reach() const { return box.adjusted(-0.5, -0.5, 0.5, 0.5); }
};

/// A `Chart` laid out on a sheet of a given size. It refers to the chart and lives no longer.
class ChartPlot {
public:
    ChartPlot(const Chart& chart, const ChartZoom& zoom, QSizeF size, const QFont& font);

    /// The panes, one for each y axis; none when the sheet is too small for a plot.
    const std::vector<ChartPane>& panes() const { return panes_; }
    void paint(QPainter& painter) const;

private:
    void layOutPanes(const ChartZoom& zoom);
    ChartScale yScale(int axis, double height, const ChartZoom& zoom) const;
    ChartScale xScale(double width, const ChartZoom& zoom) const;
    double widestLabel(const ChartScale& scale) const;

    void paintBackground(QPainter& painter, const ChartPane& pane) const;
    void paintDataSets(QPainter& painter, int axis) const;
    void paintYAxis(QPainter& painter, int axis) const;
    void paintXAxis(QPainter& painter) const;

    const Chart& chart_;
    ChartSheet sheet_;
    std::vector<ChartPane> panes_;
};

void paintPolarChart(QPainter& painter, const PolarChart& chart, QSizeF size, const QFont& font);

}  // namespace ui
}  // namespace platform
