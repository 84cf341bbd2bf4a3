#include "tables/files/file_id.h"

#include <sys/stat.h>

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <vector>

#include "platform/file.h"
#include "platform/path.h"
#include "platform/patience.h"
#include "tables/errors/error_list.h"
#include "tables/table_error.h"

namespace tabrix {
namespace {

constexpr std::ptrdiff_t maxOpenFiles = 255;

/// Never destroyed: tables that are still open when the process ends give up their files after all statics have gone.
std::vector<const FileSlot*>& claimedFiles() {
    static auto* const slots = new std::vector<const FileSlot*>;
    return *slots;
}

}  // namespace

struct FileSlot {
    explicit FileSlot(std::string claimedPath) : path(std::move(claimedPath)) { claimedFiles().push_back(this); }
    FileSlot(const FileSlot&) = delete;
    FileSlot& operator=(const FileSlot&) = delete;
    ~FileSlot() { std::erase(claimedFiles(), this); }

    std::string path;
    platform::File file;
    AccessMode mode = AccessMode::Read;
    int openCount = 0;
    /// Atomic, since files are read from several threads.
    std::atomic<std::optional<platform::FileFailure>> failure;
};

namespace {

bool isClaimed(const std::string& path) {
    return std::ranges::any_of(claimedFiles(), [&](const FileSlot* slot) {
        return slot->path == path || platform::isSameFile(slot->path, path);
    });
}

int idOfOpenFailure(platform::FileFailure cause) {
    switch (cause) {
        case platform::FileFailure::Missing:
        case platform::FileFailure::DiskFull: return error::fileNotFound;
        case platform::FileFailure::Denied:
        case platform::FileFailure::InUse: return error::fileReadOnly;
        case platform::FileFailure::Exists: return error::fileExists;
        case platform::FileFailure::TooManyOpen: return error::tooManyFiles;
        default: return error::fileNotOpened;
    }
}

platform::File openAs(const std::string& path, AccessMode mode) {
    if (mode == AccessMode::Read) return {path, platform::OpenMode::Read, platform::Sharing::DenyWrite};
    if (mode == AccessMode::Update) return {path, platform::OpenMode::Update, platform::Sharing::DenyAll};
    // Emptying what a link leads to, or a file that has a second name, would destroy some other file.
    struct stat status{};
    if (lstat(path.c_str(), &status) == 0 && (!S_ISREG(status.st_mode) || status.st_nlink > 1)) {
        platform::removeFile(path);
        return {path, platform::OpenMode::CreateNew, platform::Sharing::DenyAll, platform::Naming::Exact};
    }
    return {path, platform::OpenMode::Create, platform::Sharing::DenyAll, platform::Naming::Exact};
}

bool openOsFile(FileSlot& slot, AccessMode mode) {
    const std::string name = platform::fileNameOf(slot.path);
    if (std::ranges::count_if(claimedFiles(), [](auto* other) { return other->file.isOpen(); }) >= maxOpenFiles) {
        PushError(error::tooManyFiles, name);
        return false;
    }
    try {
        slot.file = platform::patiently([&] { return openAs(slot.path, mode); });
        slot.mode = mode;
        return true;
    } catch (const platform::FileError& failure) {
        slot.failure = failure.cause();
        // A refused creation is left to its caller's message, which says what could not be made.
        const int id = idOfOpenFailure(failure.cause());
        const bool refused = id == error::fileReadOnly || id == error::fileNotOpened;
        if (mode != AccessMode::Create || !refused) PushError(TableError(id, name, FileCause::of(failure)));
        return false;
    }
}

/// Runs work on the open file and tells whether it went through.
template <class Work>
bool onOpenFile(const FileId& file, Work work) {
    if (!file.isOpen()) return false;
    try {
        work(file.slot()->file);
        return true;
    } catch (const platform::FileError& failure) {
        file.slot()->failure = failure.cause();
        return false;
    }
}

bool CloseOsFile(FileId& file) {
    file.slot()->openCount = 0;
    return onOpenFile(file, [](platform::File& open) { open.close(); });
}

bool ValidateFileId(const FileId& file) {
    if (!file) PushError(error::noFile);
    return static_cast<bool>(file);
}

}  // namespace

FileId::FileId() = default;
FileId::FileId(std::unique_ptr<FileSlot> slot) : slot_(std::move(slot)) {}
FileId::FileId(FileId&&) noexcept = default;
FileId& FileId::operator=(FileId&&) noexcept = default;
FileId::~FileId() = default;

const std::string& FileId::path() const {
    static const std::string none;
    return slot_ ? slot_->path : none;
}

std::string FileId::name() const {
    return platform::fileNameOf(path());
}

bool FileId::isOpen() const {
    return slot_ && slot_->file.isOpen();
}

std::optional<FileCause> FileId::cause() const {
    const auto failure = slot_ ? slot_->failure.load() : std::nullopt;
    return failure ? std::optional(FileCause{*failure, path()}) : std::nullopt;
}

FileId RegisterFile(std::string_view path, FileKind kind) {
    std::string full = BuildFilePath(path, kind);
    if (!isClaimed(full)) return FileId(std::make_unique<FileSlot>(std::move(full)));
    PushError(error::fileClaimed, platform::fileNameOf(full));
    return {};
}

FileId RegisterFileNoCheck(std::string_view path, FileKind kind) {
    return FileId(std::make_unique<FileSlot>(BuildFilePath(path, kind)));
}

FileId RegisterTempFile(std::string_view folder, std::string_view extension) {
    return RegisterFileNoCheck(MakeTempFileName(folder, extension));
}

bool IsFileRegistered(std::string_view path, FileKind kind) {
    return isClaimed(BuildFilePath(path, kind));
}

bool OpenFileId(FileId& file, AccessMode mode) {
    if (!ValidateFileId(file)) return false;
    FileSlot& slot = *file.slot();
    if (!file.isOpen()) {
        if (!openOsFile(slot, mode)) return false;
    } else if (mode > slot.mode) {
        if (mode == AccessMode::Create) {
            PushError(error::fileModeConflict, file.name());
            return false;
        }
        // Our own claim as a reader would stand in the way.
        slot.file = {};
        if (!openOsFile(slot, AccessMode::Update)) {
            if (!openOsFile(slot, AccessMode::Read)) slot.openCount = 0;
            return false;
        }
    }
    ++slot.openCount;
    return true;
}

bool CloseFileId(FileId& file) {
    if (!file) return false;
    if (!file.isOpen()) {
        PushError(error::fileNotOpen, file.name());
        return false;
    }
    return --file.slot()->openCount > 0 || CloseOsFile(file);
}

std::int64_t ReadAt(const FileId& file, std::int64_t offset, void* bytes, std::size_t count) {
    std::int64_t got = -1;
    onOpenFile(file, [&](auto& open) { got = static_cast<std::int64_t>(open.readSomeAt(offset, bytes, count)); });
    return got;
}

bool WriteAt(FileId& file, std::int64_t offset, const void* bytes, std::size_t count) {
    return onOpenFile(file, [&](auto& open) { open.writeAt(offset, bytes, count); });
}

std::int64_t GetFileLength(const FileId& file) {
    std::int64_t length = -1;
    onOpenFile(file, [&](auto& open) { length = static_cast<std::int64_t>(open.size()); });
    return length;
}

bool SetFileLength(FileId& file, std::int64_t length) {
    return onOpenFile(file, [&](auto& open) { open.setSize(length); });
}

bool ReserveFileSpace(FileId& file, std::int64_t offset, std::int64_t count) {
    return onOpenFile(file, [&](auto& open) { open.reserve(offset, count); });
}

bool SyncFileId(FileId& file) {
    return onOpenFile(file, [](auto& open) { open.sync(); });
}

std::int64_t GetFileModTime(const FileId& file) {
    return platform::modTime(file.path()).value_or(0);
}

bool DeleteFileById(FileId& file) {
    if (!ValidateFileId(file)) return false;
    CloseOsFile(file);
    return platform::removeFile(file.path());
}

bool RenameFileById(FileId& file, std::string_view newPath, FileKind kind) {
    if (!ValidateFileId(file)) return false;
    CloseOsFile(file);
    std::string target = BuildFilePath(ResolveRelativePath(newPath, file.path()), kind);
    if (isClaimed(target)) {
        PushError(error::notRenamed, target);
        return false;
    }
    if (!MoveFile(file.path(), target)) return false;
    file.slot()->path = std::move(target);
    return true;
}

}  // namespace tabrix
