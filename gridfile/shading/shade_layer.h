#pragma once

#include <optional>

#include "gridfile/format/grid_header.h"
#include "gridfile/operations/scratch_space.h"
#include "platform/progress.h"

namespace gridfile {

/// The shade bytes of a continuous grid, one for each cell; nothing after a cancel. The relief is scaled by the spread
/// of the codes and the bytes by the spread of the shades, so every grid shows its forms. The result doesn't depend on
/// the number of threads. Throws status::nothingToShade or nothingButFlatGround.
std::optional<ScratchSpace> computeShadeLayer(const GridHeader& grid, double azimuth, double elevation,
                                              platform::Progress& progress);

}  // namespace gridfile
