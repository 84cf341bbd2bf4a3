#include "platform/file_stamp.h"

#include <fcntl.h>
#include <sys/stat.h>

namespace platform {
namespace {

std::int64_t nanoseconds(const statx_timestamp& time) {
    // Unsigned, since a file may claim any time.
    return static_cast<std::int64_t>(static_cast<std::uint64_t>(time.tv_sec) * 1'000'000'000 + time.tv_nsec);
}

/// Whether a file was born on a disk such as that of a USB stick. These number a file anew whenever they have lost
/// sight of it, and tell times in hundredths of seconds.
bool hasPassingNumber(std::int64_t born) {
    constexpr std::int64_t hundredth = 10'000'000;
    return born != 0 && born % hundredth == 0;
}

FileStamp stampAt(int descriptor, const char* path, int flags) {
    struct statx status{};
    if (statx(descriptor, path, flags, STATX_INO | STATX_BTIME | STATX_SIZE | STATX_MTIME | STATX_CTIME, &status) != 0)
        return {};
    const std::int64_t born = (status.stx_mask & STATX_BTIME) != 0 ? nanoseconds(status.stx_btime) : 0;
    return {.number = hasPassingNumber(born) ? 0 : status.stx_ino,
            .born = born,
            .size = status.stx_size,
            .changed = nanoseconds(status.stx_mtime),
            .touched = nanoseconds(status.stx_ctime)};
}

}  // namespace

FileStamp FileStamp::of(const std::string& path) {
    return stampAt(AT_FDCWD, path.c_str(), 0);
}

FileStamp FileStamp::of(const File& file) {
    return stampAt(file.descriptor(), "", AT_EMPTY_PATH);
}

}  // namespace platform
