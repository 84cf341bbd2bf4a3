#pragma once

#include <numbers>

#include "engines/geometry/predicates.h"

namespace geometry {

constexpr double radiansOf(double degrees) {
    return degrees * (std::numbers::pi / 180);
}

/// How the distance between two places is measured. The default is the straight line in the plane.
struct Metric {
    /// 0 for the plane. Above 0, places are longitude and latitude in degrees on a sphere of this radius, and distances
    /// have the unit of the radius.
    double sphereRadius = 0;

    /// |dx| + |dy| in place of the straight line. On the sphere: along the meridian, and the shorter way round the more
    /// northern of the two parallels.
    bool cityBlock = false;

    bool onSphere() const { return sphereRadius > 0; }

    /// On the sphere by the haversine formula, which keeps its digits down to distance 0.
    double distance(Point2 a, Point2 b) const;
};

}  // namespace geometry
