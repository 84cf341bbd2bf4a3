#pragma once

#include "engines/analysis/status.h"

/// The classifier's own codes beside the shared ones: bare message numbers, without class and detail.
namespace potfunc::status {

using namespace analysis::status;
using gridfile::LuErrorCode;

constexpr LuErrorCode tooFewGrids = 901;
constexpr LuErrorCode nothingShared = 906;
constexpr LuErrorCode badTermCount = 913;
/// These three stand for whatever ends their step, a cancel included.
constexpr LuErrorCode preparationFailed = 918;
constexpr LuErrorCode weightingFailed = 919;
constexpr LuErrorCode standardisationFailed = 920;
constexpr LuErrorCode classWithoutCells = 923;
constexpr LuErrorCode gridNotCreated = 924;
constexpr LuErrorCode regionsOverlap = 927;
constexpr LuErrorCode teachingUnreadable = 928;
constexpr LuErrorCode noClassColumn = 929;
constexpr LuErrorCode unknownClass = 933;
constexpr LuErrorCode tooFewClasses = 934;
constexpr LuErrorCode teachingUnitDiffers = 937;
constexpr LuErrorCode tooManyRegions = 938;

}  // namespace potfunc::status
