#pragma once

#include <algorithm>
#include <atomic>
#include <span>
#include <vector>

#include "platform/parallel.h"

namespace gridfile {

/// Whether all values that are not null lie so near to whole numbers.
bool areWhole(std::span<const float> values, float tolerance);

/// Whether a GridReader or GridSpool holds nothing but whole numbers, such as codes, which storage has rounded by up to
/// `tolerance`. For other numbers the first rows tell; steps coarser than whole numbers never do.
template <class Rows>
bool holdsWholeNumbers(const Rows& rows, float tolerance) {
    if (tolerance >= 0.5F) return false;
    constexpr int cellsPerShare = 1 << 16;
    std::atomic isWhole = true;
    platform::parallelFor(rows.nrows(), std::max(cellsPerShare / rows.ncols(), 1), [&](platform::Share share) {
        if (!isWhole) return;
        std::vector<float> values((share.end - share.begin) * rows.ncols());
        rows.readRows(static_cast<int>(share.begin), values);
        if (!areWhole(values, tolerance)) isWhole = false;
    });
    return isWhole;
}

}  // namespace gridfile
