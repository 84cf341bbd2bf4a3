#pragma once

#include <span>

#include "engines/geometry/ring.h"

namespace geometry {

/// The outline at a distance around a convex clockwise ring of distinct points, itself clockwise.
///
/// Every edge is moved outwards by `width`. The gap that opens at a corner is closed by an arc around it, in equal
/// steps of at most `arcStep` radians.
Ring bufferHull(std::span<const Point2> ring, double width, double arcStep);

/// The same with a width for each edge, `widths[i]` for the edge from point i to the next. Along an arc the radius
/// passes smoothly from one width to the other.
Ring bufferHull(std::span<const Point2> ring, std::span<const double> widths, double arcStep);

}  // namespace geometry
