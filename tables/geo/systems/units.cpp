/*
 * Gives units their names and their lengths in metres, and finds the code for a name by trying
 * each code in turn. Names lie in the message table in the order of the codes.
 */
#include "tables/geo/systems/units.h"

#include <cmath>
#include <limits>

#include "platform/text.h"
#include "tables/errors/message_table.h"
#include "tables/geo/systems/plane.h"

namespace tabrix::geo {
namespace {

constexpr int firstUnitMessage = 6400;

}  // namespace

std::optional<std::int16_t> LookupUnitName(std::string_view name) {
    for (std::int16_t code = 0; code < unit::count; ++code) {
        if (platform::equalsNoCase(name, unitName(code))) return code;
    }
    return std::nullopt;
}

std::string_view unitName(int code) {
    return code >= 0 && code < unit::count ? GetMessageText(firstUnitMessage + code) : "";
}

UnitKind GetUnitKind(int code) {
    return std::isnan(metresPerUnit(code)) ? UnitKind::Other : UnitKind::Distance;
}

double metresPerUnit(int code) {
    // About 111,194.9 metres.
    if (code == unit::degree) return earthRadiusMetres * radiansPerDegree;
    const double metres = platform::metresIn(code);
    // GetUnitKind relies on this NaN to tell area units from distances.
    return metres > 0 ? metres : std::numeric_limits<double>::quiet_NaN();
}

}  // namespace tabrix::geo
