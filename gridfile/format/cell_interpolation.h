#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>

#include "gridfile/format/header_image.h"
#include "gridfile/format/lattice.h"
#include "gridfile/format/units.h"
#include "platform/door.h"

namespace gridfile LU_DOOR {

/// A corner of the cell between four nodes, or the point being interpolated in it.
struct CellNode {
    double x = 0;
    double y = 0;
    double z = 0;
    std::uint8_t valid = 0;  ///< 0 for null
};

// Each sets z and valid of `point` from its x and y and the four corners.

/// The nearest corner's value, which may be null.
void NearestCornerValue(CellNode& point, const CellNode& topLeft, const CellNode& topRight, const CellNode& bottomLeft,
                        const CellNode& bottomRight);

/// Bilinear between four valid corners, linear inside the triangle of three, else the nearest corner.
void InterpolateCellValue(CellNode& point, const CellNode& topLeft, const CellNode& topRight,
                          const CellNode& bottomLeft, const CellNode& bottomRight);

/// The same for cell codes that wrap around after `period` steps, the short way round. The result
/// is null where InterpolateCellValue would take the nearest corner.
void InterpolateCircularCellValue(CellNode& point, CellNode topLeft, CellNode topRight, CellNode bottomLeft,
                                  CellNode bottomRight, double period);

/// A code up to one period outside 1 to `period` + 1, brought back in.
double WrapCircularCode(double code, double period);

/// How a continuous grid is read between its nodes.
struct CodeSurface {
    int columns = 0;
    int rows = 0;
    std::uint8_t flags = 0;  ///< Bits of gridFlag
    GridUnitCode valueKind{};
    std::uint32_t largestCode = 0;

    /// The code at a place so many cells east and north of the south-west node; 0 where the grid is null. `codeOf`
    /// tells the code of a NodeIndex.
    double at(double east, double north, const auto& codeOf) const;
};

double CodeSurface::at(double east, double north, const auto& codeOf) const {
    // A place that only rounding keeps from a node lies on it.
    const auto snapped = [](double cells) {
        constexpr double rounding = 1e-6;
        const double node = std::round(cells);
        return std::abs(cells - node) < rounding ? node : cells;
    };
    CellNode point{snapped(east), snapped(north)};
    const double left = std::floor(point.x);
    const double bottom = std::floor(point.y);

    // On a column or row, the nodes beside it don't count. In the margin around the outermost nodes, the corners beyond
    // them repeat their codes.
    const auto corner = [&](int toEast, int toNorth) {
        const double column = std::clamp(point.x == left ? left : left + toEast, 0.0, columns - 1.0);
        const double row = std::clamp(point.y == bottom ? bottom : bottom + toNorth, 0.0, rows - 1.0);
        const std::uint32_t code = codeOf(NodeIndex{rows - 1 - static_cast<int>(row), static_cast<int>(column)});
        return CellNode{left + toEast, bottom + toNorth, static_cast<double>(code), code != 0};
    };
    const CellNode topLeft = corner(0, 1);
    const CellNode topRight = corner(1, 1);
    const CellNode bottomLeft = corner(0, 0);
    const CellNode bottomRight = corner(1, 0);

    if ((flags & gridFlag::cellValue) != 0) {
        NearestCornerValue(point, topLeft, topRight, bottomLeft, bottomRight);
    } else if (valueKind == GridUnitCode::Degrees) {
        InterpolateCircularCellValue(point, topLeft, topRight, bottomLeft, bottomRight, largestCode - 1.0);
    } else if ((flags & gridFlag::nearestCorner) != 0) {
        NearestCornerValue(point, topLeft, topRight, bottomLeft, bottomRight);
    } else {
        InterpolateCellValue(point, topLeft, topRight, bottomLeft, bottomRight);
    }
    return point.valid != 0 ? point.z : 0;
}

}  // namespace gridfile
