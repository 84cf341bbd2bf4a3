// Surroundings for tests and benchmarks that touch files: an empty folder, a full disk.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace harness {

/// A new, empty folder that is removed with all it holds at the end of the scope.
class ScratchFolder {
public:
    ScratchFolder();
    ~ScratchFolder();
    ScratchFolder(const ScratchFolder&) = delete;
    ScratchFolder& operator=(const ScratchFolder&) = delete;

    /// The folder, ending in "/".
    const std::string& path() const { return path_; }
    std::string path(std::string_view name) const { return path_ + std::string(name); }

    /// Writes a file, making the folders in its name, and returns its path.
    std::string write(std::string_view name, std::string_view content) const;
    std::string read(std::string_view name) const;

    /// The names of what the folder holds, sorted.
    std::vector<std::string> names() const;

private:
    std::string path_;
};

/// While it lives no file of this process grows beyond `bytes`: such a write fails as it does on a full disk.
class FileSizeLimit {
public:
    explicit FileSizeLimit(std::uint64_t bytes);
    ~FileSizeLimit();
    FileSizeLimit(const FileSizeLimit&) = delete;
    FileSizeLimit& operator=(const FileSizeLimit&) = delete;

private:
    std::uint64_t before_;
};

/// Sends the process's settings, data and temporary files into `folder`, so that a run leaves nothing behind.
void confineTo(const ScratchFolder& folder);

}  // namespace harness
