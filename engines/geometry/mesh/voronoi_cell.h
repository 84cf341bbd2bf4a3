#pragma once

#include <vector>

#include "engines/geometry/box.h"
#include "engines/geometry/mesh/delaunay.h"
#include "engines/geometry/ring.h"
#include "engines/geometry/rings/indexed_ring.h"

namespace geometry {

/// The part of `frame` that lies nearer to a point of the mesh than to any other, clockwise. It is empty when the point
/// has no triangles. Corners that only rounding tells apart are given once.
Ring voronoiCell(const DelaunayMesh& mesh, Index point, const Box& frame);

/// The pieces of a convex clockwise cell that lie inside an outline, each clockwise and of positive area.
///
/// What crosses what is decided exactly, so corners on edges and edges along edges need no care. The cost is that of
/// the outline's edges near the cell.
std::vector<Ring> clipCell(Ring cell, const IndexedRing& outline);

}  // namespace geometry
