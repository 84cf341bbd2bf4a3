/*
 * Hands out raw memory aligned according to its size, so a block must be freed with the same byte
 * count it was allocated with.
 */
#include "engines/geometry/bulk_vector.h"

#include <sys/mman.h>

#include <new>

namespace geometry {
namespace {

constexpr std::size_t hugePageBytes = std::size_t{2} << 20;

std::align_val_t alignmentFor(std::size_t bytes) {
    // A block of 3 MiB starts on a 2 MiB boundary, where a huge page can begin.
    return std::align_val_t{bytes >= hugePageBytes ? hugePageBytes : alignof(std::max_align_t)};
}

}  // namespace

void* allocateBulk(std::size_t bytes) {
    void* memory = ::operator new(bytes, alignmentFor(bytes));
    // Only a wish: where it is refused, small pages serve.
    if (bytes >= hugePageBytes) ::madvise(memory, bytes, MADV_HUGEPAGE);
    return memory;
}

void freeBulk(void* memory, std::size_t bytes) noexcept {
    ::operator delete(memory, alignmentFor(bytes));
}

}  // namespace geometry
