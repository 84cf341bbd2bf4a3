#pragma once

#include <span>
#include <vector>

#include "engines/geometry/ring.h"
#include "platform/door.h"

namespace contour LU_DOOR {

/// The rings of one level, each turned so that the ground above the level lies on its left.
class LevelRings {
public:
    LevelRings() = default;
    /// The rings run either way round and don't cross. Repeated points are dropped, and so is a ring of which twice the
    /// area is no more than the square of `tolerance`.
    LevelRings(std::vector<geometry::Ring> rings, double tolerance);

    std::span<const geometry::Ring> rings() const { return rings_; }

private:
    std::vector<geometry::Ring> rings_;
};

/// One piece of a band. Its rings run clockwise from their leftmost points; the holes come from small to large.
struct Region {
    geometry::Ring outer;
    std::vector<geometry::Ring> holes;
};

/// The ground above one level and not above the next, as regions from the smallest to the largest. Where the two levels
/// share points, as they do along the edge of the data, the band is parted there and leaves no sliver.
std::vector<Region> buildBand(const LevelRings& lower, const LevelRings& upper);

}  // namespace contour
