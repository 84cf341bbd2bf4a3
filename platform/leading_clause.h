#pragma once

#include <string_view>

#include "platform/door.h"

namespace platform LU_DOOR {

/// As much of the text as is a CoordSys clause; empty when it begins with none. The host would run whatever follows.
std::string_view leadingCoordSys(std::string_view text);

}  // namespace platform
