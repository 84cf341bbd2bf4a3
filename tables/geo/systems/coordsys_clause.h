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
#include "tables/geo/systems/coordsys_context.h"

namespace tabrix LU_DOOR {

class Scanner;

namespace geo {

/// Reads the clause from behind the word CoordSys, and pushes its errors. Where neither Earth nor NonEarth stands,
/// nothing is read or set and the result is true. Asked for bounds, it gives an Earth system's defaults when the
/// clause has none, and refuses such a NonEarth clause.
bool ParseCoordSysClause(Scanner& scanner, std::int16_t& projectionId, CoordSysParams& params, TbxlRect* bounds);

/// Reads `Units "name"` and accepts only distance units.
std::optional<std::int16_t> ParseCoordSysUnits(Scanner& scanner);

/// Reads a clause from a text, with or without the word CoordSys. A text that names no system fails. Leaves no errors.
bool ParseCoordSysText(CoordSysContext& context, std::string_view text, bool withBounds);

}  // namespace geo
}  // namespace tabrix
