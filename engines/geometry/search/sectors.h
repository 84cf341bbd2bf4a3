#pragma once

#include <array>
#include <cmath>
#include <cstddef>
#include <cstdint>
#include <vector>

#include "engines/geometry/predicates.h"

namespace geometry {

/// An offset without what only rounding may have added to it: a tiny share of the margin beside an axis.
inline Point2 ontoAxes(Point2 offset, double axisMargin) {
    const auto without = [rounding = 1e-4 * axisMargin](double part) { return std::abs(part) < rounding ? 0 : part; };
    return {without(offset.x), without(offset.y)};
}

/// The quadrant of an offset, anticlockwise from the north-east.
inline std::size_t quadrantOf(Point2 offset) {
    const std::size_t west = offset.x < 0 ? 1 : 0;
    return offset.y < 0 ? 3 - west : west;
}

/// Equal wedges around a place, numbered anticlockwise; the first begins at an angle from east.
///
/// Four unturned sectors are the quadrants, decided by signs alone with 0 counting as positive. For all others an
/// offset that lies within a margin of an axis is first moved off it by that margin, 0 counting as negative, so that
/// points laid out in rows and columns do not fall to either side of a border by rounding. A tiny share of the margin
/// counts as 0 for both.
class Sectors {
public:
    /// `count` is at least 1. Turning by a whole number of wedges does not renumber them.
    explicit Sectors(std::size_t count, double orientationDegrees = 0, double axisMargin = 0);

    std::size_t count() const { return outlines_.size(); }
    double axisMargin() const { return axisMargin_; }

    /// The sector of a point at this offset from the place.
    std::size_t of(Point2 offset) const {
        if (count() == 1) return 0;
        const Point2 exact = ontoAxes(offset, axisMargin_);
        return quadrants_ ? quadrantOf(exact) : byAngle(exact);
    }

    /// Three unit vectors; for two or more sectors, no offset in the sector points against any of them by more than the
    /// axis margin.
    const std::array<Point2, 3>& outline(std::size_t sector) const { return outlines_[sector]; }

private:
    std::size_t byAngle(Point2 offset) const;
    std::size_t byArcTangent(Point2 offset) const;
    void fillSlices();

    double width_;
    double orientation_;
    double axisMargin_;
    bool quadrants_ = false;
    std::vector<std::array<Point2, 3>> outlines_;
    /// The sector of each thin slice of the circle, or -1 where a border is near. Spares nearly all arc tangents.
    std::vector<std::int32_t> slices_;
};

}  // namespace geometry
