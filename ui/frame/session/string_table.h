#pragma once

#include <cstdint>

#include "platform/door.h"

namespace gridman LU_DOOR {

/// A text for the host's script, translated and in the code page of the dictionary's language; empty for a number
/// without one. It lasts until the next call.
const char* luStringTranslate(std::int32_t id);

}  // namespace gridman
