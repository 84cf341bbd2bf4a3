// Twenty evenly spaced levels on SIZE x SIZE heights, from the grid file to the finished table.
#include "engines/contour/luContour.h"
#include "gridfile/tests/test_grids.h"
#include "harness/workload.h"
#include "tables/Tabrix.h"

namespace contour {
namespace {

template <class Contour>
void measure(harness::Run& run, Contour contour) {
    const int side = int(run.size());
    const auto lattice = gridfile::Lattice::fromCorner(0, 0, harness::benchExtent / side, side, side);
    const gridfile::OpenGrid grid(testgrids::makeGrid(run.folder().path("heights.tab"), lattice, run.heights()));
    std::vector<ContourLevel> levels;
    for (int step = 1; step <= 20; ++step)
        levels.push_back({std::lerp(grid->surface->zmin, grid->surface->zmax, step / 21.0), 1, 2, 0, 2, 0x808080, 0});

    int round = 0;
    run.measure([&] {
        const std::string table = run.folder().path("contours" + std::to_string(++round) + ".tab");
        gridfile::throwIfFailed(contour(grid.get(), table.c_str(), std::uint16_t(levels.size()), levels.data()));
        return tabrix::Table::open(table).rowCount();
    });
}

const harness::Workload lines("contour", {"4000"}, "200", [](harness::Run& run) {
    measure(run, [](auto... arguments) { return luPlineContour(arguments..., nullptr); });
});

const harness::Workload bands("contour-regions", {"4000"}, "200", [](harness::Run& run) {
    measure(run, [](auto... arguments) { return luRegionContour(arguments..., 1, nullptr); });
});

}  // namespace
}  // namespace contour
