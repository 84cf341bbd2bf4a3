// Continuous grid files into the scene.
#pragma once

#include <functional>
#include <string>

#include "platform/file.h"
#include "platform/progress.h"
#include "viewer/scene/scene.h"
#include "viewer/string_table.h"

namespace viewer {

/// Whether two CoordSys clauses mean the same system, apart from their bounds.
using CoordSysTest = std::function<bool(const std::string& first, const std::string& second)>;

/// Appends the file's grid to the scene; unless it is loaded, the scene stays as it was. The first grid becomes the
/// master, and any other must have its coordinate system and lie near it. Throws a platform::FileError when the disk
/// fails.
LoadResult LoadGrid(Scene& scene, const platform::File& file, const CoordSysTest& match, platform::Progress& progress);

/// How many of so many columns or rows a preview draws.
int previewCount(int count);

}  // namespace viewer
