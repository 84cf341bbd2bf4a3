#pragma once

#include "gridfile/format/grid_header.h"

namespace gridfile {

/// Attaches a histogram of 2^bits bins to a continuous grid unless it has one of that size, showing the progress window
/// meanwhile. False when the user cancels; the grid then has none.
bool attachHistogram(GridHeader& grid, int bits);

}  // namespace gridfile
