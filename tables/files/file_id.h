#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "platform/door.h"
#include "tables/files/file_paths.h"

namespace tabrix LU_DOOR {

enum class AccessMode : std::uint8_t {
    Read = 1,    ///< Shared with other readers.
    Update = 2,  ///< An existing file, alone.
    Create = 3,  ///< A new or emptied file, alone.
};

struct FileSlot;

/// A file that the library has a claim on, open or not. While the id lives no other can be registered for that file,
/// however its name is spelt. Destroying the id closes the file and gives up the claim.
///
///     FileId file = RegisterFile(tabPath, FileKind::Map);
///     OpenFileId(file, AccessMode::Read);
///
/// Failures throw `TableError`, with the file's name and its cause.
class FileId {
public:
    FileId();
    explicit FileId(std::unique_ptr<FileSlot> slot);
    FileId(FileId&&) noexcept;
    FileId& operator=(FileId&&) noexcept;
    ~FileId();

    explicit operator bool() const { return slot_ != nullptr; }
    /// The normalised path; empty for no file.
    const std::string& path() const;
    /// The path's last part, as messages name the file.
    std::string name() const;
    bool isOpen() const;
    /// Throws a failure that names the file.
    [[noreturn]] void refuse(int errorId) const;

    /// The file's state, for the functions of this header; null for no file.
    FileSlot* slot() const { return slot_.get(); }

private:
    std::unique_ptr<FileSlot> slot_;
};

/// Claims `BuildFilePath(path, kind)`, which need not exist. Fails with 432 when it is claimed already.
FileId RegisterFile(std::string_view path, FileKind kind = FileKind::None);
FileId RegisterFileNoCheck(std::string_view path, FileKind kind = FileKind::None);
/// Claims a new empty file in the folder. Throws platform::FileError.
FileId RegisterTempFile(std::string_view folder, std::string_view extension = ".TMP");
bool IsFileRegistered(std::string_view path, FileKind kind = FileKind::None);

/// Opens the file, counting the opens: an open one serves requests that its mode covers, and one open to read is opened
/// anew for an update. One that is in use is waited for. Fails with 368 (too many files), 370 (not found), 825 (denied,
/// read-only or in use), 964 (open in a mode that conflicts), 371, or 497 when a creation is refused.
void OpenFileId(FileId& file, AccessMode mode);
/// Drops one open, and closes the file with the last. Fails with 366 when it wasn't open, and with 881.
void CloseFileId(FileId& file);
/// Makes or empties the file, has it written by `fill` and closes it. One that can't be completed is removed (497).
void createFile(FileId& file, const std::function<void()>& fill);

// Work on an open file, which fails with 386 when it reads and with 881 when it writes. Several threads may read.

/// Reads bytes and returns how many, fewer than asked only at the end of the file.
std::size_t ReadAt(const FileId& file, std::int64_t offset, void* bytes, std::size_t count);
void WriteAt(FileId& file, std::int64_t offset, const void* bytes, std::size_t count);
std::int64_t GetFileLength(const FileId& file);
void SetFileLength(FileId& file, std::int64_t length);
/// Takes disk space for these bytes now, lengthening the file if need be, so that writing them later can't lack it.
void ReserveFileSpace(FileId& file, std::int64_t offset, std::int64_t count);
/// Returns when all that was written is on the disk.
void SyncFileId(FileId& file);

/// When the file was last changed, in seconds since 1970; 0 when it can't be read. The file need not be open.
std::int64_t GetFileModTime(const FileId& file);
/// Closes and removes the file, as far as that can be done; the claim stays.
void DeleteFileById(FileId& file);
/// Closes the file and moves it, with its claim, to a path that is neither claimed nor taken (859). A relative path
/// counts from the file's folder.
void RenameFileById(FileId& file, std::string_view newPath, FileKind kind = FileKind::None);

}  // namespace tabrix
