#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engines/geometry/rings/indexed_ring.h"

namespace potfunc {

/// The points `first` to `end` - 1 of a row, which lie all strictly inside a region or all on its outline.
struct PointRun {
    std::int64_t first;
    std::int64_t end;
    bool isOnOutline;
};

/// Which of the points start + (i × step, 0), for any whole i, a region holds by the even-odd rule: a ring within a
/// ring is a hole. From west to east. A point within `tolerance` of an edge is on the outline.
std::vector<PointRun> pointsInPolygon(std::span<const geometry::IndexedRing> rings, geometry::Point2 start, double step,
                                      double tolerance = 1e-8);

}  // namespace potfunc
