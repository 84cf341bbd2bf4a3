#pragma once

#include <span>

#include "platform/door.h"

namespace geostat LU_DOOR {

/// The smallest and the largest of the values; both are 0 for no values.
double ArrayMin(std::span<const double> values);
double ArrayMax(std::span<const double> values);

/// The value at `x` of a table whose entries lie `step` apart from `start`; `null` outside it and next to a null entry.
float LinearInterpolation(std::span<const float> table, float start, float x, float step, float null);

}  // namespace geostat
