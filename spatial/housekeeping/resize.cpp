#include <cmath>

#include "spatial/grids/bands.h"
#include "spatial/grids/grid_view.h"
#include "spatial/grids/new_grid.h"
#include "spatial/operation.h"

namespace spatial {

LuErrorCode luResizeGrid(GridHeader* grid, double cellSize, const char* output, ProgressCallback callback) {
    return runOperation([&] {
        const GridHeader& source = validGrid(grid);
        checkCellSize(cellSize);
        const auto nodesFor = [&](double length) { return std::ceil(length / cellSize + 1 - nodeTolerance); };
        const Lattice lattice = latticeFrom({source.xmin, source.ymin}, cellSize, nodesFor(source.xmax - source.xmin),
                                            nodesFor(source.ymax - source.ymin));
        const GridView view(source, lattice);
        GridCreation resized = createLike(source, outputTablePath(output, source.type, {&source}),
                                          clauseForLattice(source, lattice), lattice);
        Progress progress(callback);
        if (!fillGrid(resized, progress, [&](const Band& band) { view.readRows(band.firstRow, band.cells); })) {
            return status::cancelled;
        }
        return finishGrid(resized, {"Grid Resize", {source.tablePath}});
    });
}

}  // namespace spatial
