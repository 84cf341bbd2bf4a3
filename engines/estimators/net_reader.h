#pragma once

#include <sys/stat.h>

#include <cstddef>
#include <cstdint>
#include <cstdio>
#include <memory>

#include "platform/door.h"

namespace estimators LU_DOOR {

/// The buffered reader of net files.
class fstr {
public:
    /// False when the name or mode is missing or the file cannot be opened. A buffer size of 0 means 1024 bytes, a
    /// negative one no buffer.
    bool Open(const char* name, const char* mode, int bufferSize = 0) {
        constexpr std::size_t defaultBufferSize = 1024;
        stream_.reset(name && mode ? std::fopen(name, mode) : nullptr);
        if (!stream_) return false;
        std::setvbuf(stream_.get(), nullptr, bufferSize < 0 ? _IONBF : _IOFBF,
                     bufferSize > 0 ? static_cast<std::size_t>(bufferSize) : defaultBufferSize);
        good_ = true;
        return true;
    }

    fstr& Read(void* buffer, std::size_t size) {
        if (size > 0) good_ = good() && std::fread(buffer, size, 1, stream_.get()) == 1;
        return *this;
    }

    /// Whether so many bytes are left to read.
    bool holds(std::uint64_t size) const {
        struct stat status{};
        return good() && fstat(fileno(stream_.get()), &status) == 0 &&
               size <= static_cast<std::uint64_t>(status.st_size - std::ftell(stream_.get()));
    }

    /// Makes the file count as unreadable.
    void fail() { good_ = false; }

    void Close() { stream_.reset(); }

    /// Whether the file is open and every read was complete.
    bool good() const { return stream_ && good_; }

private:
    struct Closer {
        void operator()(std::FILE* stream) const { std::fclose(stream); }
    };

    std::unique_ptr<std::FILE, Closer> stream_;
    bool good_ = false;
};

}  // namespace estimators
