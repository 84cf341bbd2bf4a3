/*
 * Serves reads from a window that fill() moves forward when a peek asks for more than it still
 * holds.
 */
#include "import/input_stream.h"

#include <algorithm>

namespace gridimport {
namespace {

/// Long enough to make a system call cheap, short enough to stay in the cache.
constexpr std::size_t usualWindow = 128 * 1024;

}  // namespace

InputStream::InputStream(std::string_view path)
    : file_(path, platform::OpenMode::Read, platform::Sharing::DenyWrite), size_(file_.size()) {}

void InputStream::seek(std::uint64_t offset) {
    windowOffset_ = std::min(offset, size_);
    // The window is emptied even when the offset lies inside it, so the next peek reads the file
    // again.
    filled_ = 0;
    next_ = 0;
}

std::size_t InputStream::fill(std::size_t count) {
    if (windowOffset_ + filled_ < size_) {
        // Unread bytes are read again from the file, so a larger buffer can replace the old one
        // without copying.
        seek(position());
        const std::size_t wanted = std::min<std::uint64_t>(remaining(), std::uint64_t{count} + usualWindow);
        if (wanted > capacity_) {
            window_ = std::make_unique_for_overwrite<char[]>(wanted);
            capacity_ = wanted;
        }
        file_.readAt(windowOffset_, window_.get(), wanted);
        filled_ = wanted;
    }
    return std::min(count, filled_ - next_);
}

}  // namespace gridimport
