// The rendered picture as a bitmap file, with a raster table through which the host opens it.
#pragma once

#include <string>

#include "viewer/scene/rgba_image.h"

namespace viewer {

/// Writes both; the table has the picture's name with ".tab" and counts pixels as feet of a plan. Throws a
/// platform::FileError when either file cannot be written; older ones then stay as they were.
void exportPicture(const std::string& path, const RgbaImage& picture);

/// Whether the table that would go with this picture is that of a grid beside it.
bool tableBelongsToGrid(const std::string& picturePath);

}  // namespace viewer
