#pragma once

#include <cstdint>

#include "platform/door.h"

// Several libraries export these two under the same plain names.

namespace gridfile LU_DOOR {

/// 1 when the volume of the path's folder has more than `bytes` free, else 0.
int luCheckForDiskSpace(const char* path, std::uint64_t bytes);

/// Creates an empty file "~lu..." in the temporary folder, which the caller removes, and writes its
/// path into a buffer of 260 bytes. 1, or 0 with the buffer untouched.
int luGetTmpFileName(char* path);

}  // namespace gridfile
