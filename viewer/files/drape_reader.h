// Bitmaps into the scene: as they are, or through the drape file that lays one over a grid.
#pragma once

#include <string>

#include "platform/progress.h"
#include "viewer/scene/grid_layer.h"
#include "viewer/string_table.h"

namespace viewer {

/// Reads a bitmap file into `picture`. Throws a platform::FileError when the file cannot be read.
LoadResult LoadBitmap(const std::string& path, RgbaImage& picture, platform::Progress& progress);

/// Appends the drape to the grid's, not yet visible; unless it is loaded, the grid stays as it was. It must have the
/// grid's coordinate system and cover its cells. Throws a platform::FileError when it or its bitmap cannot be read.
LoadResult LoadDrape(const std::string& path, CTsGrid& grid, platform::Progress& progress);

}  // namespace viewer
