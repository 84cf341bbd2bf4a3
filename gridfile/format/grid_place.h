#pragma once

#include <string>
#include <vector>

#include "gridfile/format/grid_header.h"
#include "platform/door.h"

/// What stands where a new grid is to be.
namespace gridfile LU_DOOR {

/// The files that a new grid with this raster table might replace: an older table, and the grid files of its name that
/// don't go with it.
std::vector<std::string> filesInPlaceOfGrid(const std::string& tablePath);

/// Throws status::cannotOpen when a new grid would replace a file that by its first bytes is neither a table nor a
/// grid, unless its user has agreed to lose it.
void requireNoStranger(const std::string& tablePath, GridType type);

}  // namespace gridfile
