#pragma once

#include <optional>
#include <span>

#include "engines/geometry/mesh/edge_graph.h"
#include "platform/progress.h"

namespace geometry {

/// The Delaunay graph of some points; nothing when the user cancelled.
///
/// The points are cut into tiles, the tiles triangulated on all cores, and their seams closed in pairs, level by level.
/// The tiles depend on the points alone, and so does every bit of the result.
std::optional<EdgeGraph> triangulate(std::span<const Point2> points, platform::Progress& progress);

}  // namespace geometry
