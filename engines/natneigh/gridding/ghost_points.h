#pragma once

#include <vector>

#include "engines/natneigh/gridding/boundary.h"

namespace natneigh {

/// Points without a value that close the Voronoi cells of the hull's points, so that every node has a finite cell.
///
/// Most are mirror images of the hull's points, in the directions in which its corners are rounded. Each mirror is a
/// line that has the whole boundary on its inner side, so no node of the grid lies in a ghost's cell. A circle of
/// further ghosts surrounds all.
std::vector<Point2> BuildOuterGhostPoints(const geometry::Ring& hull, const Boundary& boundary,
                                          const AggPointFileHeader& header);

}  // namespace natneigh
