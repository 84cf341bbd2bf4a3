#pragma once

#include <QPolygonF>
#include <vector>

#include "platform/ui/chart/chart_plot.h"

namespace platform {
namespace ui LU_DOOR {

/// The mean distance in x between the points of `set`; 1 when there is none.
double pointSpacing(const Chart& chart, const DataSet& set);

/// One data set placed in its pane. All is cut to the pane before it is drawn, so that no device has to clip and a
/// deep zoom costs no more than the whole view.
class ChartSeries {
public:
    ChartSeries(const Chart& chart, const DataSet& set, PlottingMethod method, const ChartPane& pane, const Ink& ink);

    PlottingMethod method() const { return method_; }

    void paintArea(QPainter& painter) const;
    /// Paints the set's bars as number `position` of `count` data sets whose bars stand side by side.
    void paintBars(QPainter& painter, int position, int count) const;
    void paintLinesAndSymbols(QPainter& painter) const;

private:
    /// Points that follow each other without a gap.
    struct Run {
        QPolygonF places;
        std::vector<QColor> colours;
    };

    void paintLine(QPainter& painter, const QPolygonF& line, const QColor& colour) const;
    void paintRun(QPainter& painter, const Run& run, bool smooth) const;
    void paintBestFit(QPainter& painter, int degree) const;
    void paintSticks(QPainter& painter) const;
    void paintSymbols(QPainter& painter) const;
    double baseline() const;

    PlottingMethod method_;
    const ChartPane& pane_;
    Ink ink_;
    double spacing_;  ///< between points, on the sheet
    std::vector<Run> runs_;
};

}  // namespace ui
}  // namespace platform
