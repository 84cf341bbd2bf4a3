#pragma once

#include <functional>
#include <span>
#include <string>
#include <vector>

#include "gridfile/format/grid_header.h"
#include "platform/door.h"

/// What stands where a new grid is to be.
namespace gridfile LU_DOOR {

/// The files that a new grid with this raster table might replace: an older table, and the grid files of its name that
/// don't go with it.
std::vector<std::string> filesInPlaceOfGrid(const std::string& tablePath);

/// What tells the grid of this raster table from every other, whatever is done to its colours, notes and times. Empty
/// when the table is missing or no grid's.
std::string markOfGrid(const std::string& tablePath);

/// The first of "dem_Slope_2.tab", "dem_Slope_3.tab" ... that isn't taken.
std::string numberedName(const std::string& name, const std::function<bool(const std::string&)>& isTaken);

/// The name that a tool is to propose for a new file: this one, or with a number if it is among `openFiles`, those of
/// all open tables and grids. A number is passed over when `hasFiles` says that files have its name.
std::string freeName(const std::string& proposed, std::span<const std::string> openFiles,
                     const std::function<bool(const std::string&)>& hasFiles);

/// The file that a new grid would replace although by its first bytes it is neither a table nor a grid, and its user
/// hasn't agreed to lose it. Empty when there is none.
std::string strangerInPlaceOfGrid(const std::string& tablePath, GridType type);
/// Throws status::cannotOpen when there is one.
void requireNoStranger(const std::string& tablePath, GridType type);

}  // namespace gridfile
