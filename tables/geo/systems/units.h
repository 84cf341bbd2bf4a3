#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "platform/door.h"

namespace tabrix LU_DOOR {
namespace geo {

/// Codes of the distance units. 14-29 and 33-37 are area units.
namespace unit {
inline constexpr std::int16_t mile = 0;
inline constexpr std::int16_t kilometre = 1;
inline constexpr std::int16_t inch = 2;
inline constexpr std::int16_t foot = 3;
inline constexpr std::int16_t yard = 4;
inline constexpr std::int16_t millimetre = 5;
inline constexpr std::int16_t centimetre = 6;
inline constexpr std::int16_t metre = 7;
inline constexpr std::int16_t surveyFoot = 8;
inline constexpr std::int16_t nauticalMile = 9;
inline constexpr std::int16_t twip = 10;
inline constexpr std::int16_t point = 11;
inline constexpr std::int16_t pica = 12;
inline constexpr std::int16_t degree = 13;
inline constexpr std::int16_t link = 30;
inline constexpr std::int16_t chain = 31;
inline constexpr std::int16_t rod = 32;
inline constexpr std::int16_t count = 38;
}  // namespace unit

/// The sphere on which distances are measured.
inline constexpr double earthRadiusMetres = 6370997;

/// The code of a distance or area unit, whatever the letter case of its name.
std::optional<std::int16_t> LookupUnitName(std::string_view name);

/// The name of a unit; empty for a code that is no unit.
std::string_view unitName(int code);

enum class UnitKind { Other = 0, Distance = 1 };
UnitKind GetUnitKind(int code);

/// The length of a unit in metres, a degree being one of a great circle. NaN for a code that is no distance unit.
double metresPerUnit(int code);

}  // namespace geo
}  // namespace tabrix
