#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <optional>
#include <string_view>

#include "platform/door.h"
#include "platform/units.h"

namespace gridfile LU_DOOR {

/// The unit of a grid's values (its "value kind") or of its coordinates. Lengths have the host's numbers.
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
    PlainDegrees,  ///< Degrees that do not wrap around, such as slopes and temperatures.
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
    std::string_view displayName;  ///< As dialogs name it, in English; empty for those that they call "Unknown".
    std::string_view zUnitsName;   ///< As the z units text of an imported grid.
};

/// All units, in the order of their codes.
inline constexpr auto gridUnits = std::to_array<GridUnit>({
    {GridUnitCode::Miles, "mi", "Miles", "miles"},
    {GridUnitCode::Kilometres, "km", "Kilometers", "kilometres"},
    {GridUnitCode::Inches, "in", "Inches", "inches"},
    {GridUnitCode::Feet, "ft", "Feet", "feet"},
    {GridUnitCode::Yards, "yd", "Yards", "yards"},
    {GridUnitCode::Millimetres, "mm", "Millimeters", "millimetres"},
    {GridUnitCode::Centimetres, "cm", "Centimeters", "centimetres"},
    {GridUnitCode::Metres, "m", "Meters", "metres"},
    {GridUnitCode::SurveyFeet, "survey ft", "US Survey Feet", "survey feet"},
    {GridUnitCode::NauticalMiles, "nmi", "Nautical Miles", "nautical miles"},
    {GridUnitCode::Links, "li", "Links", "links"},
    {GridUnitCode::Chains, "ch", "Chains", "chains"},
    {GridUnitCode::Rods, "rd", "Rods", "rods"},
    {GridUnitCode::Degrees, "degree", "Degrees", "degrees"},
    {GridUnitCode::UserDefined, "", "User Defined", ""},
    {GridUnitCode::Decibels, "", "dB", "dB"},
    {GridUnitCode::DecibelMilliwatts, "", "dBm", "dBm"},
    {GridUnitCode::DecibelWatts, "", "dBW", "dBW"},
    {GridUnitCode::DecibelMicrovoltsPerMetre, "", "dBuV/m", "dBuVm"},
    {GridUnitCode::Radians, "", "Radians", "radians"},
    {GridUnitCode::Microseconds, "", "micro Seconds", "usec"},
    {GridUnitCode::Percent, "", "Percent", "percent"},
    {GridUnitCode::PlainDegrees, "", "Degrees (QzP)", "degree"},
    {GridUnitCode::CallsPerHourAndArea, "", "Calls / hr / sq km", "calls / hr / sq km"},
    {GridUnitCode::MessagesPerHourAndArea, "", "Msgs / hr / sq km", "messages /hr / sq km"},
    {GridUnitCode::ErlangsPerHourAndArea, "", "Erlangs / hr / sq km", "erlangs / hr / sq km"},
    {GridUnitCode::SimultaneousCallsPerArea, "", "Simultaneous Calls / sq km", "simultaneous calls / sq km"},
    {GridUnitCode::Erlang, "", "Erlang", "erlang"},
    {GridUnitCode::BitsPerCell, "", "Bits / Cell", "Bits/Cell"},
    {GridUnitCode::KilobitsPerArea, "", "KBits / sq km", "KBits/Km^2"},
    {GridUnitCode::MegabitsPerArea, "", "MBits / sq km", "MBits/Km^2"},
    {GridUnitCode::EventsPerSecond, "", "Events / sec", "Events/Sec"},
    {GridUnitCode::Milliseconds, "", "", "milliSeconds"},
    {GridUnitCode::Seconds, "", "", "Seconds"},
});

/// The unit of a code; one without names and length for a code outside the table.
constexpr GridUnit gridUnit(GridUnitCode code) {
    for (const GridUnit& unit : gridUnits) {
        if (unit.code == code) return unit;
    }
    return {GridUnitCode::Unknown, "", "", ""};
}

/// Metres per unit; nothing for degrees and everything else that is no distance.
constexpr std::optional<double> metresPerUnit(GridUnitCode code) {
    const double metres = platform::metresIn(static_cast<int>(code));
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
