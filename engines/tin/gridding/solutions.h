#pragma once

#include "engines/tin/gridding/derivatives.h"
#include "engines/tin/gridding/surface.h"
#include "gridfile/grid_creation.h"
#include "platform/progress.h"

// The two ways from triangles to nodes. Each sets the grid's z range and writes its rows; false after a cancel.
namespace tin {

/// The percentage at which they begin.
inline constexpr double percentBeforeSolution = 8;

bool fillWithPlanes(const Surface& surface, gridfile::GridCreation& grid, platform::Progress& progress);

/// The fifth-order way. Values that overshoot the data by more than 0.3 of its range are cut off there.
bool fillWithPatches(const Surface& surface, Weighting weighting, gridfile::GridCreation& grid,
                     platform::Progress& progress);

}  // namespace tin
