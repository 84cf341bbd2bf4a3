#pragma once

#include <algorithm>
#include <string>

#include "gridfile/grid_header.h"
#include "platform/door.h"
#include "platform/path.h"

namespace gridfile LU_DOOR {

/// Whether a new grid or its table may have this path: other records hold it in fields of fixed size, and the raster
/// table quotes the name.
inline bool suitsNewGrid(const std::string& path) {
    const std::string name = platform::fileNameOf(path);
    const bool quotable = std::ranges::none_of(name, [](unsigned char c) { return c < ' ' || c == '"' || c == 0x7F; });
    return !name.empty() && quotable && path.size() < pathBufferSize;
}

}  // namespace gridfile
