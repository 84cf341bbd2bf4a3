#pragma once

#include <algorithm>
#include <string>

#include "gridfile/format/grid_header.h"
#include "platform/door.h"
#include "platform/path.h"
#include "platform/text.h"

namespace gridfile LU_DOOR {

/// Whether a raster table can name a file so that it is found again: the name stands in quotes, and is read without the
/// blanks around it and as a path of the host's, with drive and backslashes.
inline bool suitsRasterTable(const std::string& name) {
    const auto isOdd = [](unsigned char c) { return c < ' ' || c == '"' || c == '\\' || c == 0x7F; };
    const bool hasDrive =
        name.size() >= 2 && name[1] == ':' && platform::lowerAscii(name[0]) != platform::upperAscii(name[0]);
    return !name.empty() && !hasDrive && platform::trimmed(name) == name && std::ranges::none_of(name, isOdd);
}

/// Whether a new grid or its table may have this path. Other records hold it in fields of fixed size; and a table
/// "hill.txt" would replace the grid file of "hill.tab".
inline bool suitsNewGrid(const std::string& path) {
    if (path.size() >= pathBufferSize) return false;
    const auto endsIn = [&](std::string_view extension) { return platform::hasExtension(path, extension); };
    const bool takesAnothersGrid =
        !endsIn(".tab") && !endsIn(".grd") && !endsIn(".grc") &&
        platform::fileExists(platform::resolvePath(platform::replaceExtension(path, ".tab")));
    const std::string name = platform::fileNameOf(path);
    return !takesAnothersGrid && suitsRasterTable(name.substr(name.rfind('\\') + 1));
}

}  // namespace gridfile
