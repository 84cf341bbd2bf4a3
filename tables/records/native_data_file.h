#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "platform/door.h"
#include "tables/files/file_id.h"

namespace tabrix LU_DOOR {

/// One column as the file's header describes it.
struct NativeFieldDesc {
    std::string name;  ///< At most 10 bytes.
    char type = 'C';   ///< C, N, D, L or M; in files from elsewhere also F and P.
    int length = 0;
    int decimals = 0;

    bool operator==(const NativeFieldDesc&) const = default;
};

/// The container of native .DAT files and of dBASE .DBF files: a header, then records of one length, each behind a
/// byte that tells whether it is deleted. What the bytes of a record mean is not known here.
///
/// New records gather in memory, but their room on the disk is taken first: a full disk refuses a record when it is
/// offered, never one that was accepted. They count only when `commit` has raised the header's count, after they are
/// on the disk; a process that dies before that leaves the table with the rows it had.
///
/// Failures throw `TableError`: 386 when it reads, 881 when it writes.
class NativeDataFile {
public:
    static constexpr char liveMark = ' ';
    static constexpr char deletedMark = '*';
    static constexpr std::size_t maxNameLength = 10;

    /// Whether a file can have these columns.
    static bool canCreate(std::span<const NativeFieldDesc> fields);
    /// Writes a file without records and closes it again. One that it can't complete it removes (497).
    static void create(FileId& file, std::span<const NativeFieldDesc> fields);
    /// Opens a file whose header makes sense. The id must outlive the result.
    static std::unique_ptr<NativeDataFile> open(FileId& file, AccessMode mode);

    NativeDataFile(const NativeDataFile&) = delete;
    NativeDataFile& operator=(const NativeDataFile&) = delete;
    ~NativeDataFile();

    const std::vector<NativeFieldDesc>& fields() const { return fields_; }
    /// The bytes of a record, its deletion mark included.
    std::size_t recordLength() const { return recordLength_; }
    /// The number of records: those that the file holds whole, and those appended.
    std::int32_t recordCount() const { return storedCount_ + batchCount_; }

    /// The bytes of a record (from 1), its mark first; valid until the next call.
    const char* read(std::int32_t record) {
        const auto place = static_cast<std::uint32_t>(record) - static_cast<std::uint32_t>(windowFirst_);
        return place < windowCount_ ? window_.data() + place * recordLength_ : readOutsideWindow(record);
    }

    /// These add and replace a whole record, its mark first. After a failed append nothing has changed. A change that
    /// may wait goes to the file with those of its neighbours, at the latest with `commit`.
    void append(const char* bytes);
    void write(std::int32_t record, const char* bytes, bool mayWait = false);

    /// Puts what was appended and written on the disk for good. May be tried again after a failure.
    void commit();
    /// Commits and closes; the file is closed whatever the result.
    void close();

private:
    NativeDataFile(FileId& file, bool writable) : file_(file), writable_(writable) {}

    void readHeader();
    void writeCount();
    std::int64_t offsetOf(std::int64_t record) const;
    const char* readOutsideWindow(std::int32_t record);
    char* inBatch(std::int32_t record);
    void writeWindow();
    void reserveNextRecord();
    void writeBatch();
    void giveRoomBack();

    FileId& file_;
    bool writable_;
    bool open_ = true;
    std::vector<NativeFieldDesc> fields_;
    std::size_t headerLength_ = 0;
    std::size_t recordLength_ = 0;
    std::uint32_t countInHeader_ = 0;
    std::int32_t storedCount_ = 0;
    bool changed_ = false;

    /// Stored records as they were last read, and changes to them that wait.
    std::vector<char> window_;
    bool windowWaits_ = false;
    std::int32_t windowFirst_ = 1;
    std::uint32_t windowCount_ = 0;

    /// Appended records that follow the stored ones.
    std::vector<char> batch_;
    std::int32_t batchCount_ = 0;
    /// Where the room taken for them ends; 0 while the file's end is untouched.
    std::int64_t reservedEnd_ = 0;
};

}  // namespace tabrix
