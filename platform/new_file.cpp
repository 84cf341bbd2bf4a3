#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <filesystem>

#include "platform/file.h"
#include "platform/path.h"

namespace platform {
namespace {

constexpr std::size_t bufferSize = 256 * 1024;

/// A link stays a link: it is the file behind it that is replaced.
std::string placeOf(std::string_view path) {
    std::string place = resolvePath(path);
    std::error_code error;
    if (!std::filesystem::is_symlink(place, error)) return place;
    const std::filesystem::path target = std::filesystem::canonical(place, error);
    return error ? place : target.string();
}

}  // namespace

NewFile::NewFile(std::string_view path) : path_(placeOf(path)) {
    const PathParts parts = splitPath(path_);
    if (path_.empty()) throw FileError(FileStep::Open, ENOENT, path_);
    if (folderExists(path_)) throw FileError(FileStep::Open, EISDIR, path_);
    if (isReadOnly(path_)) throw FileError(FileStep::Open, FileFailure::Denied, path_, "it is read-only");
    file_ = File(parts.folder + parts.stem + ".~new" + parts.extension, OpenMode::Create, Sharing::DenyAll);
}

NewFile::~NewFile() {
    if (file_.isOpen()) removeFile(workPath());
}

void NewFile::write(const void* data, std::size_t size) {
    complete_ = false;
    if (buffer_.size() + size < bufferSize)
        buffer_.append(static_cast<const char*>(data), size);
    else
        file().write(data, size);
}

void NewFile::writeLine(std::string_view line) {
    write(line);
    write("\r\n");
}

File& NewFile::file() {
    complete_ = false;
    file_.write(buffer_);
    buffer_.clear();
    return file_;
}

void NewFile::complete() {
    if (complete_) return;
    const int descriptor = file().descriptor();
    if (struct stat old{}; stat(path_.c_str(), &old) == 0) {
        fchmod(descriptor, old.st_mode & ALLPERMS);
        file_.sync();
    }
    // Network file systems report a failed write at a close. Closing a twin asks them and keeps the lock.
    const int twin = dup(descriptor);
    if (twin >= 0 && close(twin) != 0 && errno != EINTR) throw FileError(FileStep::Write, errno, path_);
    complete_ = true;
}

void NewFile::commit() {
    complete();
    if (rename(workPath().c_str(), path_.c_str()) != 0) throw FileError(FileStep::Rename, errno, path_);
    file_ = {};
}

}  // namespace platform
