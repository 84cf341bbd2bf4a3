#include "tables/geo/store/map_log.h"

#include <algorithm>
#include <atomic>

#include "platform/patience.h"
#include "tables/table_error.h"

namespace tabrix::geo {
namespace {

constexpr std::size_t bufferSize = 1 << 20;
constexpr std::size_t roomAhead = 256 << 10;
constexpr std::size_t widestWindow = 256 << 10;
/// Skipping this far still counts as reading on: copying these bytes costs less than another call.
constexpr std::size_t nearGap = 4 << 10;
/// Damage leaves a few places that look like the head of a record. A file full of them would cost the square of its
/// size.
constexpr std::uint64_t mostPassesInVain = 32;

std::atomic<std::uint64_t> openings = 0;

platform::File openFile(const std::string& path, StoreMode mode) {
    using platform::OpenMode;
    using platform::Sharing;
    const OpenMode openMode = mode == StoreMode::Update ? OpenMode::Update : OpenMode::Read;
    const Sharing sharing = mode == StoreMode::Update ? Sharing::DenyAll
                            : mode == StoreMode::Read ? Sharing::DenyWrite
                                                      : Sharing::All;
    return platform::patiently([&] { return platform::File(path, openMode, sharing); });
}

}  // namespace

MapLog::MapLog(const std::string& path, StoreMode mode) : file_(openFile(path, mode)), opening_(++openings) {
    std::array<std::uint8_t, mapHeaderSize> bytes{};
    const auto header = decodeMapHeader(ByteSpan(bytes).first(file_.readSomeAt(0, bytes.data(), bytes.size())));
    if (!header) throw TableError(error::dataFileUnusable, path);
    header_ = *header;
    written_ = file_.size();
}

ByteSpan MapLog::read(ObjectReadContext& reader, std::uint64_t offset, std::size_t count) const {
    if (offset >= written_) return ByteSpan(pending_).subspan(offset - written_, count);

    const bool ahead = reader.opening == opening_ && offset >= reader.offset;
    const std::uint64_t windowEnd = reader.offset + reader.size;
    if (!ahead || offset + count > windowEnd) {
        const bool readsOn = ahead && offset <= windowEnd + nearGap;
        const std::size_t wanted = readsOn ? std::clamp(2 * reader.size, nearGap, widestWindow) : 0;
        const std::size_t size = std::max<std::uint64_t>(count, std::min<std::uint64_t>(wanted, written_ - offset));
        if (reader.bytes.size() < size) reader.bytes.resize(size);
        reader.opening = 0;
        reader.size = file_.readSomeAt(offset, reader.bytes.data(), size);
        reader.offset = offset;
        reader.opening = opening_;
    }
    const ByteSpan window = ByteSpan(reader.bytes).first(reader.size).subspan(offset - reader.offset);
    return window.first(std::min(count, window.size()));
}

std::uint64_t MapLog::replay(std::uint64_t offset,
                             const std::function<void(std::uint64_t, const RecordHead&)>& visit) const {
    ObjectReadContext reader;
    std::uint64_t end = offset;
    std::uint64_t checkedInVain = 0;
    while (offset + recordHeadSize <= written_) {
        const auto head = decodeRecordHead(read(reader, offset, recordHeadSize));
        const std::size_t size = head ? recordHeadSize + head->payloadSize : 0;
        if (head && size <= written_ - offset && isRecordIntact(read(reader, offset, size))) {
            visit(offset, *head);
            end = offset += size;
        } else {
            if (size <= written_ - offset) checkedInVain += size;
            require(checkedInVain / mostPassesInVain <= written_ + bufferSize, error::dataFileUnusable, file_.path());
            offset += recordAlignment;
        }
    }
    return end;
}

void MapLog::cutAt(std::uint64_t size) {
    if (size == written_) return;
    file_.setSize(size);
    written_ = size;
}

RecordHead MapLog::append(const MapObject& object, int row) {
    if (pending_.size() >= bufferSize) flush();
    const std::size_t before = pending_.size();
    try {
        const RecordHead head = appendRecord(pending_, object, row);
        if (size() > reserved_) reserve();
        return head;
    } catch (...) {
        pending_.resize(before);
        throw;
    }
}

void MapLog::sync() {
    flush();
    if (file_.size() > written_) file_.setSize(written_);
    reserved_ = 0;
    file_.sync();
}

/// Takes the disk space for the buffer, so that a full disk refuses the next object instead of losing those before it.
/// What a crash leaves of the room taken ahead is zeros, which read as a torn write.
void MapLog::reserve() {
    const std::uint64_t from = std::max(written_, reserved_);
    try {
        file_.reserve(from, size() + roomAhead - from);
        reserved_ = size() + roomAhead;
    } catch (const platform::FileError&) {
        file_.reserve(from, size() - from);
        reserved_ = size();
    }
}

/// After a failure the buffer stays, and the next try writes the same bytes to the same place.
void MapLog::flush() {
    file_.writeAt(written_, pending_.data(), pending_.size());
    written_ += pending_.size();
    pending_.clear();
}

}  // namespace tabrix::geo
