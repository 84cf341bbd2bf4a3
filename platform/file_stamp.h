#pragma once

#include <cstdint>
#include <string>

#include "platform/door.h"
#include "platform/file.h"

namespace platform LU_DOOR {

/// What the file system knows of a file, by which one can tell later that it was changed or replaced. All zero for a
/// file that is missing. Times are nanoseconds since 1970.
struct FileStamp {
    std::uint64_t number = 0;  ///< Given anew after a removal. 0 on FAT disks, which don't keep it; `born` does there.
    std::int64_t born = 0;     ///< 0 where the file system doesn't tell.
    std::uint64_t size = 0;
    std::int64_t changed = 0;
    std::int64_t touched = 0;  ///< No copy can set this back as it does `changed`, but a new name or right moves it.

    static FileStamp of(const std::string& path);
    static FileStamp of(const File& file);

    /// Whether both stamps are of one file, whatever was written into it meanwhile.
    bool isOfSameFile(const FileStamp& other) const { return number == other.number && born == other.born; }
    /// Whether the file has the same bytes, as far as one can tell by the times that programs go by.
    bool operator==(const FileStamp& other) const {
        return isOfSameFile(other) && size == other.size && changed == other.changed;
    }
};

}  // namespace platform
