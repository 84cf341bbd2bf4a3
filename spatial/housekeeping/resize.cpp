#include <cmath>

#include "spatial/grids/grid_view.h"
#include "spatial/grids/new_grid.h"
#include "spatial/operation.h"

namespace spatial {

void resizeGrid(const GridHeader& source, double cellSize, const std::string& output, Progress& progress) {
    checkCellSize(cellSize);
    const auto nodesFor = [&](double length) { return std::ceil(length / cellSize + 1 - nodeTolerance); };
    const Lattice lattice = latticeFrom({source.xmin, source.ymin}, cellSize, nodesFor(source.xmax - source.xmin),
                                        nodesFor(source.ymax - source.ymin));
    const GridView view(source, lattice);
    GridCreation resized = createLike(source, outputTablePath(output.c_str(), source.type, {&source}),
                                      clauseForLattice(source, lattice), lattice);
    const auto sample = [&](const Band& band) { view.readRows(band.firstRow, band.cells); };
    require(fillLike(source, resized, progress, sample), status::cancelled);
    gridfile::throwIfFailed(
        finishGrid(resized, GridHistory("Grid Resize", {source.tablePath}).addRoundingOf({&source})));
}

LuErrorCode luResizeGrid(GridHeader* grid, double cellSize, const char* output, ProgressCallback callback) {
    return runOperation([&] {
        Progress progress(callback);
        resizeGrid(validGrid(grid), cellSize, textOf(output), progress);
    });
}

}  // namespace spatial
