#pragma once

#include <cmath>

#include "engines/estimators/status.h"

/// Checks of arguments; what is no number fails them.
namespace estimators {

inline bool isPositive(double value) {
    return value > 0 && std::isfinite(value);
}

inline bool isWithin(double value, double least, double most) {
    return value >= least && value <= most;
}

inline void requireSetting(bool isSound) {
    gridfile::require(isSound, status::outOfRange);
}

}  // namespace estimators
