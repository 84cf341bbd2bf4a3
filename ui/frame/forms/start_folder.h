#pragma once

#include <string>

#include "platform/door.h"

namespace gridman LU_DOOR {

/// Where a dialog starts, or an output is proposed that has no place of its own: in the folder that the user chose
/// last, else beside `file`, and without one in the `LastOutputDirectory`. Ends with "/".
std::string startFolder(const std::string& file);

/// Where a dialog for files to read starts: the same, unless the user has opened a table elsewhere since.
std::string folderToReadFrom(const std::string& file);

}  // namespace gridman
