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

/// The file that a new grid would replace although by its first bytes it is neither a table nor a grid, and its user
/// hasn't agreed to lose it. Empty when there is none.
std::string strangerInPlaceOfGrid(const std::string& tablePath, GridType type);
/// Throws status::cannotOpen when there is one.
void requireNoStranger(const std::string& tablePath, GridType type);

}  // namespace gridfile
