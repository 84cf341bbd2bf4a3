/*
 * Cleans a polygon's corners, boxes its edges for the tree, and tests points by counting the edges
 * that cross a ray to the east.
 */
#include "engines/geometry/rings/indexed_ring.h"

#include <algorithm>
#include <array>
#include <utility>

namespace geometry {

namespace {

Ring madeClockwise(Ring corners) {
    // Repeated corners would make edges of no length. Edge numbers refer to the cleaned, possibly
    // reversed corners.
    corners.erase(std::unique(corners.begin(), corners.end()), corners.end());
    if (corners.size() > 1 && corners.front() == corners.back()) corners.pop_back();
    if (clockwiseArea(corners) < 0) std::ranges::reverse(corners);
    return corners;
}

std::vector<Box> boxesOfEdges(const Ring& corners) {
    std::vector<Box> boxes(corners.size());
    for (std::size_t edge = 0; edge < corners.size(); ++edge)
        boxes[edge] = Box::around(std::array{corners[edge], corners[edge + 1 < corners.size() ? edge + 1 : 0]});
    return boxes;
}

}  // namespace

IndexedRing::IndexedRing(Ring corners) : corners_(madeClockwise(std::move(corners))), edges_(boxesOfEdges(corners_)) {}

bool IndexedRing::contains(Point2 point) const {
    bool inside = false;
    bool onOutline = false;
    forEachEdgeEastOf(point, [&](Point2 from, Point2 to) {
        const int side = orientation(from, to, point);
        // A level edge wholly east of the point is also in line with it, but doesn't touch it.
        if (side == 0 && std::min(from.x, to.x) <= point.x) onOutline = true;
        const bool rises = to.y > point.y;
        // A corner at the point's height counts as below, so an outline rising through it is
        // counted once, not twice.
        if ((from.y > point.y) != rises && (side > 0) == rises) inside = !inside;
    });
    return inside || onOutline;
}

}  // namespace geometry
