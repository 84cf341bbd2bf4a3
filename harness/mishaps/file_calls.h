// Stands between the program and the system's file calls, so that a test can look at the disk before each of them, or
// make it fail.
#pragma once

#include <functional>
#include <string>

namespace harness {

struct FileCall {
    std::string name;  ///< "rename", "pwrite", "fsync" (for fdatasync too), ...
    std::string path;
};

/// While it lives, `listener` hears of every call for a file in `folder` before it is made, one at a time, and answers
/// with 0 or with the `errno` under which it is to fail. Its own calls go unheard. A write stops at the end of a page,
/// as one that is killed may.
class FileCallWatch {
public:
    using Listener = std::function<int(const FileCall&)>;

    FileCallWatch(const std::string& folder, Listener listener);
    ~FileCallWatch();
    FileCallWatch(const FileCallWatch&) = delete;
    FileCallWatch& operator=(const FileCallWatch&) = delete;
};

/// While it lives, the system tells of all files as of those on a FAT disk that has lost sight of them: each look finds
/// another number, and times are coarse.
class FatDisk {
public:
    FatDisk();
    ~FatDisk();
    FatDisk(const FatDisk&) = delete;
    FatDisk& operator=(const FatDisk&) = delete;
};

}  // namespace harness
