#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string_view>

#include "platform/door.h"
#include "platform/file.h"

namespace gridimport LU_DOOR {

/// A file read from front to back through a window. The window never grows beyond what the file holds, so a length
/// taken from a damaged file costs no memory. Failures are thrown as platform::FileError.
class InputStream {
public:
    /// Opens the file, which nobody may write while the stream lives.
    explicit InputStream(std::string_view path);

    std::uint64_t size() const { return size_; }
    std::uint64_t position() const { return windowOffset_ + next_; }
    std::uint64_t remaining() const { return size_ - position(); }
    /// Moves to an offset; one behind the end means the end.
    void seek(std::uint64_t offset);

    /// The next `count` bytes, or as many as are left. They stay valid until the next peek or take.
    std::string_view peek(std::size_t count) {
        if (filled_ - next_ < count) count = fill(count);
        return {window_.get() + next_, count};
    }
    /// Passes over bytes that the last peek delivered.
    void skip(std::size_t count) { next_ += count; }

    std::string_view take(std::size_t count) {
        const std::string_view bytes = peek(count);
        skip(bytes.size());
        return bytes;
    }

private:
    /// Brings the next `count` bytes into the window, and returns how many of them there are.
    std::size_t fill(std::size_t count);

    platform::File file_;
    std::uint64_t size_;
    std::unique_ptr<char[]> window_;
    std::size_t capacity_ = 0;
    std::uint64_t windowOffset_ = 0;
    std::size_t filled_ = 0;
    std::size_t next_ = 0;
};

}  // namespace gridimport
