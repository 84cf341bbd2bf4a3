// The operations on a request: their checks, and the way from a point file to the caller's arrays.
#include <algorithm>
#include <array>
#include <limits>
#include <vector>

#include "engines/estimators/setting_checks.h"
#include "engines/geostat/semivar/luSemivar.h"
#include "engines/geostat/semivar/model_fit.h"
#include "engines/geostat/semivar/variogram_control.h"

namespace semivar {
namespace {

using estimators::isWithin;
using estimators::requireSetting;
using Outputs = std::array<float*, maxDirections>;

// Callers outside the library pass this record by address. A change of its size stops the build
// here instead of shifting the fields they read and write.
static_assert(sizeof(VCD_Trans) == 100);

// Compared with a whole quotient: 109 lags asked and 10 kept give 10 and pass, 110 give 11 and
// fail.
constexpr int mostLagsAskedPerKept = 10;
constexpr std::size_t anyNumber = std::numeric_limits<std::size_t>::max();

// Shared by the operations on point files and by luVariogramModel. All six outputs must be there,
// even when the request has fewer directions.
void check(const VCD_Trans* request, const Outputs& outputs) {
    requireSetting(request && std::find(outputs.begin(), outputs.end(), nullptr) == outputs.end());
    requireSetting(isWithin(request->directions, 1, maxDirections) && request->lagCount >= 0);
    // A lag count or lag size of 0 passes, since the builder then derives it from the points. A
    // limit that is NaN fails the comparison and is refused.
    requireSetting(request->lagSize >= 0 && std::isfinite(request->lagSize) && request->upper > request->lower);
    for (int i = 0; i < request->directions; ++i) {
        requireSetting(isWithin(request->azimuth[i], 0, 360) && isWithin(request->tolerance[i], 1, 90));
    }
}

/// The series of the first statistic.
struct BuiltSeries {
    std::vector<Series> directions;
    std::vector<PairCounts> counts;
    double spacing;  ///< the mean distance between neighbouring samples
};

// Takes the larger of two estimates. 300 samples over 1000 by 10 give sqrt(10000 / 300) = 5.8, and
// on a line of length 1000 the second gives 3.3 where the first gives 0. An empty table would
// divide by 0, so this is called after a lag has been kept.
double spacingOf(const geostat::TTable& samples) {
    geometry::Box extent;
    for (int i = 0; i < samples.count; ++i) extent.add({samples.x[i], samples.y[i]});
    // Samples in a line, or nearly so, have next to no area.
    return std::max(std::sqrt(extent.width() * extent.height() / samples.count), extent.diagonal() / samples.count);
}

/// Fills the outputs, and tells the request the lags kept and their size.
BuiltSeries buildSeries(const char* pointFile, VCD_Trans& request, const Outputs& outputs, std::size_t mostPaired,
                        ProgressCallback progress) {
    // Checked here and not in check, because luVariogramModel needs neither.
    requireSetting(pointFile && isWithin(request.statistics, 1, maxStatistics));
    const geostat::LoadedTable points(pointFile);
    VariogramIrregularly builder(VCData{request.directions, 1, request.lagCount, request.lagSize, nullptr,
                                        request.azimuth.data(), request.tolerance.data(), request.lower, request.upper,
                                        request.type.data()});
    // Must be set before the builder runs: with more usable samples than this it pairs a choice of
    // them.
    builder.mostPaired = mostPaired;
    const spatial::PointFileHeader& header = points.header();
    // Without the circle, values that are directions would seem far apart across north, such as
    // 359 and 1.
    builder.circle = gridfile::circleOf(gridfile::GridUnitCode{header.valueKind}, header.zmin, header.zmax);
    const int kept = builder.VariogramBuilder(points.table(), progress);
    // The order matters: a cancel gives -1, and 0 must be ruled out before the division below. A
    // lag count left at 0 passes that division.
    gridfile::require(kept >= 0, status::plainCancel);
    gridfile::require(kept > 0, status::noLagKept);
    gridfile::require(request.lagCount / kept <= mostLagsAskedPerKept, status::tooFewLagsKept);

    std::vector<Series>& series = builder.results.front();
    // Each array needs room for the lags of the longest direction. Shorter directions end in
    // noLagValue, and arrays beyond the directions asked stay untouched.
    for (int i = 0; i < request.directions; ++i) std::copy_n(series[i].begin(), kept, outputs[i]);
    request.lagCount = kept;
    request.lagSize = builder.lagSize;
    return {std::move(series), std::move(builder.counts), spacingOf(points.table())};
}

// A failed check inside ends the work and becomes the returned status. A failed fit is no such
// stop: series, lags and model are written before its code is returned.
LuErrorCode fittedVariogram(const char* pointFile, VCD_Trans* request, VMD_Trans* model, const Outputs& outputs,
                            std::size_t mostPaired, ProgressCallback progress) {
    return gridfile::guarded([&] {
        check(request, outputs);
        requireSetting(model != nullptr);
        const BuiltSeries series = buildSeries(pointFile, *request, outputs, mostPaired, progress);
        // Reads the lag count and size after buildSeries has replaced them with those kept.
        const VariogramModel fitted =
            VariogramModeling(series.directions, request->lagCount, request->lagSize, series.counts, series.spacing);
        *model = static_cast<const VMD_Trans&>(fitted);
        return fitted.fitStatus == FitStatus::Fitted ? gridfile::status::ok : status::fitFailed;
    });
}

}  // namespace

LuErrorCode luVariogram(const char* pointFile, VCD_Trans* request, VMD_Trans* model, float* out1, float* out2,
                        float* out3, float* out4, float* out5, float* out6, ProgressCallback progress) {
    return fittedVariogram(pointFile, request, model, {out1, out2, out3, out4, out5, out6}, anyNumber, progress);
}

// Files with no more than mostPairedPoints usable samples give the same result as luVariogram. For
// larger ones the choice is the same at each call.
LuErrorCode luSampledVariogram(const char* pointFile, VCD_Trans* request, VMD_Trans* model, float* out1, float* out2,
                               float* out3, float* out4, float* out5, float* out6, ProgressCallback progress) {
    return fittedVariogram(pointFile, request, model, {out1, out2, out3, out4, out5, out6}, mostPairedPoints, progress);
}

LuErrorCode luCorrelogram(const char* pointFile, VCD_Trans* request, float* out1, float* out2, float* out3, float* out4,
                          float* out5, float* out6, CRModel* model, ProgressCallback progress) {
    return gridfile::guarded([&] {
        const Outputs outputs{out1, out2, out3, out4, out5, out6};
        check(request, outputs);
        // Checked before the request is changed, so a refused setting here leaves it as it was.
        requireSetting(model && pointFile);
        // The fit takes the first statistic, so the correlogram has to be in that place.
        request->statistics = 1;
        request->type[0] = Correlogram;
        const BuiltSeries series = buildSeries(pointFile, *request, outputs, anyNumber, progress);
        const std::optional<CRModel> fitted = FitCorrelogram(series.directions, request->lagCount, request->lagSize);
        // By now the series and the kept lags are with the caller; the model stays untouched.
        if (!fitted) return status::fitFailed;
        *model = *fitted;
        return gridfile::status::ok;
    });
}

LuErrorCode luVariogramModel(const VCD_Trans* request, const VMD_Trans* model, float* out1, float* out2, float* out3,
                             float* out4, float* out5, float* out6) {
    return gridfile::guarded([&] {
        const Outputs outputs{out1, out2, out3, out4, out5, out6};
        check(request, outputs);
        requireSetting(model && isSound(*model));
        // Entry 1 lies at one lag size. In a built series that distance belongs to lag 2, which
        // runs from half a lag size to one and a half.
        std::vector<float> distances(request->lagCount);
        for (std::size_t lag = 0; lag < distances.size(); ++lag)
            distances[lag] = static_cast<float>(lag) * request->lagSize;

        const VariogramModel curve(*model);
        // Without anisotropy one curve holds for all directions, so the other outputs keep what
        // they had.
        if (!curve.anisotropic) return curve.OmniDirVarModelPoints(distances, out1);
        for (int i = 0; i < request->directions; ++i)
            curve.AnisVarModelPoints(request->azimuth[i], distances, outputs[i]);
    });
}

}  // namespace semivar
