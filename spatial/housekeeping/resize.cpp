#include <cmath>

#include "spatial/grids/grid_view.h"
#include "spatial/grids/new_grid.h"
#include "spatial/operation.h"

namespace spatial {

GridCreation createResized(const GridHeader& grid, double cellSize, const std::string& output) {
    checkCellSize(cellSize);
    const auto nodesFor = [&](double length) { return std::ceil(length / cellSize + 1 - nodeTolerance); };
    const Lattice lattice =
        latticeFrom({grid.xmin, grid.ymin}, cellSize, nodesFor(grid.xmax - grid.xmin), nodesFor(grid.ymax - grid.ymin));
    return createLike(grid, outputTablePath(output.c_str(), grid.type, {&grid}), clauseForLattice(grid, lattice),
                      lattice);
}

void fillResized(const GridHeader& grid, GridCreation& resized, Progress& progress) {
    GridView view(grid, resized.lattice());
    view.restoreWholeNumbers();
    const auto sample = [&](const Band& band) { view.readRows(band.firstRow, band.cells); };
    require(fillLike({&grid}, resized, progress, sample), status::cancelled);
}

LuErrorCode luResizeGrid(GridHeader* grid, double cellSize, const char* output, ProgressCallback callback) {
    return runOperation([&] {
        const GridHeader& source = validGrid(grid);
        GridCreation resized = createResized(source, cellSize, textOf(output));
        Progress progress(callback);
        fillResized(source, resized, progress);
        return finishGrid(resized, GridHistory("Grid Resize", {source.tablePath}).addRoundingOf({&source}));
    });
}

}  // namespace spatial
