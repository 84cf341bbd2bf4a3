#pragma once

#include <optional>
#include <span>

#include "engines/geostat/semivar/variogram_control.h"
#include "platform/door.h"

/// Least-squares fits to the series of the scattered builder, one for each direction.
///
/// They take the first direction, or the longest when the first has under half of the `lagCount` lags kept. Lag 0, the
/// last lag and empty ones are left out, and at least three must remain.
namespace semivar LU_DOOR {

/// The best of one structure of each type, with and without a nugget; the smoothest types always get a small one. Near
/// lags and those of many pairs count more, and a hole effect must be clearly better than all else. `counts` holds the
/// pairs of each direction and lag, or nothing; `spacing` is the mean distance between neighbouring samples, or 0. When
/// the fit fails, `fitStatus` says so and the model is a default one.
VariogramModel VariogramModeling(std::span<const Series> directions, int lagCount, float lagSize,
                                 std::span<const PairCounts> counts = {}, double spacing = 0);

std::optional<CRModel> FitCorrelogram(std::span<const Series> directions, int lagCount, float lagSize);

}  // namespace semivar
