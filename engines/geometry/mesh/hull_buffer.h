#pragma once

#include <span>
#include <vector>

#include "engines/geometry/ring.h"

namespace geometry {

/// The unit vectors that point away from a corner of a clockwise ring: the normals of its two edges and, at a convex
/// corner, equal steps of at most `arcStep` radians between them.
std::vector<Point2> outwardDirections(std::span<const Point2> ring, std::size_t corner, double arcStep);

/// The outline at a distance around a clockwise ring of distinct points, itself clockwise.
///
/// Every edge is moved outwards by `width`. The gap that opens at a corner is closed by an arc around it, in equal
/// steps of at most `arcStep` radians. Where the ring is not convex the outline crosses itself, in such a way that it
/// winds around just the places inside the ring or within `width` of it.
Ring bufferHull(std::span<const Point2> ring, double width, double arcStep);

/// The same with a width for each edge, `widths[i]` for the edge from point i to the next. Along an arc the radius
/// passes smoothly from one width to the other.
Ring bufferHull(std::span<const Point2> ring, std::span<const double> widths, double arcStep);

/// The outer border of such an outline, from its westernmost corner on.
Ring withoutLoops(Ring outline);

}  // namespace geometry
