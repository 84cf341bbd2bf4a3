#pragma once

#include "platform/door.h"
#include "ui/frame/session/open_grids.h"

namespace gridman LU_DOOR {

/// Numbers the classes of a grid's file from 1 without gaps, in cells of one byte if they then fit. Every class stays,
/// used or not, and so does the raster table; cells of a number without a class become null. The record's changes must
/// have been written.
///
/// The old file gives way only to a complete new one. For that moment the host closes the grid's table, which it then
/// opens again, and a gate grid is closed for good: nobody may use the record afterwards. A grid that is packed already
/// is left alone. The user is told of a failure.
void PackClassifiedGrid(GridHeader& grid);

}  // namespace gridman
