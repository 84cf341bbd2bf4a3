#pragma once

#include <optional>

#include "platform/door.h"
#include "tables/geo/systems/coordsys_context.h"

namespace tabrix LU_DOOR {
namespace geo {

/// Metres along the great circle between two points in degrees (haversine, on the sphere of `earthRadiusMetres`).
double sphereDistanceMetres(TbxlPoint a, TbxlPoint b);

/// How a projected system is measured. NonEarth is always measured in the plane, longitude/latitude on the sphere.
enum class Measure { Sphere, Plane };

/// The distance between two points of a system, in a distance unit. Nothing for another unit, or when the points
/// cannot be taken to degrees. Pushes no errors; any thread may call it.
std::optional<double> GetPointDistance(TbxlPoint a, TbxlPoint b, const CoordSysContext& context, int units,
                                       Measure measure);

}  // namespace geo
}  // namespace tabrix
