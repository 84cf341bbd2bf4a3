#include "platform/work_names.h"

#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>

#include "platform/file.h"
#include "platform/path.h"

namespace platform {
namespace {

std::string marked(const std::string& place, const char* mark) {
    const PathParts parts = splitPath(place);
    return parts.folder + parts.stem + mark + parts.extension;
}

}  // namespace

std::string workPathOf(const std::string& place) {
    return marked(place, ".~new");
}

std::string asidePathOf(const std::string& place) {
    return marked(place, ".~old");
}

bool isNameTaken(const std::string& path) {
    struct stat status{};
    return lstat(path.c_str(), &status) == 0;
}

void removeLeftover(const std::string& workPath) {
    struct stat status{};
    if (lstat(workPath.c_str(), &status) != 0) return;
    File held;
    if (S_ISREG(status.st_mode)) {
        // Network file systems grant the sole lock only to writers.
        const bool writable = !isReadOnly(workPath) && access(workPath.c_str(), W_OK) == 0;
        held = File(workPath, writable ? OpenMode::Update : OpenMode::Read, Sharing::DenyAll, Naming::Exact);
    }
    if (!removeFile(workPath)) throw FileError(FileStep::Open, errno, workPath);
}

}  // namespace platform
