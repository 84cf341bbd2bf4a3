#pragma once

#include "engines/estimators/status.h"

/// The codes of variograms beside those that they share with the estimators.
namespace semivar::status {

using namespace estimators::status;

constexpr LuErrorCode noLagKept = errorCode(0x11F);
constexpr LuErrorCode tooFewLagsKept = errorCode(0x120);
/// A warning, of class 1: the series are written, and the model is the default one.
constexpr LuErrorCode fitFailed = 1U << 26 | 0x130;

}  // namespace semivar::status
