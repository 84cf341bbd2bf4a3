/*
 * Turns a row index into the bytes of an .ID and back. Both directions go block by block, with one
 * CRC that runs on from the header's first 124 bytes through the entries. Reading checks the
 * header's figures before it reserves memory by them, and gives the index out only when the CRC
 * matches at the end. Writing puts the finished CRC into the header last.
 */
#include "tables/geo/store/index_snapshot.h"

#include <string_view>

#include "tables/geo/store/field_streams.h"

namespace tabrix::geo {
namespace {

constexpr std::string_view magic = "TBXLIDX1";
constexpr std::uint32_t version = 1;
constexpr std::size_t headerSize = 128;
constexpr std::size_t crcOffset = 124;
constexpr std::size_t entrySize = 32;
constexpr std::size_t entriesAtOnce = 8192;

void writeEntry(FieldWriter& writer, const IndexEntry& entry) {
    const IntRect box = entry.present() ? entry.bounds : IntRect{0, 0, 0, 0};
    writer(entry.offset, box.xMin, box.yMin, box.xMax, box.yMax, entry.payloadSize,
           static_cast<std::uint32_t>(entry.type));
}

/// Nothing for an entry that points outside the covered part of the .MAP.
std::optional<IndexEntry> readEntry(FieldReader& reader, std::uint64_t coveredSize) {
    IndexEntry entry;
    IntRect& box = entry.bounds;
    std::uint32_t type = 0;
    reader(entry.offset, box.xMin, box.yMin, box.xMax, box.yMax, entry.payloadSize, type);
    entry.type = static_cast<ObjectType>(type);
    // Comparing the offset first keeps the subtraction from wrapping below zero. With 1000 bytes
    // covered, a record of 40 at offset 960 just fits, and one at 968 does not.
    const bool covered = entry.offset <= coveredSize && entry.recordSize() <= coveredSize - entry.offset;
    if (!isObjectType(type) || (entry.present() && !covered)) return std::nullopt;
    return entry;
}

std::optional<IndexSnapshot> readSnapshot(platform::File& file, std::uint64_t generation, std::uint64_t mapSize) {
    std::array<std::uint8_t, headerSize> header{};
    file.read(header.data(), header.size());
    IndexSnapshot snapshot;
    std::uint32_t fileVersion = 0;
    std::uint32_t rows = 0;
    std::uint64_t fileGeneration = 0;
    FieldReader(ByteSpan(header).subspan(magic.size()))(fileVersion, rows, fileGeneration, snapshot.coveredSize);
    // Replay of the .MAP resumes at the covered size, so that must lie on a record boundary
    // between the header's end and the file's. The row count must explain the .ID's size exactly,
    // 224 bytes for 3 rows.
    if (!std::ranges::equal(ByteSpan(header).first(magic.size()), magic) || fileVersion != version ||
        fileGeneration != generation || snapshot.coveredSize < mapHeaderSize || snapshot.coveredSize > mapSize ||
        snapshot.coveredSize % recordAlignment != 0 || rows > highestObjectRow ||
        file.size() != headerSize + rows * entrySize) {
        return std::nullopt;
    }

    snapshot.index.reserve(static_cast<int>(rows));
    std::uint32_t crc = crc32(ByteSpan(header).first(crcOffset));
    platform::Bytes bytes;
    for (std::size_t row = 0; row < rows;) {
        const std::size_t end = std::min<std::size_t>(row + entriesAtOnce, rows);
        bytes.resize((end - row) * entrySize);
        file.read(bytes.data(), bytes.size());
        crc = crc32(bytes, crc);
        for (FieldReader reader(bytes); row < end;) {
            const auto entry = readEntry(reader, snapshot.coveredSize);
            if (!entry) return std::nullopt;
            // Entries lie from 0 but rows count from 1, hence the increment first. It moves the
            // outer loop on as well.
            snapshot.index.set(static_cast<int>(++row), *entry);
        }
    }
    if (crc != platform::get32(&header[crcOffset])) return std::nullopt;
    return snapshot;
}

}  // namespace

std::optional<IndexSnapshot> readIndexSnapshot(const std::string& path, std::uint64_t generation,
                                               std::uint64_t mapSize) {
    try {
        platform::File file(path, platform::OpenMode::Read);
        return readSnapshot(file, generation, mapSize);
    } catch (const platform::FileError&) {
        // The caller then replays the .MAP from its first record, so a lost .ID costs time and no
        // objects.
        return std::nullopt;
    }
}

void writeIndexSnapshot(platform::NewFile& file, const ObjectIndex& index, std::uint64_t generation,
                        std::uint64_t mapSize) {
    platform::Bytes bytes(magic.begin(), magic.end());
    FieldWriter writer(bytes);
    writer(version, index.rowCount(), generation, mapSize, mapSize - index.liveSize());
    writer(index.count(ObjectGroup::Points), index.count(ObjectGroup::Lines), index.count(ObjectGroup::Regions),
           index.count(ObjectGroup::Others));
    const IntRect extent = index.extent();
    rectFields(writer, extent);
    // The four bytes at 124 only hold the place of the CRC, which isn't known until the last entry
    // is written.
    bytes.resize(headerSize);
    std::uint32_t crc = crc32(ByteSpan(bytes).first(crcOffset));
    file.write(bytes.data(), bytes.size());

    // The step is the number of entries in the block just written, so `bytes` must keep that block
    // until the next pass starts. Clearing it at the end of the body would make the step 0 and the
    // loop endless.
    for (auto rest = index.entries(); !rest.empty(); rest = rest.subspan(bytes.size() / entrySize)) {
        bytes.clear();
        for (const IndexEntry& entry : rest.first(std::min(entriesAtOnce, rest.size()))) writeEntry(writer, entry);
        crc = crc32(bytes, crc);
        file.write(bytes.data(), bytes.size());
    }

    bytes.clear();
    writer(crc);
    file.file().writeAt(crcOffset, bytes.data(), bytes.size());
    file.complete();
}

}  // namespace tabrix::geo
