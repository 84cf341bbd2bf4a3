#pragma once

#include <string>

#include "desk/data/table_contents.h"

namespace desk {

/// Reads a table in the interchange format: its layout and its points, lines, polylines and regions from the ".kvf"
/// file, and its values, one row a line, from the ".kvd" file beside it. Throws for what is missing or damaged.
TableContents readInterchangeFile(const std::string& path);

}  // namespace desk
