#pragma once

#include <algorithm>
#include <cmath>
#include <limits>

#include "gridfile/format/grid_header.h"

namespace gridfile {

/// By how much a value that is read from a grid may miss the one that was written: half a step of the coding, and then
/// the rounding to a float. It stays below a whole step, and is 0 for a classified grid.
inline float storageTolerance(const GridHeader& grid) {
    if (!grid.isContinuous()) return 0;
    const CellCoding coding = grid.coding();
    const double rounding =
        std::max(std::abs(coding.lo()), std::abs(coding.hi())) * std::numeric_limits<float>::epsilon();
    return static_cast<float>(coding.step() / 2 + std::min(rounding, coding.step() / 4));
}

}  // namespace gridfile
