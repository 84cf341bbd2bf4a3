/*
 * Spreads region values over rows of cells and sums them up again by region. The constructor reads
 * the table once for the box of all regions, fixes the lattice from it, then reads again and
 * spreads polygon by polygon: marksOf finds the cells and spread fills them. Later, take empties
 * cells of that same lattice, so a value is handed out once. Cells outside the extent are counted
 * but not stored.
 */
#include "engines/analysis/demograph/overlay_grid.h"

#include <algorithm>
#include <cmath>

#include "engines/analysis/common_lattice.h"
#include "engines/analysis/demograph/operation.h"
#include "spatial/region_scan.h"

namespace demograph {
namespace {

using geometry::Box;
using geometry::Point2;
using geometry::Ring;
using spatial::RegionScan;

constexpr double mostCells = 1e9;

/// How far above its lowest point a ring is scanned when it lies between two rows.
constexpr double aboveLowestPoint = 5e-6;

spatial::Rings moved(std::span<const Ring> rings, double northward) {
    spatial::Rings copy(rings.size());
    for (std::size_t ring = 0; ring < rings.size(); ++ring) {
        copy[ring].reserve(rings[ring].size());
        for (const Point2 corner : rings[ring]) copy[ring].push_back({corner.x, corner.y + northward});
    }
    return copy;
}

Point2 meanOf(const Ring& ring) {
    Point2 sum{};
    for (const Point2 corner : ring) sum = sum + corner;
    return (1 / double(ring.size())) * sum;
}

}  // namespace

bool OverlayGrid::hasRoomFor(const Box& extent, double cellSize) {
    const double columns = extent.width() / cellSize;
    const double rows = extent.height() / cellSize;
    return columns * rows <= mostCells && std::max(columns, rows) < gridfile::maxNodesPerSide;
}

OverlayGrid::OverlayGrid(analysis::RegionTable& regions, const Settings& settings, platform::Progress& progress,
                         double endPercent) {
    requireCellSize(settings.cellSize);
    const double cells = settings.extent.width() / settings.cellSize * (settings.extent.height() / settings.cellSize);
    require(cells <= mostCells, status::gridTooLarge);
    const int valueField = fieldOfColumn(regions.table(), settings.valueColumn);

    const int rowCount = regions.table().rowCount();
    progress.setStage(0, endPercent / 4);
    Box bounds;
    for (int row = 1; row <= rowCount; ++row) {
        for (const Ring& ring : regions.readRings(row)) bounds = bounds.joinedWith(Box::around(ring));
        stopUnless(progress.report(row, rowCount));
    }
    // Must stand between the two passes: it needs the box of all regions, and spread needs the
    // lattice and the rows made here.
    placeWindow(bounds, settings);

    progress.setStage(endPercent / 4, endPercent);
    for (int row = 1; row <= rowCount; ++row) {
        for (const OverlayPolygon& polygon : polygonsOf(regions.readRings(row)))
            if (polygon.compactness > settings.sliverThreshold)
                spread(polygon, regions.numberIn(valueField) * polygon.share, progress);
        stopUnless(progress.report(row, rowCount));
    }
}

void OverlayGrid::placeWindow(const Box& regions, const Settings& settings) {
    const std::optional<Box> area = analysis::sharedPart(regions, settings.extent);
    require(area && area->width() > 0 && area->height() > 0, status::nothingInExtent);
    const double cell = settings.cellSize;
    const auto cellOf = [&](Point2 point) {
        return Point2{analysis::wholeCellsIn(point.x - regions.low.x, cell),
                      analysis::wholeCellsIn(point.y - regions.low.y, cell)};
    };
    const Point2 first = cellOf(area->low);
    // The cell of the high end counts too: with regions from x = 0, cells of 10 and an area from
    // 25 to 47, first is 2, the last cell 4 and the count 3.
    const Point2 counts = cellOf(area->high) - first + Point2{1, 1};
    // Checked while still doubles, since converting a number beyond int would be undefined.
    require(std::max(counts.x, counts.y) <= gridfile::maxNodesPerSide, status::gridTooLarge);

    const int columns = int(counts.x);
    const int rows = int(counts.y);
    const Point2 southWest = regions.low + cell * (first + Point2{0.5, 0.5});
    lattice_ = gridfile::Lattice::fromCorner(southWest.x, southWest.y, cell, std::max(columns, 2), std::max(rows, 2));
    // Rows count from the north, so the null row added to a single one is row 0 and the window
    // starts at row 1; otherwise it starts at row 0.
    window_ = {lattice_.nrows - rows, 0, rows, columns};
    rows_.resize(lattice_.nrows);
}

void OverlayGrid::spread(const OverlayPolygon& polygon, double value, platform::Progress& progress) {
    const Marks marks = marksOf(polygon, progress);
    double kept = 0;
    double found = 0;
    for (const Run run : marks.runs) {
        kept += run.end - run.first;
        found += rows_[run.row].take(run.first, run.end);
    }
    // The value is divided by all cells of the polygon, so what falls outside the extent is
    // dropped; what was found is divided by the kept ones. A value of 100 for 10 cells, 4 of them
    // kept and holding 8 together, gives 10 + 2 in each.
    for (const Run run : marks.runs) rows_[run.row].put({run.first, run.end, value / marks.count + found / kept});
}

OverlayGrid::Marks OverlayGrid::marksOf(const OverlayPolygon& polygon, platform::Progress& progress) const {
    const double cell = lattice_.cellSize();
    // A point on the edge between two cells goes to the northern row, just as the floor below
    // gives it to the eastern column.
    const auto rowOf = [&](double y) { return std::ceil((lattice_.ymax - y) / cell - 0.5); };
    const Box box = Box::around(polygon.rings.front());
    Marks marks;
    if (!box.meets(Box{{lattice_.xmin, lattice_.ymin}, {lattice_.xmax, lattice_.ymax}}.grownBy(cell))) return marks;

    markInside(polygon.rings, 0, marks, progress);
    if (marks.count > 0) return marks;

    // No centre was held. A ring that lies between two rows of centres is moved until a line just
    // above its lowest point falls on a row: with centres at y = 5 and 15 and a ring from 7 to 9,
    // line is 5 and the shift -2.000005.
    const double line = lattice_.ymax - rowOf(box.low.y) * cell;
    const double nextLineUp = line < box.low.y ? line + cell : line;
    if (nextLineUp >= box.high.y)
        markInside(polygon.rings, line - (box.low.y + std::min(aboveLowestPoint, box.height() / 2)), marks, progress);
    if (marks.count > 0) return marks;

    // Still nothing, as for a ring between two columns: one cell is marked, so that the count is
    // not 0 and the value has a place.
    const Point2 mean = meanOf(polygon.rings.front());
    const double column = std::floor((mean.x - lattice_.xmin) / cell + 0.5);
    mark(rowOf(mean.y), column, column + 1, marks);
    return marks;
}

void OverlayGrid::markInside(std::span<const Ring> rings, double northward, Marks& marks,
                             platform::Progress& progress) const {
    constexpr int rowsPerReport = 256;
    for (RegionScan scan(moved(rings, northward), lattice_, RegionScan::Reach::BeyondGrid); scan.next();) {
        if (scan.row() % rowsPerReport == 0) stopUnless(progress.keepAlive());
        for (const spatial::CellRun run : scan.runs())
            mark(double(scan.row()), double(run.first), double(run.end), marks);
    }
}

// Takes doubles because cells far outside the grid may have numbers beyond int; the casts come
// after the clipping. Cells from -3 up to 5 in a window of 4 columns add 8 to the count but leave
// the run 0 to 4.
void OverlayGrid::mark(double row, double first, double end, Marks& marks) const {
    marks.count += end - first;
    first = std::max(first, 0.0);
    end = std::min<double>(end, window_.columns);
    if (first < end && row >= window_.firstRow && row < lattice_.nrows)
        marks.runs.push_back({int(row), int(first), int(end)});
}

double OverlayGrid::take(std::span<const Ring> region) {
    double sum = 0;
    // Scanned without Reach::BeyondGrid, since the row serves as an index of rows_.
    for (RegionScan scan(moved(region, 0), lattice_); scan.next();)
        for (const spatial::CellRun run : scan.runs()) sum += rows_[scan.row()].take(int(run.first), int(run.end));
    return sum;
}

}  // namespace demograph
