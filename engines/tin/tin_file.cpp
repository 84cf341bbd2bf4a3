/*
 * Reads and writes a whole triangulated network. `readTin` runs a `TinParser` once, and its steps
 * must follow the order of the file, since each reads on from where the one before stopped:
 * header, vertices, then the number of triangles and the triangles. Counts are held against the
 * bytes left in the file before memory is taken for them, and the numbers are checked as they are
 * decoded. `writeTin` puts out the same layout, with the same record sizes, and commits at the
 * end. Records pass through a buffer of limited size both ways.
 */
#include "engines/tin/tin_file.h"

#include <algorithm>
#include <cmath>

#include "engines/tin/status.h"
#include "platform/bytes.h"

namespace tin {
namespace {

using gridfile::require;

// Two doubles at 0 and 8 and a float at 16.
constexpr std::size_t vertexSize = 20;
constexpr std::size_t countSize = 4;
constexpr std::size_t triangleSize = 12;
constexpr std::size_t recordsPerChunk = 8192;
constexpr std::size_t longestClause = 255;
constexpr const char* defaultClause = "CoordSys Earth Projection 1, 0";
/// Beyond this, products of normalised coordinates could overflow.
constexpr double largestCoordinate = 1e50;

/// Calls `decode(number, bytes)` for the next `count` records of a file.
void readRecords(platform::File& file, std::size_t count, std::size_t recordSize, auto decode) {
    std::vector<char> chunk(recordsPerChunk * recordSize);
    for (std::size_t first = 0; first < count; first += recordsPerChunk) {
        // The last chunk may be short: 10000 records are read as 8192 and 1808. A count of zero
        // reads nothing.
        const std::size_t records = std::min(recordsPerChunk, count - first);
        file.read(chunk.data(), records * recordSize);
        for (std::size_t i = 0; i < records; ++i) decode(first + i, &chunk[i * recordSize]);
    }
}

void writeRecords(platform::NewFile& file, std::size_t count, std::size_t recordSize, auto encode) {
    std::vector<char> chunk(recordsPerChunk * recordSize);
    for (std::size_t first = 0; first < count; first += recordsPerChunk) {
        const std::size_t records = std::min(recordsPerChunk, count - first);
        for (std::size_t i = 0; i < records; ++i) encode(first + i, &chunk[i * recordSize]);
        file.write(chunk.data(), records * recordSize);
    }
}

// `scale` must be above zero because `normalised` divides by it. A `zRange` of zero passes, as for
// a network whose values are all equal, and so does an extent without width or height.
bool isSound(const TinFileHeader& header) {
    bool finite = true;
    // Of a text it sees the size of the room.
    TinFile::forEachField(header, [&](std::size_t, auto number, auto&&...) { finite &= std::isfinite(number); });
    return finite && header.scale > 0 && header.zRange >= 0 && header.vertexCount >= 0 && header.extent.width() >= 0 &&
           header.extent.height() >= 0;
}

class TinParser {
public:
    TinParser(const std::string& path, const TinReader& reader)
        : reader_(reader),
          file_(gridfile::withFileStatus([&] { return platform::File(path, platform::OpenMode::Read); },
                                         reader.cannotOpen)) {}

    // Running out of memory gets a different status for vertices than for triangles, so the two
    // steps are wrapped one by one.
    Tin parse() {
        Tin tin;
        tin.header = readHeader();
        failingAs<std::bad_alloc>(reader_.noMemoryForVertices, [&] { readVertices(tin); });
        failingAs<std::bad_alloc>(reader_.noMemoryForTriangles, [&] { readTriangles(tin); });
        return tin;
    }

private:
    void check(bool isSound) const { require(isSound, reader_.damaged, file_.path()); }
    // Counts from the current position, so it must come before the read it guards. Bytes left over
    // at the end of the file are accepted.
    void checkRoom(std::uint64_t bytes) const { check(file_.position() + bytes <= file_.size()); }

