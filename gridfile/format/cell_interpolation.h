#pragma once

#include <cstdint>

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

}  // namespace gridfile
