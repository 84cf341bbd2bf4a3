// Large blocks of memory in huge pages. The first touch of as many small pages costs more than most work done on them.
#pragma once

#include <cstddef>

#include "platform/door.h"

namespace platform LU_DOOR {

/// Allocates a block whose content is not defined. Throws std::bad_alloc.
void* allocateBulk(std::size_t bytes);
/// Frees such a block. `bytes` is the size that was asked for.
void freeBulk(void* memory, std::size_t bytes) noexcept;

}  // namespace platform
