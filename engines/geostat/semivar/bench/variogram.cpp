/*
 * Times one variogram call from the name of a point file to a fitted model, with the points
 * written before the measured part so that making them does not count.
 */
#include <array>
#include <vector>

#include "engines/estimators/tests/bench_points.h"
#include "engines/geostat/semivar/luSemivar.h"
#include "harness/workload.h"

namespace {

/// From point file to fitted model: two directions, 100 lags up to half the diagonal.
const harness::Workload variogram("variogram", {"20k"}, "1k", [](harness::Run& run) {
    constexpr int lagCount = 100;
    const std::string points = estimators::writeBenchPoints(run);
    // The call takes six series, so `maxDirections` must be at least 6 for `series[5]` to exist.
    std::array<std::array<float, lagCount>, semivar::maxDirections> series{};
    run.measure([&] {
        // 100 lags of 707 reach out to 70,700.
        semivar::VCD_Trans request{2, 1, lagCount, 707, 0, {0, 90}, {45, 45}, -1e9F, 1e9F, {semivar::Semivariogram}};
        semivar::VMD_Trans model;
        gridfile::throwIfFailed(semivar::luVariogram(points.c_str(), &request, &model, series[0].data(),
                                                     series[1].data(), series[2].data(), series[3].data(),
                                                     series[4].data(), series[5].data(), nullptr));
        return model.sill[0];
    });
});

}  // namespace
