#pragma once

#include <cstddef>
#include <vector>

#include "engines/geometry/box.h"
#include "engines/geometry/ring.h"
#include "engines/geometry/search/box_tree.h"

namespace geometry {

/// A clockwise polygon with a tree of boxes over its edges, so that a question about a small area costs the edges near
/// it and not all of them. Edge i leads from corner i to the next. Any number of threads may read it.
class IndexedRing {
public:
    /// Takes at least one corner, in either direction, with or without the first repeated at the end.
    explicit IndexedRing(Ring corners);

    const Ring& corners() const { return corners_; }
    const Box& box() const { return edges_.box(); }
    std::size_t after(std::size_t corner) const { return corner + 1 == corners_.size() ? 0 : corner + 1; }

    /// Calls `visit(edge)`, in ascending order, for the edges whose boxes pass `matters(box)`. A box that holds one
    /// that matters must matter too.
    template <class Matters, class Visit>
    void forEachEdge(Matters matters, Visit visit) const {
        edges_.forEach(matters, visit);
    }

    /// Calls `visit(from, to)` for the edges that may meet the ray from a point to the east.
    template <class Visit>
    void forEachEdgeEastOf(Point2 point, Visit visit) const {
        const Box ray{point, {std::numeric_limits<double>::infinity(), point.y}};
        forEachEdge([&](const Box& reach) { return reach.meets(ray); },
                    [&](std::size_t edge) { visit(corners_[edge], corners_[after(edge)]); });
    }

    /// Exact, by the even-odd rule; the outline itself counts as inside.
    bool contains(Point2 point) const;

private:
    Ring corners_;
    BoxTree edges_;
};

}  // namespace geometry
