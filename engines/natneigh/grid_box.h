#pragma once

#include <cmath>
#include <numbers>

#include "engines/geometry/box.h"

/// Where the engine puts its nodes. Inline, so that a dialog can show the size of the very grid that it will make.
namespace natneigh {

/// How far the widened hull may reach beyond the points, with corners rounded in steps of so many degrees.
inline double hullReach(double hullMargin, double cornerIncrement) {
    return hullMargin / std::cos(cornerIncrement * std::numbers::pi / 360);
}

/// The outermost nodes of the grid around a boundary of that extent, as multiples of the cell size.
inline geometry::Box gridBoxInCells(const geometry::Box& extent, double cellSize) {
    constexpr double marginCells = 1.00001;
    return {{std::floor(extent.low.x / cellSize - marginCells), std::floor(extent.low.y / cellSize - marginCells)},
            {std::ceil(extent.high.x / cellSize + marginCells), std::ceil(extent.high.y / cellSize + marginCells)}};
}

}  // namespace natneigh
