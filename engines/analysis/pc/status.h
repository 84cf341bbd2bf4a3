#pragma once

#include "engines/analysis/status.h"

/// The statistics' own codes beside the shared ones: bare message numbers, without class and detail.
namespace pc::status {

using namespace analysis::status;
using gridfile::LuErrorCode;

constexpr LuErrorCode alreadyDiagonal = 910;
constexpr LuErrorCode tooFewGrids = 911;
constexpr LuErrorCode cannotResample = 912;
constexpr LuErrorCode noVariance = 914;
constexpr LuErrorCode nothingShared = 916;
constexpr LuErrorCode systemsDiffer = 917;
constexpr LuErrorCode unitsDiffer = 918;
constexpr LuErrorCode extentOutside = 919;
constexpr LuErrorCode negativeCount = 920;
constexpr LuErrorCode badVariance = 921;
constexpr LuErrorCode badComponentCount = 922;
constexpr LuErrorCode badLoadingCut = 923;
constexpr LuErrorCode correlationUnreadable = 924;
constexpr LuErrorCode badProgressRange = 925;

}  // namespace pc::status
