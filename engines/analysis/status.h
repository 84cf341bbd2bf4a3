#pragma once

#include "gridfile/format/status.h"

/// The status that the engines of this folder share, beside those of the grid file library.
namespace analysis::status {

using namespace gridfile::status;

constexpr gridfile::LuErrorCode tableNotCreated = 497;  ///< without a class

}  // namespace analysis::status