    TinFileHeader readHeader() {
        TinFile::HeaderImage image;
        checkRoom(image.size());
        file_.read(image.data(), image.size());
        check(std::string_view(image.data(), image.size()).starts_with(TinFile::magic));
        // This is also the first byte of the number at `versionOffset`. The rest of the version is
        // not looked at.
        check(!reader_.checksByteAfterMagic || image[TinFile::magic.size()] == 0);

        TinFileHeader header = TinFile::decode(image);
        check(isSound(header));
        // Without a line break the search gives npos, and the minimum is then `longestClause`. A
        // clause that begins with a line break is cut to nothing and gets the default below.
        header.coordSys = header.coordSys.substr(0, std::min(header.coordSys.find_first_of("\r\n"), longestClause));
        if (header.coordSys.size() < 2) header.coordSys = defaultClause;
        return header;
    }

    void readVertices(Tin& tin) {
        const auto count = static_cast<std::size_t>(tin.header.vertexCount);
        // The extra four bytes are the number of triangles, which `readTriangles` then reads
        // without a check of its own. Three vertices need 3 * 20 + 4 = 64 bytes. Checking before
        // the resize keeps a false count from claiming more memory than the file could fill.
        checkRoom(count * vertexSize + countSize);
        tin.places.resize(count);
        tin.values.resize(count);
        bool sound = true;
        readRecords(file_, count, vertexSize, [&](std::size_t i, const char* bytes) {
            tin.places[i] = {platform::getF64(bytes), platform::getF64(bytes + 8)};
            tin.values[i] = platform::getF32(bytes + 16);
            // The comparison is false for NaN and infinity too, so it needs no separate test for
            // them. Results are gathered in `sound` and checked once after the last record.
            sound &= std::abs(tin.places[i].x) + std::abs(tin.places[i].y) < largestCoordinate;
            sound &= std::isfinite(tin.values[i]);
        });
        check(sound);
    }

    void readTriangles(Tin& tin) {
        std::array<char, countSize> countBytes;
        file_.read(countBytes.data(), countBytes.size());
        const auto count = platform::get<std::int32_t>(countBytes.data());
        check(count >= 0);
        checkRoom(count * triangleSize);
        tin.triangles.resize(count);
        bool sound = true;
        readRecords(file_, count, triangleSize, [&](std::size_t i, const char* bytes) {
            for (std::int32_t& vertex : tin.triangles[i]) {
                vertex = platform::get<std::int32_t>(bytes);
                bytes += sizeof vertex;
                // Later code can use the corners as indices into `places` and `values` unchecked:
                // with 3 vertices only 0, 1 and 2 pass, and with none no triangle does.
                sound &= vertex >= 0 && vertex < tin.header.vertexCount;
            }
        });
        check(sound);
    }

    // Held by reference, so the reader must outlive the parser.
    const TinReader& reader_;
    platform::File file_;
};

TinFile::HeaderImage encode(const TinFileHeader& header) {
    // Zeroed first, because the fields leave gaps: no field covers bytes 488 to 511, for example.
    TinFile::HeaderImage image{};
    TinFile::magic.copy(image.data(), TinFile::magic.size());
    platform::putF32(&image[TinFile::versionOffset], TinFile::version);
    TinFile::forEachField(header, platform::writeFields(image.data()));
    return image;
}

}  // namespace

Tin readTin(const std::string& path, const TinReader& reader) {
    return TinParser(path, reader).parse();
}

void writeTin(const std::string& path, const Tin& tin) {
    platform::NewFile file = gridfile::withFileStatus([&] { return platform::NewFile(path); }, status::cannotCreateTin);
    TinFileHeader header = tin.header;
    // The count comes from `places`, whatever the header given says. `values` must be just as
    // long, since it is indexed by the same numbers below.
    header.vertexCount = static_cast<std::int32_t>(tin.places.size());
    file.write(encode(header).data(), TinFile::headerSize);

    writeRecords(file, tin.places.size(), vertexSize, [&](std::size_t i, char* bytes) {
        platform::putF64(bytes, tin.places[i].x);
        platform::putF64(bytes + 8, tin.places[i].y);
        platform::putF32(bytes + 16, tin.values[i]);
    });
    std::array<char, countSize> count;
    platform::put32(count.data(), static_cast<std::uint32_t>(tin.triangles.size()));
    file.write(count.data(), count.size());
    writeRecords(file, tin.triangles.size(), triangleSize, [&](std::size_t i, char* bytes) {
        for (const std::int32_t vertex : tin.triangles[i]) {
            platform::put<std::int32_t>(bytes, vertex);
            bytes += sizeof vertex;
        }
    });
    // Has to stay last: an exception in any write above then leaves the file uncommitted.
    file.commit();
}

}  // namespace tin
