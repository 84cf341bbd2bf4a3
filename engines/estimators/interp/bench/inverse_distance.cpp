/*
 * Runs inverse distance weighting over benchmark points and registers it as two workloads, one
 * with a single sector and one with four. The point file, cell size and radius are settled before
 * measuring. The harness then gets one callback that interpolates and reads a value back, and
 * another that removes the grid.
 */
#include <cmath>

#include "engines/estimators/interp/luInterp.h"
#include "engines/estimators/tests/bench_points.h"
#include "harness/workload.h"

namespace {

/// From point file to finished grid: 2000 x 2000 nodes and their margin, the 12 nearest within 2.5 mean spacings.
void measureInverseDistance(harness::Run& run, unsigned sectors) {
    const std::string points = estimators::writeBenchPoints(run);
    const std::string grid = run.folder().path("surface.tab");
    // Fewer than 100,000 points get 200 cells across the extent instead of 2000.
    const double cellSize = harness::benchExtent / (run.size() < 100'000 ? 200 : 2000);
    const double radius = 2.5 * harness::benchExtent / std::sqrt(static_cast<double>(run.size()));
    // One sector keeps 12 points and four keep 3 each, so both workloads blend about as many.
    const int perSector = 12 / static_cast<int>(sectors);
    run.measure(
        [&] {
            gridfile::throwIfFailed(interp::luInvDistWeighting(points.c_str(), grid.c_str(), cellSize, radius, 2,
                                                               radius, 0, 1, 1, perSector, sectors, nullptr));
            return estimators::middleValueOf(grid);
        },
        [&] { estimators::removeGrid(grid); });
}

const harness::Workload nearest("idw", {"100k", "1m"}, "2k", [](harness::Run& run) { measureInverseDistance(run, 1); });
const harness::Workload zones("zones", {"100k"}, "2k", [](harness::Run& run) { measureInverseDistance(run, 4); });

}  // namespace
