/*
 * Keeps a process-wide list of claimed files and does all opening, reading, writing, moving and
 * removing through those claims. A FileId owns one FileSlot, which enters itself in the list when
 * it is made and leaves it when it is destroyed. The slot holds the path, the open file, its mode
 * and a count of opens, so several users of one id share one operating system file. Reads and
 * writes need an OpenFileId first, and each open needs its CloseFileId. Platform failures are
 * turned into TableError with an id that suits the step.
 */
#include "tables/files/file_id.h"

#include <sys/stat.h>

#include <algorithm>
#include <vector>

#include "platform/file.h"
#include "platform/path.h"
#include "platform/patience.h"
#include "tables/errors/cleanup.h"
#include "tables/table_error.h"

namespace tabrix {
namespace {

// Counts files open through claims in this process; with 254 open another is allowed, with 255 it
// is refused.
constexpr std::ptrdiff_t maxOpenFiles = 255;

/// Never destroyed: tables that are still open when the process ends give up their files after all statics have gone.
std::vector<const FileSlot*>& claimedFiles() {
    static auto* const slots = new std::vector<const FileSlot*>;
    return *slots;
}

}  // namespace

// The list holds the slot's address, so a slot must never be copied or moved. Moving a FileId is
// fine, since it hands over the pointer and the slot stays where it is.
struct FileSlot {
    explicit FileSlot(std::string claimedPath) : path(std::move(claimedPath)) { claimedFiles().push_back(this); }
    FileSlot(const FileSlot&) = delete;
    FileSlot& operator=(const FileSlot&) = delete;
    ~FileSlot() { std::erase(claimedFiles(), this); }

    std::string path;
    platform::File file;
    AccessMode mode = AccessMode::Read;
    int openCount = 0;
};

namespace {

bool isClaimed(const std::string& path) {
    // Comparing the text finds a claim on a file that doesn't exist yet. The second test finds one
    // file under two different names.
    return std::ranges::any_of(claimedFiles(), [&](const FileSlot* slot) {
        return slot->path == path || platform::isSameFile(slot->path, path);
    });
}

// Denied and InUse share one id, so only the attached FileCause tells them apart.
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
    // lstat looks at the link itself and not at its target, so a symbolic link counts as not
    // regular. Removing the name leaves the other file whole, and CreateNew then fails if
    // something else takes the name in between.
    if (lstat(path.c_str(), &status) == 0 && (!S_ISREG(status.st_mode) || status.st_nlink > 1)) {
        platform::removeFile(path);
        return {path, platform::OpenMode::CreateNew, platform::Sharing::DenyAll, platform::Naming::Exact};
    }
    return {path, platform::OpenMode::Create, platform::Sharing::DenyAll, platform::Naming::Exact};
}

void openOsFile(FileSlot& slot, AccessMode mode) {
    const std::string name = platform::fileNameOf(slot.path);
    // The slot being opened must be closed by now, or it would count against itself.
    const auto openFiles = std::ranges::count_if(claimedFiles(), [](auto* other) { return other->file.isOpen(); });
    require(openFiles < maxOpenFiles, error::tooManyFiles, name);
    try {
        slot.file = platform::patiently([&] { return openAs(slot.path, mode); });
        slot.mode = mode;
    } catch (const platform::FileError& failure) {
        const int id = idOfOpenFailure(failure.cause());
        const bool refused = id == error::fileReadOnly || id == error::fileNotOpened;
        // A refused creation gets its own id: Denied gives dataNotCreated for Create but stays
        // fileReadOnly for Update. Other causes, such as Exists, keep their id in every mode.
        throw TableError(mode == AccessMode::Create && refused ? error::dataNotCreated : id, name,
                         FileCause::of(failure));
    }
}

/// The result of work on the open file, whose failure is told as `errorId`.
template <class Work>
auto onOpenFile(const FileId& file, int errorId, Work work) {
    if (!file.isOpen()) file.refuse(error::fileNotOpen);
    try {
        return work(file.slot()->file);
    } catch (const platform::FileError& failure) {
        throw TableError(errorId, file.name(), FileCause::of(failure));
    }
}

template <class Work>
void onWrittenFile(const FileId& file, Work work) {
    onOpenFile(file, error::rowNotWritten, work);
}

void ValidateFileId(const FileId& file) {
    require(static_cast<bool>(file), error::noFile);
}

// Ends all opens at once, whatever the count. Other users of the id who still call CloseFileId
// then fail with fileNotOpen.
void closeAtOnce(FileId& file) {
    file.slot()->openCount = 0;
    file.slot()->file = {};
}

}  // namespace

