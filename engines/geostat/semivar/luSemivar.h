#pragma once

#include <array>
#include <cstdint>

#include "engines/geostat/semivar/status.h"
#include "engines/geostat/semivar/variogram_model.h"
#include "platform/door.h"
#include "platform/progress.h"

/// Experimental variograms of point files, and the models fitted to them.
///
/// The operations return 0 or a status that is also the thread's last error. All their pointers must be given but the
/// callback. The arrays out1 to out6, one for each direction, hold at least `lagCount` values. When that is 0, they
/// hold one for each `lagSize` in half the diagonal, and one more: 251 when `lagSize` is 0, too.
namespace semivar LU_DOOR {

using gridfile::LuErrorCode;
using platform::ProgressCallback;

constexpr int maxDirections = 6;
constexpr int maxStatistics = 6;

/// Marks the lags at the end of a series that have no value. Empty lags between others are 0.
constexpr float noLagValue = -100000;

/// What is computed of the pairs of a lag.
enum StatisticType : std::int32_t {
    Semivariogram = 1,
    CrossSemivariogram,
    Covariance,
    Correlogram,
    GeneralRelative,
    PairwiseRelative,
    OfLogarithms,
    Rodogram,
    Madogram,
};

/// The request for an experimental variogram.
struct VCD_Trans {
    std::int32_t directions = 0;  ///< 1 to 6
    std::int32_t statistics = 0;  ///< 1 to 6; the first is returned
    std::int32_t lagCount = 0;    ///< 0: up to half the diagonal. Returns the number of lags kept.
    float lagSize = 0;            ///< 0: a 500th of the diagonal. Returns the size used.
    std::int32_t spare = 0;
    std::array<float, maxDirections> azimuth{};    ///< degrees clockwise from north, 0 to 360
    std::array<float, maxDirections> tolerance{};  ///< degrees to either side, 1 to 90
    float lower = 0;                               ///< Values outside these limits are left out.
    float upper = 0;
    std::array<float, maxStatistics> type{};  ///< each a StatisticType
};

/// The correlogram exp(-a h) + b h.
struct CRModel {
    double a = 0;
    double b = 0;
};

/// How far apart the pairs of a lag of an experimental variogram lie. Lag 0 holds the pairs at one place, lag 1 those
/// up to half a lag size, lag k those around k - 1 lag sizes.
constexpr double lagDistance(int lag, double lagSize) {
    return lag <= 1 ? lag * lagSize / 4 : (lag - 1) * lagSize;
}

/// The first statistic of every direction, and the model of one structure that fits best. A pair counts in the first
/// direction whose window holds it. As many lags are kept as the longest direction has; when that is none, or an
/// eleventh of those asked for, nothing is written.
LuErrorCode luVariogram(const char* pointFile, VCD_Trans* request, VMD_Trans* model, float* out1, float* out2,
                        float* out3, float* out4, float* out5, float* out6, ProgressCallback progress);

/// The same within a second or two for any number of points: of more than `mostPairedPoints` so many are paired with
/// each other, and with their neighbours for the near lags. The choice is always the same.
constexpr int mostPairedPoints = 30'000;
LuErrorCode luSampledVariogram(const char* pointFile, VCD_Trans* request, VMD_Trans* model, float* out1, float* out2,
                               float* out3, float* out4, float* out5, float* out6, ProgressCallback progress);

/// `luVariogram` for the correlogram, which it makes the request's only statistic.
LuErrorCode luCorrelogram(const char* pointFile, VCD_Trans* request, float* out1, float* out2, float* out3, float* out4,
                          float* out5, float* out6, CRModel* model, ProgressCallback progress);

/// A model's values at 0, 1, 2 ... lag sizes: in out1, or for an anisotropic model in one array for each direction.
LuErrorCode luVariogramModel(const VCD_Trans* request, const VMD_Trans* model, float* out1, float* out2, float* out3,
                             float* out4, float* out5, float* out6);

}  // namespace semivar
