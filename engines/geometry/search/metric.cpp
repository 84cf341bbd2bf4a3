/*
 * Measures between two points along a straight line or in city blocks, on the plane or on a sphere
 * with coordinates in degrees.
 */
#include "engines/geometry/search/metric.h"

#include <algorithm>
#include <cmath>

namespace geometry {

double Metric::distance(Point2 a, Point2 b) const {
    const Point2 offset = b - a;
    if (!onSphere()) return cityBlock ? std::abs(offset.x) + std::abs(offset.y) : std::sqrt(dot(offset, offset));

    // Takes the short way round: from 170 to -170 the offset of -340 becomes 20.
    const double east = radiansOf(std::remainder(offset.x, 360));
    const double north = radiansOf(offset.y);
    if (cityBlock) return sphereRadius * (std::abs(north) + std::abs(east * std::cos(radiansOf(std::max(a.y, b.y)))));

    const double sineEast = std::sin(east / 2);
    const double sineNorth = std::sin(north / 2);
    const double cosines = std::cos(radiansOf(a.y)) * std::cos(radiansOf(b.y));
    const double haversine = sineNorth * sineNorth + cosines * sineEast * sineEast;
    // Rounding may lift the sum just above 1, where asin gives NaN.
    return 2 * sphereRadius * std::asin(std::sqrt(std::clamp(haversine, 0.0, 1.0)));
}

}  // namespace geometry
