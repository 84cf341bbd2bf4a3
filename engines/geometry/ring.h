#pragma once

#include <span>
#include <vector>

#include "engines/geometry/predicates.h"

namespace geometry {

/// The corners of a polygon. The last is joined to the first, which is not repeated.
using Ring = std::vector<Point2>;

/// The enclosed area: positive for a clockwise ring, negative for an anticlockwise one.
inline double clockwiseArea(std::span<const Point2> ring) {
    double twice = 0;
    for (std::size_t i = 2; i < ring.size(); ++i) twice += cross(ring[i] - ring[0], ring[i - 1] - ring[0]);
    return twice / 2;
}

}  // namespace geometry
