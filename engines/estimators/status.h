#pragma once

#include "gridfile/format/status.h"

/// The codes of the estimators and of kriging beside the shared ones. Their details tell the place.
namespace estimators::status {

using namespace gridfile::status;
using gridfile::errorCode;
using gridfile::LuErrorCode;

constexpr LuErrorCode noMemoryForPoints = errorCode(0x105, 0x6E);
constexpr LuErrorCode pointsUnreadable = errorCode(0x103, 0x270);
constexpr LuErrorCode outputNotWritable = errorCode(0x102, 0x66);

constexpr LuErrorCode negativeWeights = errorCode(0x155);
constexpr LuErrorCode badSearchRadius = errorCode(0x184);
constexpr LuErrorCode nothingEstimated = errorCode(0x2EF);
constexpr LuErrorCode nothingInterpolated = errorCode(0x322, 0x7F);

/// How kernel smoothing, variograms and kriging report a cancel.
constexpr LuErrorCode plainCancel = gridfile::messageNumber(cancelled);

}  // namespace estimators::status
