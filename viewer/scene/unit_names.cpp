/*
 * Finds the unit behind a name or a CoordSys clause, and derives from units how many decimals
 * coordinates get and how heights compare with ground distances. What the unit tables of gridfile
 * do not know becomes unknownUnit, so callers have one value to test.
 */
#include "viewer/scene/unit_names.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "platform/text.h"
#include "viewer/scene/vec3.h"

namespace viewer {

GridUnitCode ParseUnitName(std::string_view name) {
    for (const gridfile::GridUnit& unit : gridfile::gridUnits) {
        if (!gridfile::isDistanceUnit(unit.code)) continue;
        for (const std::string_view spelling : {unit.clauseName, unit.displayName, unit.zUnitsName}) {
            if (platform::equalsNoCase(name, spelling)) return unit.code;
        }
    }
    return unknownUnit;
}

std::string_view FormatUnitAbbreviation(GridUnitCode code) {
    return gridfile::isDistanceUnit(code) ? gridfile::gridUnit(code).clauseName : "";
}

GridUnitCode unitOfCoordSys(std::string_view clause) {
    // Units are all that a clause quotes. Of two, the last is that of the affine part, in which coordinates are given.
    const std::vector<std::string_view> pieces = platform::split(clause, '"');
    // Quoted text falls on the odd pieces: a"m"b"km"c gives five, and the last but one is km.
    if (pieces.size() >= 3) {
        const GridUnitCode code = gridfile::unitOfClauseName(pieces[pieces.size() - 2]);
        return code == GridUnitCode::Unknown ? unknownUnit : code;
    }
    std::string compact(clause);
    RemoveWhitespace(compact);
    return platform::startsWithNoCase(compact, "CoordSysEarth") ? GridUnitCode::Degrees : unknownUnit;
}

int coordinateDecimals(std::string_view coordSys, int decimals) {
    constexpr int moreOfDegrees = 4;
    if (unitOfCoordSys(coordSys) != GridUnitCode::Degrees) return decimals;
    // With 2 decimals degrees get 6; with 13 they stop at 15, the digits that a double surely
    // holds; 16 stays 16.
    return std::max(decimals, std::min(decimals + moreOfDegrees, std::numeric_limits<double>::digits10));
}

// Metres over degrees at latitude 60 give 1 / (111320 * 0.5), about 0.000018; an unknown unit over
// metres gives 1.
double groundPerHeight(GridUnitCode ground, GridUnitCode height, double latitude) {
    constexpr double metresPerDegree = 111320;
    const bool isAngle = ground == GridUnitCode::Degrees && std::abs(latitude) < 90;
    const double groundMetres =
        isAngle ? metresPerDegree * std::cos(toRadians(latitude)) : gridfile::metresPerUnit(ground).value_or(0);
    const double heightMetres = gridfile::metresPerUnit(height).value_or(isAngle ? 1 : 0);
    return groundMetres > 0 && heightMetres > 0 ? heightMetres / groundMetres : 1;
}

void RemoveWhitespace(std::string& text) {
    // As signed char, bytes from 128 up are negative, so they go together with blanks and control
    // characters.
    std::erase_if(text, [](char c) { return static_cast<signed char>(c) <= ' '; });
}

}  // namespace viewer
