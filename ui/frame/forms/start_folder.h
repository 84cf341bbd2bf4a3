#pragma once

#include <string>

#include "platform/door.h"

namespace gridman LU_DOOR {

/// Where a dialog for grids starts: in the folder that the user chose last, else in the product's data folder, else
/// beside `file` if that is not empty. Ends with "/".
std::string startFolder(const std::string& file);

}  // namespace gridman
