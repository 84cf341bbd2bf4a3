#pragma once

// Reads the CoordSys clause:
//
//     Earth [Projection value {, value}] [affine] [bounds] [SupportMZ]
//     NonEarth Units "unit" [affine] [bounds] [SupportMZ]
//     affine:  Affine Units "unit", a, b, c, d, e, f
//     bounds:  Bounds (x1, y1) (x2, y2)

#include <cstdint>
#include <optional>
#include <string_view>

#include "platform/door.h"
#include "tables/geo/systems/coordsys_text.h"

namespace tabrix LU_DOOR {

class Scanner;

namespace geo {

/// Reads the clause from behind the word CoordSys. Nothing, with nothing read, where neither Earth nor NonEarth stands.
/// Without bounds, those of the clause don't count; with them, a NonEarth clause must have some.
std::optional<CoordSysContext> ParseCoordSysClause(Scanner& scanner, WithBounds withBounds);

/// Reads `Units "name"` and accepts only distance units.
std::int16_t ParseCoordSysUnits(Scanner& scanner);

/// Reads a clause from a text, with or without the word CoordSys. Nothing for a text that is none.
std::optional<CoordSysContext> ParseCoordSysText(std::string_view text, WithBounds withBounds);

}  // namespace geo
}  // namespace tabrix
