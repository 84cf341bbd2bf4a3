#include "platform/file_stamp.h"

#include <fcntl.h>
#include <sys/stat.h>

namespace platform {
namespace {

std::int64_t nanoseconds(const statx_timestamp& time) {
    // Unsigned, since a file may claim any time.
    return static_cast<std::int64_t>(static_cast<std::uint64_t>(time.tv_sec) * 1'000'000'000 + time.tv_nsec);
}

FileStamp stampAt(int descriptor, const char* path, int flags) {
    struct statx status{};
    if (statx(descriptor, path, flags, STATX_INO | STATX_BTIME | STATX_SIZE | STATX_MTIME, &status) != 0) return {};
    return {.number = status.stx_ino,
            .born = (status.stx_mask & STATX_BTIME) != 0 ? nanoseconds(status.stx_btime) : 0,
            .size = status.stx_size,
            .changed = nanoseconds(status.stx_mtime)};
}

}  // namespace

FileStamp FileStamp::of(const std::string& path) {
    return stampAt(AT_FDCWD, path.c_str(), 0);
}

FileStamp FileStamp::of(const File& file) {
    return stampAt(file.descriptor(), "", AT_EMPTY_PATH);
}

}  // namespace platform
