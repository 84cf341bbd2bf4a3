#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "engines/geometry/ring.h"

namespace geometry {

struct RingPlace {
    static constexpr std::size_t none = SIZE_MAX;

    /// The innermost ring around this one.
    std::size_t parent = none;
    /// How many rings lie around it.
    std::size_t depth = 0;
};

/// Which ring lies inside which. The rings may run either way round and may touch each other and themselves in points,
/// but not cross; for such rings the answer is exact. It takes as few horizontal lines as meet all rings, and costs
/// about as much as sorting the places where edges pass them.
std::vector<RingPlace> nestRings(std::span<const Ring> rings);

}  // namespace geometry
