#pragma once

#include <span>

#include "platform/door.h"

// Slope and aspect of one row, after B. K. P. Horn, "Hill shading and the reflectance map" (1981). NaN is null.
// Angles are good to 0.0001 degrees.
namespace spatial LU_DOOR {

/// Three rows of heights. Those beyond the grid are all null.
struct HeightRows {
    const float* north;
    const float* middle;
    const float* south;
    int columns;
    float eastScale;  ///< metres per unit of height, over the metres from one column to the next
    float northScale;
};

/// The rise per run towards the east and the north. A missing neighbour is taken to continue the line from the
/// opposite one through the centre; failing that a corner lies in the plane of the centre and the two sides next to
/// it, and a side is level with the centre. So a plane stays a plane up to the grid's corners.
void hornGradients(const HeightRows& rows, float* east, float* north);

void slopeInPercent(std::span<const float> east, const float* north, float* slopes);
void slopeInDegrees(std::span<const float> east, const float* north, float* slopes);
/// The direction of steepest descent, clockwise from the y axis; null where the ground is level.
void aspectInDegrees(std::span<const float> east, const float* north, float* aspects);

}  // namespace spatial
