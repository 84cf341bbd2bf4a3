#include <algorithm>
#include <cmath>
#include <vector>

#include "spatial/grids/bands.h"
#include "spatial/grids/grid_view.h"
#include "spatial/grids/new_grid.h"
#include "spatial/objects/table_input.h"
#include "spatial/operation.h"

namespace spatial {
namespace {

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

}  // namespace

LuErrorCode luTrimGrid(const char* tablePath, std::int32_t row, GridHeader* grid, const char* output,
                       ProgressCallback callback) {
    return runOperation([&] {
        const gridfile::GridReader source(validGrid(grid));
        const std::string regionTable = tablePathOf(tablePath);
        const Rings region = regionOnGrid(regionTable, row, *grid);
        const std::string outputTable = outputTablePath(output, grid->type, {grid});
        refuseToReplace(outputTable, regionTable);
        const CellBlock kept = blockUnder(region, source.lattice());
        const Lattice lattice = latticeOfBlock(source.lattice(), kept);
        GridCreation trimmed = createLike(*grid, outputTable, grid->coordSys, lattice);

        Progress progress(callback);
        std::vector<float> buffer(kept.columns);
        bool hasValue = false;
        for (RegionScan scan(region, lattice); scan.next();) {
            if (!progress.report(scan.row(), kept.rows)) return status::cancelled;
            for (const CellRun run : scan.runs()) {
                const CellBlock to{static_cast<int>(scan.row()), static_cast<int>(run.first), 1,
                                   static_cast<int>(run.end - run.first)};
                const std::span<float> cells(buffer.data(), to.columns);
                readCells(source, {kept.firstRow + to.firstRow, kept.firstColumn + to.firstColumn, 1, to.columns},
                          cells);
                hasValue = hasValue || std::ranges::any_of(cells, [](float cell) { return !gridfile::isNull(cell); });
                writeCells(trimmed, to, cells);
            }
        }
        require(hasValue, status::onlyNullCells, "the region holds no cell with a value");
        if (!progress.report(1, 1)) return status::cancelled;
        return finishGrid(trimmed, {"Grid Trim", {grid->tablePath, regionTable}});
    });
}

}  // namespace spatial
