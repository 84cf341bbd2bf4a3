#pragma once

#include <string>
#include <vector>

#include "platform/door.h"

namespace tabrix LU_DOOR {

/// The paths of all files that a table may have, its .TAB first; some need not exist. The data file, perhaps a
/// database, is among them unless the .TAB can't be read.
std::vector<std::string> ownFilesOf(const std::string& tabPath);

}  // namespace tabrix
