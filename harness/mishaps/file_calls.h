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

}  // namespace harness
