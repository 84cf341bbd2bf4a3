#pragma once

#include <cstddef>
#include <vector>

#include "engines/geometry/box.h"
#include "engines/geometry/ring.h"

namespace geometry {

/// A clockwise polygon whose edges are listed by horizontal rows, so that a question about a small box costs the edges
/// near it and not all of them. Edge i leads from corner i to the next. Any number of threads may read it.
class IndexedRing {
public:
    /// Takes at least one corner, in either direction, with or without the first repeated at the end.
    explicit IndexedRing(Ring corners);

    const Ring& corners() const { return corners_; }
    const Box& box() const { return box_; }
    std::size_t after(std::size_t corner) const { return corner + 1 == corners_.size() ? 0 : corner + 1; }

    /// The edges whose boxes meet the given one, ascending.
    std::vector<std::size_t> edgesNear(const Box& box) const;

    /// The edges that reach the height y, among a few others.
    const std::vector<std::size_t>& edgesAround(double y) const { return rows_[rowOf(y)]; }

    /// Exact, by the even-odd rule; the outline itself counts as inside.
    bool contains(Point2 point) const;

private:
    std::size_t rowOf(double y) const;
    Box edgeBox(std::size_t edge) const;

    Ring corners_;
    Box box_;
    std::vector<std::vector<std::size_t>> rows_;
};

}  // namespace geometry
