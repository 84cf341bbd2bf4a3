#pragma once

#include <string>

#include "gridfile/format/status.h"
#include "platform/door.h"

namespace gridfile LU_DOOR {

/// The text that a message file holds for the code's message number: from behind "^^^<number> " up to the next line
/// that begins with '^', each line ended by "\n". Without file or message it is "Lumatra Error #<code>".
std::string messageFromFile(const std::string& path, LuErrorCode code);

}  // namespace gridfile
