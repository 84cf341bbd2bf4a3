#include "ui/interpolation/variogram/variogram_engine.h"

#include <cmath>
#include <limits>

#include "engines/estimators/node_layout.h"
#include "ui/frame/session/engines.h"
#include "ui/frame/session/messages.h"

namespace gridman {
namespace {

constexpr int mostLags = 10000;
/// The first two hold the pairs at one place and those less than half a lag size apart.
constexpr int extraLags = 2;

double reachOf(const spatial::PointFileHeader& points) {
    return estimators::extentOf(points).diagonal() / 2;
}

LagSeries zeros(int count) {
    LagSeries series;
    series.fill(std::vector<float>(count));
    return series;
}

semivar::VCD_Trans requestFor(const spatial::PointFileHeader& points, const Directions& directions, double lagSize) {
    // Of equal values the library shall say that they have no variogram, not that their limits are wrong.
    const float upper = std::max(points.zmax, std::nextafter(points.zmin, std::numeric_limits<float>::max()));
    semivar::VCD_Trans request{.directions = directions.count,
                               .statistics = 1,
                               .lagCount = static_cast<int>(lagsFor(points, lagSize)),
                               .lagSize = static_cast<float>(lagSize),
                               .lower = points.zmin,
                               .upper = upper};
    for (int index = 0; index < directions.count; ++index) {
        request.azimuth[index] = static_cast<float>(directions.DirectionAngles[index]);
        request.tolerance[index] = static_cast<float>(directions.DirectionTolerances[index]);
        request.type[index] = semivar::Semivariogram;
    }
    return request;
}

}  // namespace

ModelCurves ModelCurves::blank(const semivar::VCD_Trans& request) {
    constexpr int leastSteps = 200;
    const int lagSteps = std::max(request.lagCount - 1, 1);
    const int stepsPerLag = (leastSteps + lagSteps - 1) / lagSteps;
    return {.step = static_cast<double>(request.lagSize) / stepsPerLag, .series = zeros(lagSteps * stepsPerLag + 1)};
}

double lagsFor(const spatial::PointFileHeader& points, double lagSize) {
    constexpr double slack = 1e-9;  // a size that divides the reach must not lose a lag by rounding
    return std::floor(reachOf(points) / lagSize + slack) + extraLags;
}

double smallestLagSize(const spatial::PointFileHeader& points) {
    return reachOf(points) / (mostLags - extraLags);
}

std::optional<ExperimentalVariogram> computeExperimental(const std::string& pointFile,
                                                         const spatial::PointFileHeader& points,
                                                         const Directions& directions, double lagSize) {
    const EngineLibrary library(variogramLibrary);
    auto* luSampledVariogram = library.find<decltype(semivar::luSampledVariogram)>("luSampledVariogram");
    if (!luSampledVariogram) return {};

    ExperimentalVariogram result;
    result.directions = directions;
    result.VariogramRequest = requestFor(points, directions, lagSize);
    LagSeries& out = result.series = zeros(result.VariogramRequest.lagCount);
    const LuErrorCode status = callEngine("Performing Variogram Analysis", [&] {
        return luSampledVariogram(pointFile.c_str(), &result.VariogramRequest, &result.SuggestedModel, out[0].data(),
                                  out[1].data(), out[2].data(), out[3].data(), out[4].data(), out[5].data(),
                                  luUpdateProgress);
    });
    result.isFitted = succeeded(status);
    if (!result.isFitted && status != semivar::status::fitFailed) return {};
    for (std::vector<float>& values : out) values.resize(result.VariogramRequest.lagCount);
    return result;
}

std::optional<ModelCurves> computeCurves(semivar::VCD_Trans request, const VMD_Trans& model) {
    const EngineLibrary library(variogramLibrary);
    auto* luVariogramModel = library.find<decltype(semivar::luVariogramModel)>("luVariogramModel");
    if (!luVariogramModel) return {};

    ModelCurves curves = ModelCurves::blank(request);
    curves.isAnisotropic = model.anisotropic != 0;
    LagSeries& out = curves.series;
    request.lagSize = static_cast<float>(curves.step);
    request.lagCount = static_cast<int>(out[0].size());
    const LuErrorCode status = luVariogramModel(&request, &model, out[0].data(), out[1].data(), out[2].data(),
                                                out[3].data(), out[4].data(), out[5].data());
    if (!succeeded(status)) return {};
    return curves;
}

}  // namespace gridman
