#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <string_view>

#include "platform/bulk_memory.h"
#include "platform/file.h"

namespace gridfile {

/// Room for the bytes that one step of the work hands to the next: memory up to a limit, beyond it a file beside the
/// grid that they are for. The folder for temporary files, which is often a small one, serves only where that one has
/// no room for it. Threads may use different stretches at once. What was never written has no defined content.
class ScratchSpace {
public:
    /// Takes room for `size` bytes. Throws status::noTemporarySpace or noTemporaryFile.
    ScratchSpace(std::uint64_t size, std::size_t memoryLimit, std::string_view grid);

    void write(std::uint64_t offset, std::span<const std::byte> bytes);
    void read(std::uint64_t offset, std::span<std::byte> bytes) const;
    /// Writes all of it into a file.
    void copyTo(const platform::File& target, std::uint64_t targetOffset) const;

private:
    struct Releaser {
        std::size_t size;
        void operator()(std::byte* memory) const { platform::freeBulk(memory, size); }
    };

    std::uint64_t size_;
    std::unique_ptr<std::byte, Releaser> memory_;
    platform::File file_;  ///< has no name any more
};

/// Copies a stretch of one file into another.
void copyBytes(const platform::File& source, std::uint64_t sourceOffset, std::uint64_t size,
               const platform::File& target, std::uint64_t targetOffset);

}  // namespace gridfile
