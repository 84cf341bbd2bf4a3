/*
 * Reads and writes a file of fixed-length records behind a header that describes the columns.
 * Stored records are read through a window that grows with sequential reading, and new ones
 * collect in a batch behind them, so a record number above storedCount_ means the batch. Room for
 * a new record is reserved before it is accepted. A commit writes the window and the batch, cuts
 * off unused room, syncs, and only then raises the count in the header.
 */
#include "tables/records/native_data_file.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <limits>
#include <utility>

#include "platform/bytes.h"
#include "platform/text.h"
#include "tables/errors/cleanup.h"
#include "tables/table_error.h"
#include "tables/values/date_time.h"

namespace tabrix {
namespace {

constexpr std::size_t stampAt = 1;  // year, month and day of the last change, then the count of records
constexpr std::size_t countAt = 4;
constexpr std::size_t headerLengthAt = 8;
constexpr std::size_t recordLengthAt = 10;
constexpr std::size_t descriptorsAt = 32;

constexpr std::size_t descriptorSize = 32;
constexpr std::size_t typeInDescriptor = 11;
constexpr std::size_t lengthInDescriptor = 16;
constexpr std::size_t decimalsInDescriptor = 17;

constexpr std::uint8_t plainVersion = 0x03;
constexpr std::uint8_t memoVersion = 0x83;
constexpr std::uint8_t endOfDescriptors = 0x0D;
constexpr std::uint8_t endOfFile = 0x1A;

constexpr std::size_t maxFields = 255;
constexpr int maxFieldLength = 254;
constexpr int maxFieldBytes = 4000;
// One below the largest value, so that the number after the last record still fits in 32 bits.
constexpr std::int32_t maxRecords = std::numeric_limits<std::int32_t>::max() - 1;

/// The most that is read or written in one go, and what is read for a record out of sequence.
constexpr std::size_t bufferBytes = std::size_t{256} * 1024;
constexpr std::size_t singleReadBytes = 512;

constexpr std::size_t headerLengthFor(std::size_t fieldCount) {
    // The last byte is for the end mark: 3 columns need 32 + 3 * 32 + 1 = 129 bytes.
    return descriptorsAt + descriptorSize * fieldCount + 1;
}

bool isKnownVersion(std::uint8_t version) {
    return (version & 0x03) == 0x03 || (version & 0x30) == 0x30 || version == 0xF5;
}

/// The bytes that a new column takes; 0 when there can't be such a column.
int storedLength(const NativeFieldDesc& field) {
    switch (platform::upperAscii(field.type)) {
        case 'L': return 1;
        case 'D': return 8;
        case 'M': return 10;
        case 'C':
        case 'N': return field.length >= 1 && field.length <= maxFieldLength ? field.length : 0;
        default: return 0;
    }
}

// The date takes bytes 0 to 2 and the count bytes 3 to 6, so that one write at stampAt renews
// both.
std::array<std::uint8_t, 7> stamp(std::int32_t recordCount) {
    const DateParts today = GetTodayDate();
    std::array<std::uint8_t, 7> bytes{static_cast<std::uint8_t>(today.year - 1900), today.month, today.day};
    platform::put32(&bytes[countAt - stampAt], recordCount);
    return bytes;
}

platform::Bytes emptyFileImage(std::span<const NativeFieldDesc> fields) {
    const std::size_t headerLength = headerLengthFor(fields.size());
    platform::Bytes image(headerLength + 1);
    image[0] = plainVersion;
    std::ranges::copy(stamp(0), &image[stampAt]);
    // The deletion mark takes the first byte of a record.
    int recordLength = 1;
    std::uint8_t* descriptor = &image[descriptorsAt];
    for (const NativeFieldDesc& field : fields) {
        const char type = platform::upperAscii(field.type);
        // Relies on canCreate: a name of at most 10 bytes ends before the type at byte 11.
        std::ranges::copy(field.name, descriptor);
        descriptor[typeInDescriptor] = type;
        descriptor[lengthInDescriptor] = storedLength(field);
        descriptor[decimalsInDescriptor] = type == 'N' ? field.decimals : 0;
        if (type == 'M') image[0] = memoVersion;
        recordLength += storedLength(field);
        descriptor += descriptorSize;
    }
    // For a C column of 4 bytes and a D column, the header takes 97 bytes, a record 1 + 4 + 8 = 13
    // and the empty file 98.
    platform::put16(&image[headerLengthAt], headerLength);
    platform::put16(&image[recordLengthAt], recordLength);
    image[headerLength - 1] = endOfDescriptors;
    image[headerLength] = endOfFile;
    return image;
}

NativeFieldDesc decodeDescriptor(const std::uint8_t* descriptor) {
    // A name that fills all 10 bytes has no zero behind it.
    const std::uint8_t* nameEnd = std::find(descriptor, descriptor + NativeDataFile::maxNameLength, 0);
    return {std::string(descriptor, nameEnd), static_cast<char>(descriptor[typeInDescriptor]),
            descriptor[lengthInDescriptor], descriptor[decimalsInDescriptor]};
}

}  // namespace

bool NativeDataFile::canCreate(std::span<const NativeFieldDesc> fields) {
    int bytes = 0;
    for (const NativeFieldDesc& field : fields) {
        if (field.name.size() > maxNameLength || storedLength(field) == 0) return false;
        bytes += storedLength(field);
    }
    // The limit on bytes is for the columns alone, without the deletion mark.
    return !fields.empty() && fields.size() <= maxFields && bytes <= maxFieldBytes;
}

void NativeDataFile::create(FileId& file, std::span<const NativeFieldDesc> fields) {
    require(canCreate(fields), error::dataNotCreated, file.name());
    const platform::Bytes image = emptyFileImage(fields);
    createFile(file, [&] { WriteAt(file, 0, image.data(), image.size()); });
}

std::unique_ptr<NativeDataFile> NativeDataFile::open(FileId& file, AccessMode mode) {
    OpenFileId(file, mode);
    std::unique_ptr<NativeDataFile> opened(new NativeDataFile(file, mode == AccessMode::Update));
    // If the header is refused, the destructor of the result closes the file again.
    opened->readHeader();
    return opened;
}

NativeDataFile::~NativeDataFile() {
    // A failure is swallowed here; whoever needs to know of it must call close first.
    if (open_) attempt([&] { close(); });
}

void NativeDataFile::readHeader() {
    std::array<std::uint8_t, headerLengthFor(maxFields)> header{};
    const std::size_t got = ReadAt(file_, 0, header.data(), header.size());
    // Anything shorter than 65 bytes can't hold even one column and the end mark.
    if (got < headerLengthFor(1) || !isKnownVersion(header[0])) file_.refuse(error::dataAccessFailed);

    std::size_t fieldBytes = 0;
    for (std::size_t at = descriptorsAt; header[at] != endOfDescriptors; at += descriptorSize) {
        // The byte after this descriptor must have been read as well, since the loop looks there
        // next. With 65 bytes read, the descriptor at 32 passes, because 64 is the last byte read.
        if (at + descriptorSize >= got) file_.refuse(error::dataAccessFailed);
        fields_.push_back(decodeDescriptor(&header[at]));
        fieldBytes += fields_.back().length;
    }
    countInHeader_ = platform::get32(&header[countAt]);
    headerLength_ = platform::get16(&header[headerLengthAt]);
    recordLength_ = platform::get16(&header[recordLengthAt]);
    const std::int64_t recordBytes = GetFileLength(file_) - static_cast<std::int64_t>(headerLength_);
    // The header may be longer than its descriptors need, but the record length must match the
    // columns exactly. That also makes it at least 1 for the division below.
    if (recordLength_ != fieldBytes + 1 || headerLength_ < headerLengthFor(fields_.size()) || recordBytes < 0)
        file_.refuse(error::dataAccessFailed);
    const std::int64_t wholeRecords = recordBytes / static_cast<std::int64_t>(recordLength_);
    // The smallest number wins: if the header counts 10 records and the file has room for 7 and a
    // half, 7 are stored.
    storedCount_ = static_cast<std::int32_t>(std::min<std::int64_t>({countInHeader_, wholeRecords, maxRecords}));
}

void NativeDataFile::writeCount() {
    const auto bytes = stamp(storedCount_);
    WriteAt(file_, stampAt, bytes.data(), bytes.size());
    SyncFileId(file_);
    // Set after the sync, so that a failed write leaves the old count here.
    countInHeader_ = storedCount_;
}

std::int64_t NativeDataFile::offsetOf(std::int64_t record) const {
    // Records count from 1: with a header of 97 bytes and records of 13, record 3 starts at 97 + 2
    // * 13 = 123. For the record after the last one this gives the end of the data.
    return static_cast<std::int64_t>(headerLength_) + (record - 1) * static_cast<std::int64_t>(recordLength_);
}

char* NativeDataFile::inBatch(std::int32_t record) {
    // With 10 stored records, record 12 is the second in the batch and starts one record length
    // in.
    return batch_.data() + static_cast<std::size_t>(record - storedCount_ - 1) * recordLength_;
}

const char* NativeDataFile::readOutsideWindow(std::int32_t record) {
    if (record < 1 || record > recordCount()) file_.refuse(error::dataAccessFailed);
    if (record > storedCount_) return inBatch(record);
    // Changes waiting in the window must reach the file before other records replace them.
    writeWindow();

    // The window doubles for as long as the reader goes forward, and shrinks when it jumps.
    const std::size_t windowBytes = windowCount_ * recordLength_;
    const bool goesForward =
        record > windowFirst_ && static_cast<std::uint32_t>(record - windowFirst_) <= 2 * windowCount_;
    // With records of 100 bytes, reading record 1 fetches 5. Record 6 lies within two windows of
    // the first, so 1000 bytes are wanted and 10 records fetched, then 20 from record 16, up to
    // the buffer's size.
    const std::size_t wantedBytes = goesForward ? std::min(2 * windowBytes, bufferBytes) : singleReadBytes;
    // At least one record is read, even if it is longer than the wanted bytes, and none beyond the
    // last stored one.
    const std::size_t wanted = std::clamp<std::size_t>(wantedBytes / recordLength_, 1, storedCount_ - record + 1);
    if (window_.size() < wanted * recordLength_) window_.resize(wanted * recordLength_);

    windowFirst_ = record;
    // Emptied first: if the read throws, the window must not offer old bytes under the new record
    // number.
    windowCount_ = 0;
    // The division drops a record that was only partly read.
    windowCount_ = ReadAt(file_, offsetOf(record), window_.data(), wanted * recordLength_) / recordLength_;
    if (windowCount_ == 0) file_.refuse(error::dataAccessFailed);
    return window_.data();
}

void NativeDataFile::writeWindow() {
    if (!std::exchange(windowWaits_, false)) return;
    const std::uint32_t count = std::exchange(windowCount_, 0);
    // The window goes out as a whole, together with the records in it that didn't change.
    WriteAt(file_, offsetOf(windowFirst_), window_.data(), count * recordLength_);
    windowCount_ = count;
}

void NativeDataFile::reserveNextRecord() {
    const std::int64_t start = offsetOf(recordCount() + 1);
    // The extra byte keeps room for the end-of-file mark that giveRoomBack puts behind the last
    // record.
    const auto needed = static_cast<std::int64_t>(recordLength_ + sizeof endOfFile);
    if (start + needed <= reservedEnd_) return;

    // The header of a file that was cut short would count the zeros of the reserved room as records.
    if (countInHeader_ > static_cast<std::uint32_t>(storedCount_)) writeCount();
    // Noted before anything is reserved, so that giveRoomBack also tidies up after a reservation
    // that failed halfway.
    reservedEnd_ = std::max(reservedEnd_, start);
    std::int64_t bytes = bufferBytes;
    if (!attempt([&] { ReserveFileSpace(file_, start, bytes); })) {
        // When there is no room for a large piece, one record may still fit. If that fails too,
        // the error goes to the caller.
        bytes = needed;
        ReserveFileSpace(file_, start, bytes);
    }
    reservedEnd_ = start + bytes;
}

void NativeDataFile::append(const char* bytes) {
    if (!writable_ || recordCount() == maxRecords) file_.refuse(error::rowNotWritten);
    if (batch_.size() + recordLength_ > bufferBytes) writeBatch();
    // Comes before the batch is touched, so that a refusal leaves the record count as it was.
    reserveNextRecord();
    batch_.insert(batch_.end(), bytes, bytes + recordLength_);
    ++batchCount_;
    changed_ = true;
}

void NativeDataFile::writeBatch() {
    if (batchCount_ == 0) return;
    WriteAt(file_, offsetOf(storedCount_ + 1), batch_.data(), batch_.size());
    // The counts move only after the write has succeeded; until then the batch stays whole and can
    // be written again.
    storedCount_ += batchCount_;
    batchCount_ = 0;
    batch_.clear();
}

void NativeDataFile::write(std::int32_t record, const char* bytes, bool mayWait) {
    if (!writable_ || record < 1 || record > recordCount()) file_.refuse(error::rowNotWritten);
    // Set before the write, since even a failed one may have altered the file.
    changed_ = true;
    if (record > storedCount_) {
        // The record isn't in the file yet and goes there with its batch.
        std::memcpy(inBatch(record), bytes, recordLength_);
        return;
    }
    // A record before the window wraps round to a huge number, so one comparison checks both ends.
    // For a window of 10 from record 6, record 8 gives 2 and record 4 gives 4294967294.
    const auto place = static_cast<std::uint32_t>(record - windowFirst_);
    const bool isInWindow = place < windowCount_;
    if (!mayWait || !isInWindow) {
        // Straight to the file: a change that was reported as written is there, whatever becomes of the process. After
        // a failure, which may have left half of it, the window is read anew.
        const std::uint32_t count = std::exchange(windowCount_, 0);
        WriteAt(file_, offsetOf(record), bytes, recordLength_);
        windowCount_ = count;
    }
    // A change outside the window has gone to the file by now, even if it was allowed to wait.
    if (!isInWindow) return;
    std::memcpy(window_.data() + place * recordLength_, bytes, recordLength_);
    // A write that went straight to the file must not clear the flag, as neighbours may still be
    // waiting.
    windowWaits_ = windowWaits_ || mayWait;
}

/// Ends the file behind its last record, where room was taken for more.
void NativeDataFile::giveRoomBack() {
    if (std::exchange(reservedEnd_, 0) == 0) return;
    const std::int64_t end = offsetOf(storedCount_ + 1);
    // Cuts off the rest of the reserved room and leaves one byte for the mark.
    SetFileLength(file_, end + 1);
    WriteAt(file_, end, &endOfFile, sizeof endOfFile);
}

void NativeDataFile::commit() {
    const auto writeRecords = [&] {
        writeWindow();
        // Must come before giveRoomBack, which takes the file's end from the stored count.
        writeBatch();
        giveRoomBack();
    };
    // When the last batch can't be written, the batches before it are still to be counted.
    const auto count = [&] {
        // The records have to be on the disk before the header counts them.
        SyncFileId(file_);
        writeCount();
    };
    if (!changed_) {
        attempt(writeRecords);  // at most the room taken for a record that never came
        return;
    }
    takeAll(writeRecords, count);
    // Not reached when something failed, so a further commit does the work again.
    changed_ = false;
}

void NativeDataFile::close() {
    // Cleared first, so that the destructor doesn't close a second time when this throws.
    open_ = false;
    takeAll([&] { commit(); }, [&] { CloseFileId(file_); });
}

}  // namespace tabrix
