#include "platform/bulk_memory.h"

#include <sys/mman.h>

#include <cstdint>
#include <new>

namespace platform {
namespace {

constexpr std::size_t hugePageBytes = std::size_t{2} << 20;
/// From this size on a block is mapped by itself. The heap would keep such blocks after their end, and ever more.
constexpr std::size_t leastMappedBytes = hugePageBytes / 2;

std::size_t roundedToHugePages(std::size_t bytes) {
    return (bytes + hugePageBytes - 1) / hugePageBytes * hugePageBytes;
}

}  // namespace

void* allocateBulk(std::size_t bytes) {
    if (bytes < leastMappedBytes) return ::operator new(bytes);
    const std::size_t size = roundedToHugePages(bytes);
    void* mapped = ::mmap(nullptr, size + hugePageBytes, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
    if (mapped == MAP_FAILED) throw std::bad_alloc();

    // One page more was mapped so that the block can begin on the border of a huge page.
    const auto address = reinterpret_cast<std::uintptr_t>(mapped);
    const std::size_t lead = roundedToHugePages(address) - address;
    char* block = static_cast<char*>(mapped) + lead;
    if (lead > 0) ::munmap(mapped, lead);
    ::munmap(block + size, hugePageBytes - lead);
    // Only a wish: where it is refused, small pages serve.
    ::madvise(block, size, MADV_HUGEPAGE);
    return block;
}

void freeBulk(void* memory, std::size_t bytes) noexcept {
    if (bytes < leastMappedBytes) {
        ::operator delete(memory);
    } else {
        ::munmap(memory, roundedToHugePages(bytes));
    }
}

}  // namespace platform
