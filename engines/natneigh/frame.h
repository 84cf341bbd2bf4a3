// Between real and normalised numbers. Files and meshes hold the latter.
#pragma once

#include <cmath>
#include <cstdint>
#include <optional>

#include "engines/geometry/box.h"
#include "gridfile/format/circle.h"

namespace natneigh {

using geometry::Box;
using geometry::Point2;

/// Beyond this, squares and areas could overflow.
constexpr double largestCoordinate = 1e70;

/// Whether a place stays below that limit; false for one that is not finite.
inline bool isWithinReach(Point2 place) {
    return std::abs(place.x) + std::abs(place.y) < largestCoordinate;
}

struct Frame {
    Point2 centre;
    double scale;

    Point2 real(Point2 place) const { return centre + scale * place; }
    Point2 normalised(Point2 real) const { return {(real.x - centre.x) / scale, (real.y - centre.y) / scale}; }
};

/// Maps a range of values to 0..1. Where all values are the same they become 0.5, and their sums keep a meaning.
class ValueScale {
public:
    ValueScale(double least, double most) : low_(least), width_(most - least) {
        if (width_ > 0) return;
        const double margin = least == 0 ? 1 : marginOfEqualValues * std::abs(least);
        low_ = least - margin;
        width_ = 2 * margin;
    }

    double real(double value) const { return low_ + width_ * value; }
    double normalised(double real) const { return (real - low_) / width_; }
    double width() const { return width_; }
    /// The circle of the normalised values, if they are directions.
    std::optional<gridfile::Circle> circleOf(std::uint8_t valueKind) const {
        return gridfile::circleOf(gridfile::GridUnitCode{valueKind}, low_, low_ + width_, width_);
    }

private:
    static constexpr double marginOfEqualValues = 0.1;

    double low_;
    double width_;
};

}  // namespace natneigh
