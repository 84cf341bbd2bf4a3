/*
 * Times kriging from a point file to the grids of estimates and variances. `measure` writes the
 * points before the measured work starts, then hands the harness two functions: one that gets a
 * model and krigs with it, and one that removes both grids. The workloads differ in their settings
 * and in where the model comes from: one states it outright, the other derives it from the same
 * point file.
 */
#include <array>
#include <functional>
#include <numbers>

#include "engines/estimators/tests/bench_points.h"
#include "engines/geostat/kriging/luKrigLib.h"
#include "harness/workload.h"

namespace {

// The diagonal of a square with the side `benchExtent`.
constexpr double diagonal = harness::benchExtent * std::numbers::sqrt2;

struct Setting {
    double cellSize;
    double searchRadius;
    int leastPoints;
    int mostPoints;
};

/// From point file to both finished grids.
void measure(harness::Run& run, const Setting& setting,
             const std::function<semivar::VMD_Trans(const std::string& points)>& modelOf) {
    const std::string points = estimators::writeBenchPoints(run);
    const std::string estimates = run.folder().path("estimates.tab");
    const std::string variances = run.folder().path("variances.tab");
    run.measure(
        [&] {
            // The model is made inside the measured work, so a workload that has to find its
            // variogram pays for that here.
            const semivar::VMD_Trans model = modelOf(points);
            gridfile::throwIfFailed(kriging::luKriging(points.c_str(), estimates.c_str(), variances.c_str(),
                                                       geostat::OrdinaryKriging, 0, 1, 1, setting.searchRadius, 1,
                                                       setting.leastPoints, setting.mostPoints, nullptr,
                                                       setting.cellSize, &model, nullptr));
            return estimators::middleValueOf(estimates);
        },
        [&] {
            estimators::removeGrid(estimates);
            estimators::removeGrid(variances);
        });
}

/// 200 x 200 nodes, the 16 nearest points, an exponential variogram.
const harness::Workload ordinary("kriging", {"20k"}, "1k", [](harness::Run& run) {
    // The extent is 200.5 cells, well clear of a whole number, so a rounding error in the division
    // can't tip a truncated count of nodes.
    measure(run, {harness::benchExtent / 200.5, harness::benchExtent, 1, 16},
            [](const std::string&) { return semivar::VMD_Trans{1, 25, {semivar::Exponential}, {8000}, {25000}}; });
});

/// What the interpolation wizard proposes for so many points, whose model it finds by itself.
const harness::Workload byDefault("kriging-default", {"1m"}, "1k", [](harness::Run& run) {
    constexpr double cellSize = diagonal / 1000;
    // Sizes the rows of `out` as well as the request; the two must agree, as the call gets bare
    // pointers without lengths.
    constexpr int lagCount = 502;
    measure(run, {cellSize, harness::benchExtent, 3, 10}, [](const std::string& points) {
        semivar::VCD_Trans request{2, 1, lagCount, cellSize, 0, {0, 90}, {45, 45}, -1e9F, 1e9F, {1}};
        // Only the model is used afterwards. The six rows are there because the call is given a
        // place for its curves, so `maxDirections` must be at least 6.
        std::array<std::array<float, lagCount>, semivar::maxDirections> out;
        semivar::VMD_Trans model;
        gridfile::throwIfFailed(semivar::luSampledVariogram(points.c_str(), &request, &model, out[0].data(),
                                                            out[1].data(), out[2].data(), out[3].data(), out[4].data(),
                                                            out[5].data(), nullptr));
        return model;
    });
});

}  // namespace
