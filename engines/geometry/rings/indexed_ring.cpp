#include "engines/geometry/rings/indexed_ring.h"

#include <algorithm>
#include <array>
#include <utility>

namespace geometry {

IndexedRing::IndexedRing(Ring corners) : corners_(std::move(corners)) {
    corners_.erase(std::unique(corners_.begin(), corners_.end()), corners_.end());
    if (corners_.size() > 1 && corners_.front() == corners_.back()) corners_.pop_back();
    if (clockwiseArea(corners_) < 0) std::ranges::reverse(corners_);

    const std::size_t firstLeaf = std::bit_ceil(corners_.size());
    boxes_.resize(2 * firstLeaf);
    for (std::size_t edge = 0; edge < corners_.size(); ++edge) {
        boxes_[firstLeaf + edge] = Box::around(std::array{corners_[edge], corners_[after(edge)]});
    }
    for (std::size_t node = firstLeaf - 1; node >= root; --node) {
        boxes_[node] = boxes_[2 * node].joinedWith(boxes_[2 * node + 1]);
    }
}

bool IndexedRing::contains(Point2 point) const {
    bool inside = false;
    bool onOutline = false;
    forEachEdgeEastOf(point, [&](Point2 from, Point2 to) {
        const int side = orientation(from, to, point);
        if (side == 0 && std::min(from.x, to.x) <= point.x) onOutline = true;
        const bool rises = to.y > point.y;
        if ((from.y > point.y) != rises && (side > 0) == rises) inside = !inside;
    });
    return inside || onOutline;
}

}  // namespace geometry
