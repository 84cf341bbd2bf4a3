/*
 * Works out the value of a point inside a grid cell from its four corners. Plain values are
 * interpolated over the surface of the valid corners, or copied from the nearest corner where that
 * surface doesn't reach. Circular codes are first shifted so that they don't straddle the end of
 * the circle, then interpolated by the same surface and wrapped back into range.
 */
#include "gridfile/format/cell_interpolation.h"

#include <array>
#include <cmath>
#include <optional>

namespace gridfile {
namespace {

double between(double from, double to, double share) {
    return from + share * (to - from);
}

/// The value on the surface that four or three valid corners span; nothing beside that surface.
std::optional<double> surfaceValue(const CellNode& point, const CellNode& topLeft, const CellNode& topRight,
                                   const CellNode& bottomLeft, const CellNode& bottomRight) {
    const int missing = !topLeft.valid + !topRight.valid + !bottomLeft.valid + !bottomRight.valid;
    if (missing > 1) return std::nullopt;

    // Runs from 0 at the bottom to 1 at the top. The left corners' y serves the right edge too, so
    // the cell must be upright and have a height other than zero.
    const double up = (point.y - bottomLeft.y) / (topLeft.y - bottomLeft.y);
    const double left = between(bottomLeft.z, topLeft.z, up);
    // With one invalid corner, left or right is computed from its z as well, but that result is
    // used only on the side where both corners are valid.
    const double right = between(bottomRight.z, topRight.z, up);
    if (missing == 0) return between(left, right, (point.x - bottomLeft.x) / (bottomRight.x - bottomLeft.x));

    // The triangle's long side is the diagonal that doesn't touch the missing corner.
    const bool rising = !bottomRight.valid || !topLeft.valid;
    // In a cell from x 0 to 10 with up at 0.25, the rising diagonal is at 2.5 and the falling one
    // at 7.5.
    const double diagonalX = between(bottomLeft.x, bottomRight.x, rising ? up : 1 - up);
    const double diagonalZ = rising ? between(bottomLeft.z, topRight.z, up) : between(bottomRight.z, topLeft.z, up);
    constexpr double rounding = 1e-6;  // of places, in cells
    // Points on the diagonal belong to the triangle despite rounding. Returning here also keeps
    // the divisions below from having a zero width.
    if (std::abs(point.x - diagonalX) <= rounding * (bottomRight.x - bottomLeft.x)) return diagonalZ;

    const bool leftOfDiagonal = point.x < diagonalX;
    // The triangle lies left of the diagonal exactly when both left corners are valid.
    if (leftOfDiagonal != (topLeft.valid && bottomLeft.valid)) return std::nullopt;
    return leftOfDiagonal ? between(left, diagonalZ, (point.x - bottomLeft.x) / (diagonalX - bottomLeft.x))
                          : between(diagonalZ, right, (point.x - diagonalX) / (bottomRight.x - diagonalX));
}

/// Moves all valid corners to within half a period of the first one.
void unwrap(const std::array<CellNode*, 4>& corners, double period) {
    // With period 360 the limit is 179: after a first code of 350, a corner of 10 becomes 370, and
    // the middle is 360, not 180.
    const double farthest = period / 2 - 1;
    const CellNode* first = nullptr;
    for (CellNode* corner : corners) {
        if (!corner->valid) continue;
        if (first == nullptr) {
            first = corner;
        } else if (first->z - corner->z > farthest) {
            corner->z += period;
        } else if (corner->z - first->z > farthest) {
            corner->z -= period;
        }
    }
}

}  // namespace

void NearestCornerValue(CellNode& point, const CellNode& topLeft, const CellNode& topRight, const CellNode& bottomLeft,
                        const CellNode& bottomRight) {
    const auto squaredDistance = [&point](const CellNode* corner) {
        const double dx = corner->x - point.x;
        const double dy = corner->y - point.y;
        return dx * dx + dy * dy;
    };
    const CellNode* nearest = &topRight;
    for (const CellNode* corner : {&topLeft, &bottomLeft, &bottomRight}) {
        // The strict comparison keeps the earlier corner on a tie, topRight first. Validity plays
        // no part, so an invalid corner can win and make the point invalid.
        if (squaredDistance(corner) < squaredDistance(nearest)) nearest = corner;
    }
    point.z = nearest->z;
    point.valid = nearest->valid;
}

void InterpolateCellValue(CellNode& point, const CellNode& topLeft, const CellNode& topRight,
                          const CellNode& bottomLeft, const CellNode& bottomRight) {
    if (const auto z = surfaceValue(point, topLeft, topRight, bottomLeft, bottomRight)) {
        point.z = *z;
        point.valid = 1;
    } else {
        NearestCornerValue(point, topLeft, topRight, bottomLeft, bottomRight);
    }
}

void InterpolateCircularCellValue(CellNode& point, CellNode topLeft, CellNode topRight, CellNode bottomLeft,
                                  CellNode bottomRight, double period) {
    // The corners are copies, so shifting them leaves the caller's nodes alone.
    unwrap({&topLeft, &topRight, &bottomLeft, &bottomRight}, period);
    const auto z = surfaceValue(point, topLeft, topRight, bottomLeft, bottomRight);
    // There is no fallback to the nearest corner here: beside the surface the point becomes
    // invalid with z 0.
    point.z = z ? WrapCircularCode(*z, period) : 0;
    point.valid = z.has_value();
}

double WrapCircularCode(double code, double period) {
    // Code 1 is the start of the circle and code period + 1 its end: what lies just below that has not yet come round.
    if (code >= period + 1) return code - period;
    // Shifts by one period at most: with period 360, 0.5 becomes 360.5 and 365 becomes 5.
    return code < 1 ? code + period : code;
}

}  // namespace gridfile
