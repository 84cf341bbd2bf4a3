// Files whose every read and write is checked. A failure throws FileError, which names the file and tells the cause.
#pragma once

#include <cstddef>
#include <cstdint>
#include <stdexcept>
#include <string>
#include <string_view>

#include "platform/door.h"

namespace platform LU_DOOR {

enum class FileStep { Open, Read, Write, Rename };

enum class FileFailure {
    Missing,  ///< the file, or its folder
    Denied,   ///< no right, or read-only
    InUse,    ///< held by someone who doesn't share it
    Changed,  ///< no longer the file that was to be replaced
    Exists,
    TooManyOpen,
    DiskFull,
    EndOfFile,  ///< fewer bytes than were asked for
    Other,
};

class FileError : public std::runtime_error {
public:
    FileError(FileStep step, FileFailure cause, const std::string& path, std::string_view reason);
    /// Takes the cause from an `errno` value.
    FileError(FileStep step, int systemError, const std::string& path);

    FileStep step() const { return step_; }
    FileFailure cause() const { return cause_; }
    const std::string& path() const { return path_; }

private:
    FileStep step_;
    FileFailure cause_;
    std::string path_;
};

enum class OpenMode {
    Read,
    Update,        ///< read and write a file that exists
    OpenOrCreate,  ///< the same, made when it is missing
    Create,        ///< made, or emptied once the sharing is granted
    CreateNew,     ///< made; fails when it exists
};

/// What other Files, of this process too, may do meanwhile. Files opened with `All` neither hinder nor are hindered.
enum class Sharing { All, DenyWrite, DenyAll };

/// How a path leads to its file.
enum class Naming {
    Resolved,  ///< through resolvePath, and through a link
    Exact,     ///< as it is spelt, never through a link: for names that we derive, where a stranger may have laid one
};

/// An open file, unbuffered. The operations with an offset leave the position alone and may run on several threads.
class File {
public:
    File() = default;
    /// Opens or creates the file. A read-only one is refused for writing, for the superuser too.
    File(std::string_view path, OpenMode mode, Sharing sharing = Sharing::All, Naming naming = Naming::Resolved);
    File(File&& other) noexcept;
    File& operator=(File&& other) noexcept;
    ~File();

    bool isOpen() const { return descriptor_ >= 0; }
    bool isWritable() const { return writable_; }
    /// The file's path, as resolved at opening.
    const std::string& path() const { return path_; }
    int descriptor() const { return descriptor_; }

    /// Reads exactly `size` bytes, else fails with FileFailure::EndOfFile.
    void read(void* data, std::size_t size);
    void readAt(std::uint64_t offset, void* data, std::size_t size) const;
    /// Reads as many bytes as the file still has, up to `size`.
    std::size_t readSome(void* data, std::size_t size);
    std::size_t readSomeAt(std::uint64_t offset, void* data, std::size_t size) const;

    void write(const void* data, std::size_t size);
    void write(std::string_view bytes) { write(bytes.data(), bytes.size()); }
    void writeAt(std::uint64_t offset, const void* data, std::size_t size) const;

    std::uint64_t position() const { return position_; }
    void seek(std::uint64_t offset) { position_ = offset; }

    std::uint64_t size() const;
    /// Cuts the file, or lengthens it with zeros that take no room yet.
    void setSize(std::uint64_t size) const;
    /// Takes the room for a stretch now, lengthening the file with zeros, so that writing there cannot fail later.
    void reserve(std::uint64_t offset, std::uint64_t size) const;
    /// Returns when the content is on the disk.
    void sync() const;
    /// After a move of a synced file: returns when no power cut can cost it any more. Only FAT takes time for that.
    void syncMove() const;

    /// Closes the file. Unlike the destructor it reports a write that fails only now.
    void close();

private:
    int descriptor_ = -1;
    bool writable_ = false;
    std::uint64_t position_ = 0;
    std::string path_;
};

/// A file that takes its place only when it is complete. It is written beside that place as "name.~new.ext"; commit()
/// renames it, and without a commit it is removed and an old file stays as it was. Several that belong together are
/// committed by a FileSet.
class NewFile {
public:
    /// Begins the work file. Denied when the old file is read-only, or another NewFile is under way for the same place.
    /// A link in that place stays, and the file behind it is replaced, unless the naming is exact.
    explicit NewFile(std::string_view path, Naming naming = Naming::Resolved);
    /// The file `original` under a second name, exactly `path`; a copy where the file system can't do that. It keeps
    /// the original's mode bits and is not to be written to.
    static NewFile twinOf(const std::string& original, const std::string& path);
    NewFile(NewFile&&) noexcept = default;
    NewFile& operator=(NewFile&&) = delete;
    ~NewFile();

    /// Where the file will be after the commit, and where it is written until then.
    const std::string& path() const { return path_; }
    const std::string& workPath() const { return file_.path(); }

    /// Appends bytes, through a buffer.
    void write(const void* data, std::size_t size);
    void write(std::string_view bytes) { write(bytes.data(), bytes.size()); }
    /// Appends a line and CR LF.
    void writeLine(std::string_view line);
    /// Writes the first `size` bytes of another file.
    void append(const File& source, std::uint64_t size);

    /// The work file, with all that was written so far in it.
    File& file();

    /// Does all of commit() that a full disk can make fail.
    void complete();
    /// Puts the file in its place. An old one hands on its mode bits, and goes only when the new one is on the disk.
    void commit();

private:
    friend class FileSet;

    NewFile() = default;
    void sync();

    std::string path_;
    File file_;
    std::string buffer_;
    bool complete_ = false;
    bool synced_ = false;
    bool keepsMode_ = false;
};

/// Reads a text file line by line. LF and CR LF end a line, Ctrl-Z ends the file.
class TextFile {
public:
    explicit TextFile(std::string_view path);

    /// The next line without its end; false behind the last.
    bool readLine(std::string& line);

    /// The byte offset of the next line.
    std::uint64_t position() const { return file_.position() - (buffer_.size() - next_); }
    void seek(std::uint64_t offset);
    const File& file() const { return file_; }

private:
    bool refill();

    File file_;
    std::string buffer_;
    std::size_t next_ = 0;
};

std::string readWholeFile(std::string_view path);
/// Makes or replaces a file, whole or not at all.
void writeWholeFile(std::string_view path, std::string_view bytes);
/// Copies a file; one at `to` is replaced whole or not at all.
void copyFile(std::string_view from, std::string_view to);

/// Moves a file, replacing one at `to`. Between file systems it copies and then removes.
void renameFile(const std::string& from, const std::string& to);
/// Removes a file. True when it is gone, or never was there.
bool removeFile(const std::string& path) noexcept;
/// Makes the folder and those above it.
void makeFolders(const std::string& path);
/// Returns when the renames and removals in a folder are on the disk.
void syncFolder(const std::string& folder);

}  // namespace platform
