/*
 * Turns one data set into places on its pane and draws them by plotting method. The constructor
 * splits the points into runs at each point without a value, and the paint methods work on these
 * runs, so nothing is joined across a gap except by a best fit. Areas and bars have calls of their
 * own, so that the caller can put the fills of several sets below their lines. The pane is held by
 * reference and must outlive the series.
 */
#include "platform/ui/chart/chart_series.h"

#include <QPainter>
#include <algorithm>

#include "platform/ui/chart/chart_curves.h"

namespace platform::ui {

double pointSpacing(const Chart& chart, const DataSet& set) {
    const auto hasValue = [&chart](const ChartPoint& point) { return !chart.isNull(point); };
    const auto first = std::ranges::find_if(set.points, hasValue);
    if (first == set.points.end()) return 1;
    // base() points one past the element found, hence the 1 taken off. Null points between first
    // and last still count as steps: x values of 0, null and 2 give a spacing of 1.
    const auto last = std::find_if(set.points.rbegin(), set.points.rend(), hasValue).base() - 1;
    return last->x != first->x ? std::abs(last->x - first->x) / static_cast<double>(last - first) : 1;
}

ChartSeries::ChartSeries(const Chart& chart, const DataSet& set, PlottingMethod method, const ChartPane& pane,
                         const Ink& ink)
    : method_(method),
      pane_(pane),
      ink_(ink),
      spacing_(pointSpacing(chart, set) / pane.x.range().span() * pane.box.width()) {
    bool afterGap = true;
    for (const ChartPoint& point : set.points) {
        if (chart.isNull(point)) {
            afterGap = true;
            continue;
        }
        // A run begins only with a point that has a value, so no run is empty, which the calls of
        // front and back in paintArea rely on. Several nulls in a row make one gap.
        if (std::exchange(afterGap, false)) runs_.emplace_back();
        runs_.back().places << pane.placeOf(point.x, point.y);
        runs_.back().colours.push_back(ink.colourOf(point));
    }
}

double ChartSeries::baseline() const {
    // Zero, or the nearest edge where zero is out of view: with a range of 5 to 10, bars rise from
    // the bottom of the pane.
    return std::clamp(pane_.placeOf(0, 0).y(), pane_.box.top(), pane_.box.bottom());
}

void ChartSeries::paintArea(QPainter& painter) const {
    constexpr int opacity = 80;
    QColor colour = ink_.colour;
    colour.setAlpha(opacity);
    painter.setPen(Qt::NoPen);
    painter.setBrush(colour);
    for (const Run& run : runs_) {
        QPolygonF shape = run.places;
        shape << QPointF(run.places.back().x(), baseline()) << QPointF(run.places.front().x(), baseline());
        painter.drawPolygon(clippedShape(shape, pane_.box));
    }
}

void ChartSeries::paintBars(QPainter& painter, int position, int count) const {
    constexpr double narrowestWithGaps = 4;
    // With a spacing of 50 and two sets, the group is 40 wide and each bar 20, from -20 to 0 and
    // from 0 to 20 around the point. Below a spacing of 4 the groups overlap by half a unit, so
    // that no seams show.
    const double groupWidth = spacing_ < narrowestWithGaps ? spacing_ + 0.5 : 0.8 * spacing_;
    const double width = groupWidth / count;
    for (const Run& run : runs_) {
        for (qsizetype index = 0; index < run.places.size(); ++index) {
            const QPointF top = run.places[index] + QPointF(position * width - groupWidth / 2, 0);
            const QRectF bar = QRectF(top, QPointF(top.x() + width, baseline())).normalized() & pane_.box;
            if (!bar.isEmpty()) painter.fillRect(bar, run.colours[index]);
        }
    }
}

void ChartSeries::paintLinesAndSymbols(QPainter& painter) const {
    switch (method_) {
        case PlottingMethod::Point:
        case PlottingMethod::Bar: break;
        case PlottingMethod::PointsPlusLine:
        case PlottingMethod::Line:
        case PlottingMethod::Area:
            for (const Run& run : runs_) paintRun(painter, run, false);
            break;
        case PlottingMethod::PointsPlusSpline:
        case PlottingMethod::Spline:
            for (const Run& run : runs_) paintRun(painter, run, true);
            break;
        case PlottingMethod::PointsPlusBestFitLine: paintBestFit(painter, 1); break;
        case PlottingMethod::PointsPlusBestFitCurve: paintBestFit(painter, 3); break;
        case PlottingMethod::Stick: paintSticks(painter); break;
    }
    if (drawsSymbols(method_) || ink_.addsSymbols) paintSymbols(painter);
}

void ChartSeries::paintLine(QPainter& painter, const QPolygonF& line, const QColor& colour) const {
    // Filling the outline of a line takes time with the square of its crossings, so long ones go in pieces.
    constexpr qsizetype pointsAtOnce = 200;
    painter.setPen(ink_.pen(colour));
    for (const QPolygonF& stretch : clippedLine(line, pane_.reach())) {
        // Each piece starts with the last point of the one before, so the line stays joined: 450
        // points go as 0 to 200, 200 to 400 and 400 to 449.
        for (qsizetype first = 0; first + 1 < stretch.size(); first += pointsAtOnce) {
            painter.drawPolyline(&stretch[first], static_cast<int>(std::min(pointsAtOnce + 1, stretch.size() - first)));
        }
    }
}

void ChartSeries::paintRun(QPainter& painter, const Run& run, bool smooth) const {
    // A lone point has no line to show it, so it gets a dot.
    if (run.places.size() == 1 && pane_.reach().contains(run.places[0])) {
        painter.setPen(Qt::NoPen);
        painter.setBrush(run.colours[0]);
        painter.drawEllipse(run.places[0], 1.5, 1.5);
    }
    const QPolygonF line = smooth ? splineThrough(run.places) : run.places;
    const int pieces = smooth ? splinePieces : 1;
    qsizetype from = 0;
    // A stretch ends where the next point has another colour. Points in red, red, blue, blue give
    // a red line from 0 to 1 and a blue one from 1 to 3.
    for (qsizetype to = 1; to < run.places.size(); ++to) {
        if (to + 1 < run.places.size() && run.colours[to + 1] == run.colours[to]) continue;
        paintLine(painter, line.mid(from * pieces, (to - from) * pieces + 1), run.colours[to]);
        from = to;
    }
}

void ChartSeries::paintBestFit(QPainter& painter, int degree) const {
    QPolygonF places;
    // The fit takes in all points with a value, also those outside the pane.
    for (const Run& run : runs_) places << run.places;
    paintLine(painter, bestFit(places, degree, pane_.box.left(), pane_.box.right()), ink_.colour);
}

void ChartSeries::paintSticks(QPainter& painter) const {
    // Sticks closer than this would beat against the pixels; they are widened until they touch.
    constexpr double crowded = 4;
    for (const Run& run : runs_) {
        for (qsizetype index = 0; index < run.places.size(); ++index) {
            const QPointF tip = run.places[index];
            if (tip.x() < pane_.reach().left() || tip.x() > pane_.reach().right()) continue;
            QPen pen = ink_.pen(run.colours[index]);
            // A round cap would lengthen the stick beyond its value.
            pen.setCapStyle(Qt::FlatCap);
            if (spacing_ < crowded) pen.setWidthF(std::max(pen.widthF(), spacing_ + 1));
            painter.setPen(pen);
            const double top = std::clamp(tip.y(), pane_.box.top(), pane_.box.bottom());
            if (top != baseline()) painter.drawLine(QLineF(tip.x(), baseline(), tip.x(), top));
        }
    }
}

void ChartSeries::paintSymbols(QPainter& painter) const {
    constexpr double sparseDistance = 45;
    // A distance of 0 holds back no symbol. With 45, places at 0, 20, 40 and 60 get symbols at 0
    // and 60.
    const double leastDistance = drawsSymbols(method_) ? 0 : sparseDistance;
    std::optional<double> lastX;
    for (const Run& run : runs_) {
        for (qsizetype index = 0; index < run.places.size(); ++index) {
            const QPointF place = run.places[index];
            if (!pane_.reach().contains(place) || (lastX && std::abs(place.x() - *lastX) < leastDistance)) continue;
            ink_.drawSymbol(painter, place, run.colours[index]);
            lastX = place.x();
        }
    }
}

}  // namespace platform::ui
