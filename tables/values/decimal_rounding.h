#pragma once

#include <cmath>

#include "tables/values/number_text.h"

namespace tabrix {

/// A number as a column of so many decimals keeps it. Beyond 1e15 steps a double has no digits left to round, and
/// `RoundToDecimals` would only blur it: 4503599627370497 would become 4503599627370498.
inline double roundForColumn(double x, int decimals) {
    constexpr double maxSteps = 1e15;
    return std::abs(x) * std::pow(10.0, decimals) < maxSteps ? RoundToDecimals(x, decimals) : x;
}

}  // namespace tabrix
