#pragma once

#include <cmath>

#include "gridfile/format/status.h"

/// The status codes that the estimators share, beside those of the grid file library.
namespace estimators {

constexpr gridfile::LuErrorCode badSearchRadius = gridfile::errorCode(0x184);
constexpr gridfile::LuErrorCode nothingEstimated = gridfile::errorCode(0x2EF);

/// How kernel smoothing, variograms and kriging report a cancel.
constexpr gridfile::LuErrorCode plainCancel = 0x100;

// Checks of arguments; what is no number fails them.

inline bool isPositive(double value) {
    return value > 0 && std::isfinite(value);
}

inline bool isWithin(double value, double least, double most) {
    return value >= least && value <= most;
}

inline void requireSetting(bool isSound) {
    gridfile::require(isSound, gridfile::status::outOfRange);
}

}  // namespace estimators
