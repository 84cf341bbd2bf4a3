#pragma once

#include "gridfile/format/grid_header.h"

namespace gridfile {

/// Gives a continuous grid's record the stops of the user's default profile or, without one, the standard ramp.
/// Directions all round the compass get colours that come round too.
/// Throws status::cancelled or noHistogram when percentiles cannot be had.
void giveDefaultInflections(GridHeader& grid);

}  // namespace gridfile
