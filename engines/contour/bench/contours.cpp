// Evenly spaced levels on SIZE x SIZE heights, from the grid file to the finished table.
#include "engines/contour/luContour.h"
#include "gridfile/tests/test_grids.h"
#include "harness/workload.h"
#include "tables/Tabrix.h"

namespace contour {
namespace {

// Builds the grid and the levels once, outside the timed part, and times only the contouring and
// the opening of its table. The extent stays the same for every size, so a larger size means
// smaller cells.
template <class Contour>
void measure(harness::Run& run, int levelCount, Contour contour) {
    const int side = int(run.size());
    const auto lattice = gridfile::Lattice::fromCorner(0, 0, harness::benchExtent / side, side, side);
    const gridfile::OpenGrid grid(testgrids::makeGrid(run.folder().path("heights.tab"), lattice, run.heights()));
    std::vector<ContourLevel> levels;
    for (int step = 1; step <= levelCount; ++step) {
        // Dividing by one more than the count keeps the levels strictly inside the range: 20
        // levels lie at 1/21 to 20/21 of the way, none on the minimum or maximum.
        const double value = std::lerp(grid->surface->zmin, grid->surface->zmax, step / (levelCount + 1.0));
        levels.push_back({value, 1, 2, 0, 2, 0x808080, 0});
    }

    // Numbers the tables so that each round writes a new one instead of meeting the last round's.
    int round = 0;
    run.measure([&] {
        const std::string table = run.folder().path("contours" + std::to_string(++round) + ".tab");
        // A failed call throws, so it cannot pass for a fast round.
        gridfile::throwIfFailed(contour(grid.get(), table.c_str(), std::uint16_t(levels.size()), levels.data()));
        return tabrix::Table::open(table).rowCount();
    });
}

// These give both functions the same four-argument form that measure() calls; the null pointer
// stands for no progress callback.
constexpr auto traceLines = [](auto... arguments) { return luPlineContour(arguments..., nullptr); };
constexpr auto traceBands = [](auto... arguments) { return luRegionContour(arguments..., 1, nullptr); };
constexpr int few = 20, close = 300;

const harness::Workload lines("contour", {"4000"}, "200", [](harness::Run& run) { measure(run, few, traceLines); });
const harness::Workload bands("contour-regions", {"4000"}, "200",
                              [](harness::Run& run) { measure(run, few, traceBands); });
const harness::Workload closeLines("contour-close", {"8000"}, "200",
                                   [](harness::Run& run) { measure(run, close, traceLines); });
const harness::Workload closeBands("contour-close-regions", {"8000"}, "200",
                                   [](harness::Run& run) { measure(run, close, traceBands); });

}  // namespace
}  // namespace contour
