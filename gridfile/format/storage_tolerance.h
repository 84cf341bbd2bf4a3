#pragma once

#include <span>
#include <string_view>

#include "gridfile/format/grid_header.h"
#include "platform/door.h"

namespace gridfile LU_DOOR {

/// The metadata entry of a grid that took its values over from others: by how much these had been rounded there.
inline constexpr std::string_view earlierRoundingKey = "\\Lu\\Rounding";

/// By how much a value that is read from a grid may miss the one that was first written: half a step of the coding, the
/// rounding to a float, and what the metadata tell of earlier rounding. 0 for a classified grid. It reads the grid's
/// table, so ask once, not for each cell.
float storageTolerance(const GridHeader& grid);
/// The largest of several grids.
float storageTolerance(std::span<const GridHeader* const> grids);

/// The coarsest steps to which the values of a continuous grid were rounded, in it or before. Digits below are none of
/// the values' own. It reads the grid's table, too.
double coarsestStep(const GridHeader& grid);

}  // namespace gridfile
