/*
 * Reads the unit from a coordinate system clause and adapts the clause's bounds for a grid. The
 * functions keep no state and give back an answer for unsuitable input too: a default unit, a
 * fallback code or the clause unchanged.
 */
#include "engines/estimators/interp/clause_texts.h"

#include <algorithm>
#include <optional>

#include "gridfile/format/clause_bounds.h"
#include "platform/text.h"

namespace interp {

std::string QuotedUnitName(std::string_view coordSys) {
    constexpr std::size_t longestName = 19;
    // The piece after the first quote is the name: `1, "m", 0` splits into `1, `, `m` and `, 0`.
    const std::vector<std::string_view> parts = platform::split(coordSys, '"');
    return std::string(parts.size() > 1 ? parts[1].substr(0, longestName) : "degree");
}

gridfile::GridUnitCode UnitCodeFromAbbrev(std::string_view name) {
    const gridfile::GridUnitCode code = gridfile::unitOfClauseName(name);
    return gridfile::isDistanceUnit(code) ? code : gridfile::GridUnitCode::UserDefined;
}

std::string withOriginInBounds(const std::string& coordSys) {
    const std::optional<gridfile::ClauseBounds> bounds = gridfile::boundsOf(coordSys);
    if (!bounds || !gridfile::isNonEarth(coordSys)) return coordSys;
    // Each side moves only if the origin lies beyond it: x from 5 to 10 becomes 0 to 10.
    return gridfile::withBounds(coordSys,
                                {std::min(bounds->xmin, 0.0), std::min(bounds->ymin, 0.0), std::max(bounds->xmax, 0.0),
                                 std::max(bounds->ymax, 0.0)},
                                {.padsParentheses = true});
}

}  // namespace interp