// These are defined here because destroying the unique_ptr needs the complete FileSlot, which the
// header only declares.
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

void FileId::refuse(int errorId) const {
    throw TableError(errorId, name());
}

FileId RegisterFile(std::string_view path, FileKind kind) {
    std::string full = BuildFilePath(path, kind);
    require(!isClaimed(full), error::fileClaimed, platform::fileNameOf(full));
    return FileId(std::make_unique<FileSlot>(std::move(full)));
}

// Skips the claim test, so a second id for the same file is possible; the caller must know that
// this does no harm.
FileId RegisterFileNoCheck(std::string_view path, FileKind kind) {
    return FileId(std::make_unique<FileSlot>(BuildFilePath(path, kind)));
}

FileId RegisterTempFile(std::string_view folder, std::string_view extension) {
    return RegisterFileNoCheck(MakeTempFileName(folder, extension));
}

bool IsFileRegistered(std::string_view path, FileKind kind) {
    return isClaimed(BuildFilePath(path, kind));
}

void OpenFileId(FileId& file, AccessMode mode) {
    ValidateFileId(file);
    FileSlot& slot = *file.slot();
    if (!file.isOpen()) {
        // The compare relies on the order Read, Update, Create. A file open for Update serves a
        // Read as it is, and one opened by Create serves a further Create without being emptied
        // again.
        openOsFile(slot, mode);
    } else if (mode > slot.mode) {
        if (mode == AccessMode::Create) file.refuse(error::fileModeConflict);
        // Our own claim as a reader would stand in the way.
        slot.file = {};
        try {
            openOsFile(slot, AccessMode::Update);
        } catch (...) {
            // Example: with one reader, a failed Update reopens the file for Read, the count stays
            // 1 and the failure goes on to the caller. If even that fails, nobody has the file
            // open, so the count becomes 0.
            if (!attempt([&] { openOsFile(slot, AccessMode::Read); })) slot.openCount = 0;
            throw;
        }
    }
    ++slot.openCount;
}

void CloseFileId(FileId& file) {
    if (!file.isOpen()) file.refuse(error::fileNotOpen);
    // Closing explicitly lets a failure at the close be reported as a failed write.
    if (--file.slot()->openCount == 0) onWrittenFile(file, [](platform::File& open) { open.close(); });
}

void createFile(FileId& file, const std::function<void()>& fill) {
    // Stands outside the try so that a failed open doesn't delete a file that fill never touched.
    OpenFileId(file, AccessMode::Create);
    try {
        fill();
        CloseFileId(file);
    } catch (const TableError& failure) {
        DeleteFileById(file);
        throw TableError(error::dataNotCreated, file.name(), failure.cause());
    }
}

std::size_t ReadAt(const FileId& file, std::int64_t offset, void* bytes, std::size_t count) {
    return onOpenFile(file, error::dataAccessFailed,
                      [&](platform::File& open) { return open.readSomeAt(offset, bytes, count); });
}

void WriteAt(FileId& file, std::int64_t offset, const void* bytes, std::size_t count) {
    onWrittenFile(file, [&](platform::File& open) { open.writeAt(offset, bytes, count); });
}

std::int64_t GetFileLength(const FileId& file) {
    return onOpenFile(file, error::dataAccessFailed,
                      [](platform::File& open) { return static_cast<std::int64_t>(open.size()); });
}

void SetFileLength(FileId& file, std::int64_t length) {
    onWrittenFile(file, [&](platform::File& open) { open.setSize(length); });
}

void ReserveFileSpace(FileId& file, std::int64_t offset, std::int64_t count) {
    onWrittenFile(file, [&](platform::File& open) { open.reserve(offset, count); });
}

void SyncFileId(FileId& file) {
    onWrittenFile(file, [](platform::File& open) { open.sync(); });
}

std::int64_t GetFileModTime(const FileId& file) {
    return platform::modTime(file.path()).value_or(0);
}

void DeleteFileById(FileId& file) {
    if (!file) return;
    closeAtOnce(file);
    platform::removeFile(file.path());
}

void RenameFileById(FileId& file, std::string_view newPath, FileKind kind) {
    ValidateFileId(file);
    // The close comes before the target is checked, so a refused rename leaves the file closed
    // under its old path. The id's own claim counts too: renaming a file to its present path fails
    // with notRenamed.
    closeAtOnce(file);
    std::string target = BuildFilePath(ResolveRelativePath(newPath, file.path()), kind);
    require(!isClaimed(target), error::notRenamed, target);
    MoveFile(file.path(), target);
    // Changed only after the move has succeeded, so the claim keeps matching the file on disk.
    file.slot()->path = std::move(target);
}

}  // namespace tabrix
