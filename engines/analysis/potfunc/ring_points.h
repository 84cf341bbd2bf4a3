#pragma once

#include <cstdint>
#include <vector>

#include "engines/geometry/rings/indexed_ring.h"

namespace potfunc {

/// The points `first` to `end` - 1 of a row, which lie all strictly inside a ring or all on its outline.
struct PointRun {
    std::int64_t first;
    std::int64_t end;
    bool isOnOutline;
};

/// Which of the points start + (i × step, 0), for any whole i, a ring holds by the even-odd rule; from west to east. A
/// point within 1e-8 of an edge is on the outline.
std::vector<PointRun> pointsInPolygon(const geometry::IndexedRing& ring, geometry::Point2 start, double step);

}  // namespace potfunc
