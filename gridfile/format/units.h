#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <optional>
#include <string_view>

#include "platform/door.h"

namespace gridfile LU_DOOR {

/// The unit of a grid's values (its "value kind") or of its coordinates.
enum class GridUnitCode : std::uint8_t {
    Miles = 0,
    Kilometres = 1,
    Inches = 2,
    Feet = 3,
    Yards = 4,
    Millimetres = 5,
    Centimetres = 6,
    Metres = 7,
    SurveyFeet = 8,
    NauticalMiles = 9,
    Links = 30,
    Chains = 31,
    Rods = 32,
    Degrees = 64,  ///< As a value kind: circular values, which wrap around at the ends of the range.
    UserDefined = 65,
    Decibels = 128,
    DecibelMilliwatts,
    DecibelWatts,
    DecibelMicrovoltsPerMetre,
    Radians,
    Microseconds,
    Percent,
    PlainDegrees,  ///< Angles that do not wrap around, such as slopes.
    CallsPerHourAndArea,
    MessagesPerHourAndArea,
    ErlangsPerHourAndArea,
    SimultaneousCallsPerArea,
    Erlang,
    BitsPerCell,
    KilobitsPerArea,
    MegabitsPerArea,
    EventsPerSecond,
    Milliseconds,
    Seconds,
    Unknown = 255,
};

struct GridUnit {
    GridUnitCode code;
    std::string_view clauseName;   ///< As in a CoordSys clause; empty for units of values only.
    std::string_view displayName;  ///< As dialogs list it, in English; empty when they don't.
    std::string_view zUnitsName;   ///< As the z units text of an imported grid.
    double metres;                 ///< Metres per unit; 0 for what is no distance.
};

constexpr double metresPerSurveyFoot = 1200.0 / 3937.0;

/// All units, in the order of their codes.
inline constexpr auto gridUnits = std::to_array<GridUnit>({
    {GridUnitCode::Miles, "mi", "Miles", "miles", 1609.344},
    {GridUnitCode::Kilometres, "km", "Kilometers", "kilometres", 1000},
    {GridUnitCode::Inches, "in", "Inches", "inches", 0.0254},
    {GridUnitCode::Feet, "ft", "Feet", "feet", 0.3048},
    {GridUnitCode::Yards, "yd", "Yards", "yards", 0.9144},
    {GridUnitCode::Millimetres, "mm", "Millimeters", "millimetres", 0.001},
    {GridUnitCode::Centimetres, "cm", "Centimeters", "centimetres", 0.01},
    {GridUnitCode::Metres, "m", "Meters", "metres", 1},
    {GridUnitCode::SurveyFeet, "survey ft", "US Survey Feet", "survey feet", metresPerSurveyFoot},
    {GridUnitCode::NauticalMiles, "nmi", "Nautical Miles", "nautical miles", 1852},
    {GridUnitCode::Links, "li", "Links", "links", 0.66 * metresPerSurveyFoot},
    {GridUnitCode::Chains, "ch", "Chains", "chains", 66 * metresPerSurveyFoot},
    {GridUnitCode::Rods, "rd", "Rods", "rods", 16.5 * metresPerSurveyFoot},
    {GridUnitCode::Degrees, "degree", "Degrees", "degrees", 0},
    {GridUnitCode::UserDefined, "", "User Defined", "", 0},
    {GridUnitCode::Decibels, "", "dB", "dB", 0},
    {GridUnitCode::DecibelMilliwatts, "", "dBm", "dBm", 0},
    {GridUnitCode::DecibelWatts, "", "dBW", "dBW", 0},
    {GridUnitCode::DecibelMicrovoltsPerMetre, "", "dBuV/m", "dBuVm", 0},
    {GridUnitCode::Radians, "", "Radians", "radians", 0},
    {GridUnitCode::Microseconds, "", "micro Seconds", "usec", 0},
    {GridUnitCode::Percent, "", "Percent", "percent", 0},
    {GridUnitCode::PlainDegrees, "", "Degrees (QzP)", "degree", 0},
    {GridUnitCode::CallsPerHourAndArea, "", "Calls / hr / sq km", "calls / hr / sq km", 0},
    {GridUnitCode::MessagesPerHourAndArea, "", "Msgs / hr / sq km", "messages /hr / sq km", 0},
    {GridUnitCode::ErlangsPerHourAndArea, "", "Erlangs / hr / sq km", "erlangs / hr / sq km", 0},
    {GridUnitCode::SimultaneousCallsPerArea, "", "Simultaneous Calls / sq km", "simultaneous calls / sq km", 0},
    {GridUnitCode::Erlang, "", "Erlang", "erlang", 0},
    {GridUnitCode::BitsPerCell, "", "Bits / Cell", "Bits/Cell", 0},
    {GridUnitCode::KilobitsPerArea, "", "KBits / sq km", "KBits/Km^2", 0},
    {GridUnitCode::MegabitsPerArea, "", "MBits / sq km", "MBits/Km^2", 0},
    {GridUnitCode::EventsPerSecond, "", "Events / sec", "Events/Sec", 0},
    {GridUnitCode::Milliseconds, "", "", "milliSeconds", 0},
    {GridUnitCode::Seconds, "", "", "Seconds", 0},
});

/// The unit of a code; one without names and length for a code outside the table.
constexpr GridUnit gridUnit(GridUnitCode code) {
    for (const GridUnit& unit : gridUnits) {
        if (unit.code == code) return unit;
    }
    return {GridUnitCode::Unknown, "", "", "", 0};
}

/// Metres per unit; nothing for degrees and everything else that is no distance.
constexpr std::optional<double> metresPerUnit(GridUnitCode code) {
    const double metres = gridUnit(code).metres;
    return metres > 0 ? std::optional(metres) : std::nullopt;
}

constexpr bool isDistanceUnit(GridUnitCode code) {
    return metresPerUnit(code).has_value();
}

/// The unit that a CoordSys clause calls `name` ("m", "degree"), whatever its case; else Unknown.
constexpr GridUnitCode unitOfClauseName(std::string_view name) {
    const auto sameLetter = [](char given, char lower) {
        return (given >= 'A' && given <= 'Z' ? given - 'A' + 'a' : given) == lower;
    };
    for (const GridUnit& unit : gridUnits) {
        const std::string_view known = unit.clauseName;
        if (!known.empty() && std::equal(name.begin(), name.end(), known.begin(), known.end(), sameLetter)) {
            return unit.code;
        }
    }
    return GridUnitCode::Unknown;
}

/// GridHeader::unitsCode of a coordinate system whose unit has no code.
constexpr std::uint32_t unknownUnitsCode = 999;

/// The value of GridHeader::unitsCode for a units name.
constexpr std::uint32_t UnitsCodeFromName(std::string_view name) {
    const GridUnitCode code = unitOfClauseName(name);
    return code == GridUnitCode::Unknown ? unknownUnitsCode : static_cast<std::uint32_t>(code);
}

}  // namespace gridfile
