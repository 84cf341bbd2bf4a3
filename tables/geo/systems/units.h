#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "platform/door.h"
#include "platform/units.h"

namespace tabrix LU_DOOR {
namespace geo {

namespace unit = platform::unit;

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
