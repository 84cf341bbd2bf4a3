#pragma once

// Between the coordinates of a system and its integer grid. No projection is involved, so this works in any system.

#include <span>

#include "platform/door.h"
#include "tables/geo/systems/coordsys_context.h"

namespace tabrix LU_DOOR {
namespace geo {

/// A grid point as coordinates. It divides rather than multiplies, so that decimal coordinates come back clean.
inline TbxlPoint mapToCoord(IntPoint point, const CoordSysContext& context) {
    const IntegerGrid& grid = context.grid;
    return {grid.centre.x + point.x / grid.scale, grid.centre.y + point.y / grid.scale};
}

/// Puts points on the grid, rounding half away from zero. False when one leaves it: none is wrapped or clamped.
bool CoordToMapPoints(std::span<const TbxlPoint> in, IntPoint* out, const CoordSysContext& context);
bool CoordToMapRect(const TbxlRect& in, IntRect& out, const CoordSysContext& context);

void MapToCoordPoints(std::span<const IntPoint> in, TbxlPoint* out, const CoordSysContext& context);
void MapToCoordRect(const IntRect& in, TbxlRect& out, const CoordSysContext& context);

/// The part of the grid that a window covers, for searches: rounded outwards, and cut where the grid ends.
IntRect gridWindow(const TbxlRect& window, const CoordSysContext& context);

}  // namespace geo
}  // namespace tabrix
