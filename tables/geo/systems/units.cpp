#include "tables/geo/systems/units.h"

#include <cmath>
#include <limits>

#include "platform/text.h"
#include "tables/errors/errors.h"
#include "tables/geo/systems/plane.h"

namespace tabrix::geo {
namespace {

constexpr int firstUnitMessage = 6400;
constexpr double inchMetres = 0.0254;
constexpr double surveyFootMetres = 1200.0 / 3937;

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
    switch (code) {
        case unit::mile: return 1609.344;
        case unit::kilometre: return 1000;
        case unit::inch: return inchMetres;
        case unit::foot: return 0.3048;
        case unit::yard: return 0.9144;
        case unit::millimetre: return 0.001;
        case unit::centimetre: return 0.01;
        case unit::metre: return 1;
        case unit::surveyFoot: return surveyFootMetres;
        case unit::nauticalMile: return 1852;
        case unit::twip: return inchMetres / 1440;
        case unit::point: return inchMetres / 72;
        case unit::pica: return inchMetres / 6;
        case unit::degree: return earthRadiusMetres * radiansPerDegree;
        case unit::link: return 0.66 * surveyFootMetres;
        case unit::chain: return 66 * surveyFootMetres;
        case unit::rod: return 16.5 * surveyFootMetres;
        default: return std::numeric_limits<double>::quiet_NaN();
    }
}

}  // namespace tabrix::geo
