#include "engines/estimators/kernel/luKernel.h"
#include "engines/estimators/tests/bench_points.h"
#include "harness/workload.h"

namespace {

/// What the dialog proposes for points over a square: a radius of a quarter of the diagonal.
const harness::Workload smoothing("kernel", {"100k", "1m"}, "2k", [](harness::Run& run) {
    constexpr double radius = 0.35 * harness::benchExtent;
    const std::string points = estimators::writeBenchPoints(run);
    const std::string grid = run.folder().path("density.tab");
    run.measure(
        [&] {
            gridfile::throwIfFailed(kernel::luKernelSmooth(points.c_str(), grid.c_str(), harness::benchExtent / 200,
                                                           radius, 0, kernel::RadiusSearch, 1, 1, kernel::Epanechnikov,
                                                           0, 0, 0, nullptr));
            return estimators::middleValueOf(grid);
        },
        [&] { estimators::removeGrid(grid); });
});

}  // namespace
