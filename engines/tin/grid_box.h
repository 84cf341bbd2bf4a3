#pragma once

#include <cmath>

#include "engines/geometry/box.h"

namespace tin {

/// The outermost nodes of the grid over a network of that extent, as multiples of the cell size. Inline, so that a
/// dialog can show the size of the very grid that the engine will make.
inline geometry::Box gridBoxInCells(const geometry::Box& extent, double cellSize) {
    constexpr double marginCells = 2;
    const geometry::Box exact{{std::floor(extent.low.x / cellSize), std::floor(extent.low.y / cellSize)},
                              {std::ceil(extent.high.x / cellSize), std::ceil(extent.high.y / cellSize)}};
    return exact.grownBy(marginCells);
}

}  // namespace tin
