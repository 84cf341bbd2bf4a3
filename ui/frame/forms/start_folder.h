#pragma once

#include <string>

#include "platform/door.h"

namespace gridman LU_DOOR {

/// Where a dialog starts, or an output is proposed that has no place of its own: in the folder that the user chose
/// last, else beside `file`, and without one in the `LastOutputDirectory`. Ends with "/".
std::string startFolder(const std::string& file);

}  // namespace gridman
