#pragma once

#include <string>

#include "platform/door.h"

namespace spatial LU_DOOR {

/// No engine writes over the table that its points come from, which a point file and a TIN name: throws
/// status::outOfRange when `output`, or the raster table of a grid of that name, is one of the table's files, however
/// they are spelt. An empty `table` stands for none.
void refuseToReplaceSource(const std::string& output, const std::string& table);

}  // namespace spatial
