#pragma once

#include <cstdint>

#include "platform/door.h"

namespace spatial LU_DOOR {

/// How many bytes each cell of the grid takes that luRegionToGridVarA makes of a numeric column: 2, or 4 where whole
/// numbers lie too far apart for the steps of 2. Nothing throws; a table that can't be read gives 2.
std::int32_t luRegionGridCellBytes(const char* tablePath, std::int32_t column);

}  // namespace spatial
