#include "gridfile/operations/scratch_space.h"

#include <algorithm>
#include <vector>

#include "gridfile/format/status.h"
#include "platform/path.h"
#include "platform/system.h"
#include "platform/work_names.h"

namespace gridfile {
namespace {

/// A file that loses its name at once, so that nothing is left of it after a crash either.
platform::File makeNameless(const std::string& path) {
    platform::removeLeftover(path);
    platform::File file(path, platform::OpenMode::CreateNew, platform::Sharing::DenyAll, platform::Naming::Exact);
    platform::removeFile(path);
    return file;
}

platform::File makeRoom(const std::string& path, std::uint64_t size) {
    platform::File file = withFileStatus([&] { return makeNameless(path); }, status::noTemporaryFile);
    require(platform::freeSpace(path) > size, status::noTemporarySpace, path);
    withFileStatus([&] { file.reserve(0, size); }, status::noTemporarySpace);
    return file;
}

}  // namespace

ScratchSpace::ScratchSpace(std::uint64_t size, std::size_t memoryLimit, std::string_view grid)
    : size_(size), memory_(nullptr, {size}) {
    if (size <= memoryLimit) {
        memory_.reset(static_cast<std::byte*>(platform::allocateBulk(size)));
        return;
    }
    try {
        file_ = makeRoom(platform::workPathOf(platform::replaceExtension(grid, ".cells")), size);
    } catch (const StatusError&) {
        // A grid may be shaded in a folder that takes no new files, and its disk may have room for the grid alone.
        file_ = makeRoom(platform::TempFile().path(), size);
    }
}

void ScratchSpace::write(std::uint64_t offset, std::span<const std::byte> bytes) {
    if (memory_) {
        std::ranges::copy(bytes, memory_.get() + offset);
    } else {
        withFileStatus([&] { file_.writeAt(offset, bytes.data(), bytes.size()); });
    }
}

void ScratchSpace::read(std::uint64_t offset, std::span<std::byte> bytes) const {
    if (memory_) {
        std::copy_n(memory_.get() + offset, bytes.size(), bytes.begin());
    } else {
        withFileStatus([&] { file_.readAt(offset, bytes.data(), bytes.size()); });
    }
}

void ScratchSpace::copyTo(const platform::File& target, std::uint64_t targetOffset) const {
    if (memory_) {
        target.writeAt(targetOffset, memory_.get(), size_);
    } else {
        copyBytes(file_, 0, size_, target, targetOffset);
    }
}

void copyBytes(const platform::File& source, std::uint64_t sourceOffset, std::uint64_t size,
               const platform::File& target, std::uint64_t targetOffset) {
    constexpr std::uint64_t chunkSize = 1 << 20;
    std::vector<std::byte> chunk(std::min(size, chunkSize));
    for (std::uint64_t done = 0; done < size; done += chunkSize) {
        const std::size_t count = std::min(size - done, chunkSize);
        source.readAt(sourceOffset + done, chunk.data(), count);
        target.writeAt(targetOffset + done, chunk.data(), count);
    }
}

}  // namespace gridfile
