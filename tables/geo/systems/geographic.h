#pragma once

// The way between two systems leads through geographic coordinates: degrees on a datum, counted from its prime
// meridian. NonEarth systems meet in metres instead, under a datum record that no Earth system accepts.
//
// Every conversion is false when a point has no result, or leaves the integer grid. Points may be converted in place.
// Rectangles are the shapes of objects, so their size must survive: they go by the middles of their sides.

#include <span>

#include "platform/door.h"
#include "tables/geo/systems/coordsys_context.h"

namespace tabrix LU_DOOR {
namespace geo {

/// The middles of a rectangle's west, east, south and north sides.
using SideMiddles = std::array<TbxlPoint, 4>;
SideMiddles middlesOf(const TbxlRect& rect);

/// The datum on which the geographic coordinates of a system lie.
TbxlDatum geographicDatum(const CoordSysContext& context);

bool CoordToGeoPoints(std::span<const TbxlPoint> in, TbxlPoint* out, const CoordSysContext& context, TbxlDatum& datum);
bool MapToGeoPoints(std::span<const IntPoint> in, TbxlPoint* out, const CoordSysContext& context, TbxlDatum& datum);
bool GeoToCoordPoints(std::span<const TbxlPoint> in, TbxlPoint* out, const CoordSysContext& context,
                      const TbxlDatum& datum);
bool GeoToMapPoints(std::span<const TbxlPoint> in, IntPoint* out, const CoordSysContext& context,
                    const TbxlDatum& datum);

bool CoordToGeoRect(const TbxlRect& in, TbxlRect& out, const CoordSysContext& context, TbxlDatum& datum);
bool MapToGeoRect(const IntRect& in, TbxlRect& out, const CoordSysContext& context, TbxlDatum& datum);
bool GeoToCoordRect(const TbxlRect& in, TbxlRect& out, const CoordSysContext& context, const TbxlDatum& datum);
bool GeoToMapRect(const TbxlRect& in, IntRect& out, const CoordSysContext& context, const TbxlDatum& datum);

}  // namespace geo
}  // namespace tabrix
