#pragma once

#include <functional>
#include <optional>

#include "engines/geostat/support/linear_algebra.h"
#include "platform/door.h"

namespace geostat LU_DOOR {

/// The value at a point, or nothing when it cannot be had.
using Objective = std::function<std::optional<double>(const vectN& point)>;

struct Minimum {
    vectN point;
    double value;
    int iterations;
};

/// A local minimum within bounds, by the pattern search of R. Hooke and T. A. Jeeves (1961).
///
/// The search ends when the steps, measured in widths of their bounds, are no longer than `eps`, or were halved
/// `maxStall` times in a row. There is no result when the objective fails, the start lies outside its bounds, a step
/// is wider than they are, or the sizes of the vectors differ.
std::optional<Minimum> HookeJeeves(const Objective& objective, const vectN& start, const vectN& steps,
                                   const vectN& lower, const vectN& upper, double eps, int maxStall);

}  // namespace geostat
