#pragma once

#include <cstddef>
#include <string>

#include "platform/door.h"

namespace platform LU_DOOR {

/// The first bytes of a file, by which one can tell its kind; all of them when it has fewer. Throws `FileError`.
std::string startOfFile(const std::string& path, std::size_t size);

/// The same; none when there is no file or it can't be read.
std::string readableStartOfFile(const std::string& path, std::size_t size);

}  // namespace platform
