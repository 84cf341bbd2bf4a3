// The units of a grid's heights and coordinates, as far as its header tells them.
#pragma once

#include <string>
#include <string_view>

#include "gridfile/format/units.h"

namespace viewer {

using gridfile::GridUnitCode;

constexpr GridUnitCode unknownUnit{99};

/// The unit of distance of that name, in any case and any spelling that the product writes; else `unknownUnit`.
GridUnitCode ParseUnitName(std::string_view name);

/// A unit's abbreviation, such as "km"; empty for what is no distance.
std::string_view FormatUnitAbbreviation(GridUnitCode code);

/// The unit in which a CoordSys clause counts: a distance, `Degrees` or `unknownUnit`.
GridUnitCode unitOfCoordSys(std::string_view clause);

/// With how many decimals coordinates of that system are shown where other numbers have `decimals`: a hundredth of a
/// degree is a kilometre, so degrees get four more.
int coordinateDecimals(std::string_view coordSys, int decimals);

/// How many units of x one unit of height is long. Heights of unknown unit have that of x, or are metres over degrees;
/// where x has none the answer is 1. `latitude` matters for degrees only.
double groundPerHeight(GridUnitCode ground, GridUnitCode height, double latitude);

/// Leaves the printable ASCII characters, so that clauses can be compared however they were laid out.
void RemoveWhitespace(std::string& text);

}  // namespace viewer
