#pragma once

#include <string>
#include <vector>

namespace tabrix {

/// Changes of several files that are made all or not at all: without `commit`, its end takes them back in reverse
/// order. Failures throw.
class FileReplacement {
public:
    FileReplacement() = default;
    FileReplacement(const FileReplacement&) = delete;
    FileReplacement& operator=(const FileReplacement&) = delete;
    ~FileReplacement();

    /// Moves a file out of the way; `commit` deletes it.
    void setAside(const std::string& path);
    /// Gives a file the free name `to` as well; where the file system can't, a copy gets it.
    void duplicate(const std::string& from, const std::string& to);
    /// Tells of a file that the caller is about to make.
    void willCreate(const std::string& path) { created_.push_back(path); }

    void commit();

private:
    struct Moved {
        std::string path;
        std::string asidePath;
    };

    std::vector<Moved> moved_;
    std::vector<std::string> created_;
};

}  // namespace tabrix
