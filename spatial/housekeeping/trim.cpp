#include <algorithm>
#include <cmath>
#include <vector>

#include "gridfile/format/circle.h"
#include "spatial/grids/grid_view.h"
#include "spatial/grids/new_grid.h"
#include "spatial/objects/table_input.h"
#include "spatial/operation.h"

namespace spatial {
namespace {

constexpr double surveyedPercent = 40;

/// A region in the west, as a grid that counts its longitudes up to 360 degrees holds it.
Rings turnedOnto(const GridHeader& grid, Rings region) {
    Extent extent;
    extent.include(region);
    if (extent.rect().xMax > grid.xmin || !gridfile::reachesBeyondDateLine(grid)) return region;
    for (Ring& ring : region) {
        for (Point& point : ring) point.x += gridfile::fullCircle;
    }
    return region;
}

/// The columns of a full circle, when a region lies on both sides of the meridian where a grid that counts its
/// longitudes up to 360 degrees begins and ends; else 0.
int columnsOfCircle(const GridHeader& grid, const Rings& region) {
    Extent extent;
    extent.include(region);
    const double west = extent.rect().xMin;
    const bool goesAround = gridfile::reachesBeyondDateLine(grid) && west < grid.xmin &&
                            west + gridfile::fullCircle <= grid.xmax && extent.rect().xMax >= grid.xmin;
    return goesAround ? static_cast<int>(std::lround(gridfile::fullCircle / grid.cellSize)) : 0;
}

/// The lattice with so many more columns in the west.
Lattice widened(Lattice lattice, int columns) {
    lattice.xmin -= columns * lattice.cellSize();
    lattice.ncols += columns;
    return lattice;
}

/// The rows and columns whose nodes lie within the region's extent.
CellBlock blockUnder(const Rings& region, const Lattice& lattice) {
    Extent extent;
    extent.include(region);
    const tabrix::TbxlRect rect = extent.rect();
    const auto firstNode = [&](double offset, int count) {
        return static_cast<int>(std::clamp(std::ceil(offset / lattice.cellSize() - nodeTolerance), 0.0, count - 1.0));
    };
    const auto lastNode = [&](double offset, int count) {
        return static_cast<int>(std::clamp(std::floor(offset / lattice.cellSize() + nodeTolerance), 0.0, count - 1.0));
    };
    const int firstRow = firstNode(lattice.y(0) - rect.yMax, lattice.nrows);
    const int firstColumn = firstNode(rect.xMin - lattice.xmin, lattice.ncols);
    return atLeastTwoByTwo({firstRow, firstColumn, lastNode(lattice.y(0) - rect.yMin, lattice.nrows) - firstRow + 1,
                            lastNode(rect.xMax - lattice.xmin, lattice.ncols) - firstColumn + 1},
                           lattice);
}

/// Visits the cells of a grid inside a region, run by run; `at` is their place in `lattice`. Its corner lies in the
/// grid's own lattice, or that widened by a full circle: west of the grid follow its last columns. False after a
/// cancel.
template <class Visit>
bool forEachRunInside(const Rings& region, const Lattice& lattice, const gridfile::GridReader& source,
                      gridfile::NodeIndex corner, int circle, Progress& progress, const Visit& visit) {
    std::vector<float> buffer(lattice.ncols);
    const auto visitCells = [&](std::int64_t row, CellRun run, int shift) {
        run.end = std::min<std::int64_t>(run.end, source.ncols() - shift);
        if (run.first >= run.end) return;
        const CellBlock at{static_cast<int>(row), static_cast<int>(run.first), 1,
                           static_cast<int>(run.end - run.first)};
        const std::span<float> cells(buffer.data(), at.columns);
        readCells(source, {corner.row + at.firstRow, at.firstColumn + shift, 1, at.columns}, cells);
        visit(at, cells);
    };
    for (RegionScan scan(region, lattice); scan.next();) {
        if (!progress.report(scan.row(), lattice.nrows)) return false;
        for (const CellRun run : scan.runs()) {
            const std::int64_t seam = std::clamp<std::int64_t>(circle - corner.column, run.first, run.end);
            visitCells(scan.row(), {run.first, seam}, corner.column);
            visitCells(scan.row(), {seam, run.end}, corner.column - circle);
        }
    }
    return progress.report(1, 1);
}

}  // namespace

LuErrorCode luTrimGrid(const char* tablePath, std::int32_t row, GridHeader* grid, const char* output,
                       ProgressCallback callback) {
    return runOperation([&] {
        gridfile::GridReader source(validGrid(grid));
        const std::string regionTable = tablePathOf(tablePath);
        const Rings region = turnedOnto(*grid, regionOnGrid(regionTable, row, *grid));
        const std::string outputTable = outputTablePath(output, grid->type, {grid});
        refuseToReplace(outputTable, regionTable);
        const int circle = columnsOfCircle(*grid, region);
        const Lattice reach = widened(source.lattice(), circle);
        const CellBlock kept = blockUnder(region, reach);
        const Lattice lattice = latticeOfBlock(reach, kept);
        GridCreation trimmed = createLike(*grid, outputTable, grid->coordSys, lattice);
        source.restoreWholeNumbers(kept.firstRow, kept.rows);

        Progress progress(callback);
        const auto forEachRun = [&](const auto& visit) {
            return forEachRunInside(region, lattice, source, {kept.firstRow, kept.firstColumn}, circle, progress,
                                    visit);
        };
        progress.setStage(0, surveyedPercent);
        gridfile::ValueRange values;
        if (!forEachRun([&](const CellBlock&, std::span<const float> cells) { values.include(cells); })) {
            return status::cancelled;
        }
        require(!values.empty, status::onlyNullCells, "the region holds no cell with a value");
        if (source.wholeNumbers() != nullptr) trimmed.makeRoomFor(values);
        trimmed.copyMeaningOf(*grid, values);
        progress.setStage(surveyedPercent, 100);
        if (!forEachRun([&](const CellBlock& at, std::span<const float> cells) { writeCells(trimmed, at, cells); })) {
            return status::cancelled;
        }
        return finishGrid(trimmed, GridHistory("Grid Trim", {grid->tablePath, regionTable}).addRoundingOf({grid}));
    });
}

}  // namespace spatial
