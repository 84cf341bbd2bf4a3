#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <filesystem>
#include <vector>

#include "platform/file.h"
#include "platform/file_set.h"
#include "platform/path.h"
#include "platform/work_names.h"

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

/// Checks the place and frees the name of its work file, which is then made exclusively: whatever stood under that
/// name, a link above all, is never written to.
std::string freeWorkPath(const std::string& place) {
    if (place.empty()) throw FileError(FileStep::Open, ENOENT, place);
    if (folderExists(place)) throw FileError(FileStep::Open, EISDIR, place);
    if (isReadOnly(place)) throw FileError(FileStep::Open, FileFailure::Denied, place, "it is read-only");
    std::string workPath = workPathOf(place);
    removeLeftover(workPath);
    return workPath;
}

/// Of several that begin one at the same moment, the others find it in use.
File makeWorkFile(const std::string& workPath) {
    try {
        return {workPath, OpenMode::CreateNew, Sharing::DenyAll, Naming::Exact};
    } catch (const FileError& failure) {
        if (failure.cause() != FileFailure::Exists) throw;
        throw FileError(FileStep::Open, FileFailure::InUse, workPath, "it is in use");
    }
}

}  // namespace

NewFile::NewFile(std::string_view path, Naming naming) {
    settleFiles(path);
    path_ = naming == Naming::Exact ? std::string(path) : placeOf(path);
    file_ = makeWorkFile(freeWorkPath(path_));
}

NewFile NewFile::twinOf(const std::string& original, const std::string& path) {
    settleFiles(path);
    NewFile twin;
    twin.path_ = path;
    twin.keepsMode_ = true;
    const std::string workPath = freeWorkPath(path);
    if (linkat(AT_FDCWD, original.c_str(), AT_FDCWD, workPath.c_str(), AT_SYMLINK_FOLLOW) == 0) {
        try {
            twin.file_ = File(workPath, OpenMode::Read, Sharing::DenyAll, Naming::Exact);
        } catch (const FileError&) {
            removeFile(workPath);
            throw;
        }
        return twin;
    }
    const File source(original, OpenMode::Read);
    twin.file_ = makeWorkFile(workPath);
    if (struct stat status{}; fstat(source.descriptor(), &status) == 0)
        fchmod(twin.file_.descriptor(), status.st_mode & ACCESSPERMS);
    twin.append(source, source.size());
    return twin;
}

NewFile::~NewFile() {
    if (file_.isOpen()) removeFile(workPath());
}

void NewFile::write(const void* data, std::size_t size) {
    complete_ = synced_ = false;
    if (buffer_.size() + size < bufferSize)
        buffer_.append(static_cast<const char*>(data), size);
    else
        file().write(data, size);
}

void NewFile::writeLine(std::string_view line) {
    write(line);
    write("\r\n");
}

void NewFile::append(const File& source, std::uint64_t size) {
    std::vector<char> block(std::min<std::uint64_t>(size, 4 * bufferSize));
    for (std::uint64_t done = 0; done < size; done += block.size()) {
        block.resize(std::min<std::uint64_t>(block.size(), size - done));
        source.readAt(done, block.data(), block.size());
        write(block.data(), block.size());
    }
}

File& NewFile::file() {
    complete_ = synced_ = false;
    file_.write(buffer_);
    buffer_.clear();
    return file_;
}

void NewFile::complete() {
    if (complete_) return;
    const int descriptor = file().descriptor();
    if (struct stat old{}; stat(path_.c_str(), &old) == 0) {
        if (!keepsMode_) fchmod(descriptor, old.st_mode & ALLPERMS);
        sync();
    }
    // Network file systems report a failed write at a close. Closing a twin asks them and keeps the lock.
    const int twin = dup(descriptor);
    if (twin >= 0 && close(twin) != 0 && errno != EINTR) throw FileError(FileStep::Write, errno, path_);
    complete_ = true;
}

void NewFile::sync() {
    if (!synced_) file_.sync();
    synced_ = true;
}

void NewFile::commit() {
    complete();
    if (rename(workPath().c_str(), path_.c_str()) != 0) throw FileError(FileStep::Rename, errno, path_);
    if (synced_) file_.syncMove();
    file_ = {};
}

}  // namespace platform
