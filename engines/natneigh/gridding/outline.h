#pragma once

#include "engines/geometry/mesh/delaunay.h"
#include "engines/geometry/ring.h"

namespace natneigh {

/// The convex hull of a mesh, clockwise. Throws status::pointsOnOneLine.
geometry::Ring convexHull(const geometry::DelaunayMesh& mesh);

/// One clockwise ring around all points of a mesh. From the hull inwards, the longest first, it leaves out triangles
/// with a side longer than `maxSide` and those that are all but flat (Duckham, Kulik, Worboys and Galton, 2008).
geometry::Ring TraceBoundary(const geometry::DelaunayMesh& mesh, double maxSide);

}  // namespace natneigh
