/*
 * Keeps a rectangle as its lowest and highest corners and grows it point by point. An empty box
 * has these at opposite infinities, so adding a point or joining another box needs no special
 * case, while `contains` and `meets` answer false for it.
 */
#pragma once

#include <algorithm>
#include <limits>
#include <span>

#include "engines/geometry/predicates.h"

namespace geometry {

/// An upright rectangle, its border included. It starts empty.
struct Box {
    Point2 low{std::numeric_limits<double>::infinity(), std::numeric_limits<double>::infinity()};
    Point2 high{-std::numeric_limits<double>::infinity(), -std::numeric_limits<double>::infinity()};

    static Box around(std::span<const Point2> points) {
        Box box;
        for (const Point2 point : points) box.add(point);
        return box;
    }

    void add(Point2 point) {
        // The old bound is the first argument, so a coordinate that is not a number loses the
        // comparison and leaves the bound as it was.
        low = {std::min(low.x, point.x), std::min(low.y, point.y)};
        high = {std::max(high.x, point.x), std::max(high.y, point.y)};
    }

    // Minus infinity for an empty box, 0 for a single point.
    double width() const { return high.x - low.x; }
    double height() const { return high.y - low.y; }
    double largerSide() const { return std::max(width(), height()); }
    double diagonal() const { return std::hypot(width(), height()); }
    // Halving before adding keeps two huge coordinates from overflowing.
    Point2 centre() const { return 0.5 * low + 0.5 * high; }
    Box grownBy(double margin) const { return {low - Point2{margin, margin}, high + Point2{margin, margin}}; }

    Box joinedWith(const Box& other) const {
        return {{std::min(low.x, other.low.x), std::min(low.y, other.low.y)},
                {std::max(high.x, other.high.x), std::max(high.y, other.high.y)}};
    }

    bool contains(Point2 point) const {
        return low.x <= point.x && point.x <= high.x && low.y <= point.y && point.y <= high.y;
    }

    bool meets(const Box& other) const {
        return low.x <= other.high.x && other.low.x <= high.x && low.y <= other.high.y && other.low.y <= high.y;
    }
};

}  // namespace geometry
