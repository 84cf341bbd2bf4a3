#include "platform/work_names.h"

#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <string_view>

#include "platform/file.h"
#include "platform/path.h"

namespace platform {
namespace {

constexpr std::string_view workMark = ".~new";

std::string marked(const std::string& place, std::string_view mark) {
    const PathParts parts = splitPath(place);
    return parts.folder + parts.stem + std::string(mark) + parts.extension;
}

}  // namespace

std::string workPathOf(const std::string& place) {
    return marked(place, workMark);
}

std::string asidePathOf(const std::string& place) {
    return marked(place, ".~old");
}

std::string namingPlace(std::string text) {
    if (const std::size_t at = text.rfind(workMark); at != std::string::npos) text.erase(at, workMark.size());
    return text;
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
        try {
            held = File(workPath, writable ? OpenMode::Update : OpenMode::Read, Sharing::DenyAll, Naming::Exact);
        } catch (const FileError& failure) {
            if (failure.cause() != FileFailure::Missing) throw;
            return;  // its writer has just put it in its place
        }
    }
    if (!removeFile(workPath)) throw FileError(FileStep::Open, errno, workPath);
}

}  // namespace platform
