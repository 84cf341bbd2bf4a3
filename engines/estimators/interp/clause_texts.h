#pragma once

#include <string>
#include <string_view>

#include "gridfile/format/units.h"
#include "platform/door.h"

/// What luInterp reads from a CoordSys clause, and changes in it.
namespace interp LU_DOOR {

/// The first word in quotes, at most 19 characters; "degree" when there is none.
std::string QuotedUnitName(std::string_view coordSys);

/// The code of a unit's abbreviation; UserDefined for all that is no unit of length.
gridfile::GridUnitCode UnitCodeFromAbbrev(std::string_view name);

/// A NonEarth clause with its Bounds widened to take in the origin. Any other clause stays as it is.
std::string withOriginInBounds(const std::string& coordSys);

}  // namespace interp
