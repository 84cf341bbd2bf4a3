#pragma once

#include <cstddef>
#include <cstdint>

#include "engines/natneigh/frame.h"

namespace natneigh {

/// Square buckets over a set of points, numbered row by row from the north-west. Its frame is that of the files.
struct BucketGrid {
    Box box;
    double cellSize;

    /// Buckets on multiples of their size, with an empty ring around the extent.
    static BucketGrid around(const Box& extent, double cellSize);

    /// The numbers of buckets, as doubles, because a grid that is only being tried may have any size.
    double columns() const { return bucketsAlong(box.width()); }
    double rows() const { return bucketsAlong(box.height()); }
    double bucketCount() const { return columns() * rows(); }

    Frame frame() const { return {box.centre(), box.largerSide() / 2}; }

private:
    double bucketsAlong(double side) const;
};

/// Finds the buckets of normalised places.
class BucketFinder {
public:
    explicit BucketFinder(const BucketGrid& grid);

    std::int32_t bucketOf(Point2 place) const {
        const auto column = static_cast<std::int32_t>(std::clamp((place.x - corner_.x) / cellSize_, 0.0, columns_ - 1));
        const auto row = static_cast<std::int32_t>(std::clamp((corner_.y - place.y) / cellSize_, 0.0, rows_ - 1));
        return column + row * static_cast<std::int32_t>(columns_);
    }

private:
    Point2 corner_;  ///< north-west
    double cellSize_;
    double columns_;
    double rows_;
};

/// An extent with some area, and at most a hundred times as long as it is wide. Refuses one so far out that its area
/// could overflow.
Box widenedExtent(Box extent);

}  // namespace natneigh
