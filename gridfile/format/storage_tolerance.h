#pragma once

#include <span>
#include <string>
#include <string_view>

#include "gridfile/format/grid_header.h"
#include "platform/door.h"

namespace gridfile LU_DOOR {

/// The metadata entry of a grid that took its values over from others: by how much these had been rounded there.
inline constexpr std::string_view earlierRoundingKey = "\\Lu\\Rounding";

/// By how much a grid's own coding may have moved a value: half a step, and the rounding to a float.
float roundingOf(const CellCoding& coding);

/// By how much a value that is read from a grid may miss the one that was first written: the rounding of its coding,
/// and what the metadata tell of earlier rounding. 0 for a classified grid. It reads the grid's table, so ask once, not
/// for each cell.
float storageTolerance(const GridHeader& grid);
/// The same for a continuous grid of which only coding and raster table are known.
float storageTolerance(const CellCoding& coding, const std::string& tablePath);
/// The largest of several grids.
float storageTolerance(std::span<const GridHeader* const> grids);

/// What a grid's coding makes of 0 is nearer to 0 than this. It is 0 where the range leaves 0 out, and for a classified
/// grid.
double zeroTolerance(const GridHeader& grid);

/// The coarsest steps to which the values of a continuous grid were rounded, in it or before. Digits below are none of
/// the values' own. It reads the grid's table, too.
double coarsestStep(const GridHeader& grid);

}  // namespace gridfile
