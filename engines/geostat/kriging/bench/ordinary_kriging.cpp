#include "engines/estimators/tests/bench_points.h"
#include "engines/geostat/kriging/luKrigLib.h"
#include "harness/workload.h"

namespace {

/// From point file to both finished grids: 200 x 200 nodes, the 16 nearest points, an exponential variogram.
const harness::Workload ordinary("kriging", {"20k"}, "1k", [](harness::Run& run) {
    const std::string points = estimators::writeBenchPoints(run);
    const std::string estimates = run.folder().path("estimates.tab");
    const std::string variances = run.folder().path("variances.tab");
    const semivar::VMD_Trans model{1, 25, {semivar::Exponential}, {8000}, {25000}};
    const double cellSize = harness::benchExtent / 200.5;
    run.measure(
        [&] {
            gridfile::throwIfFailed(kriging::luKriging(points.c_str(), estimates.c_str(), variances.c_str(),
                                                       geostat::OrdinaryKriging, 0, 1, 1, harness::benchExtent, 1, 1,
                                                       16, nullptr, cellSize, &model, nullptr));
            return estimators::middleValueOf(estimates);
        },
        [&] {
            estimators::removeGrid(estimates);
            estimators::removeGrid(variances);
        });
});

}  // namespace
