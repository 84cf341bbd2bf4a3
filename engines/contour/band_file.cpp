/*
 * Writes the rings of traced levels to a binary file and reads them back one level at a time, so
 * that neither side has to hold all levels at once. The writer puts down a header with gaps,
 * appends a block for each level that has rings, and in finish() adds the end marker and goes back
 * to fill in the bounds, which are known only then. The reader checks each count against the bytes
 * that are left before it allocates anything.
 */
#include "engines/contour/band_file.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

#include "engines/contour/status.h"
#include "platform/bytes.h"

namespace contour {
namespace {

using platform::append;

constexpr std::size_t headerSize = 1024;
constexpr std::size_t boundsOffset = 42;
constexpr std::size_t coordSysOffset = 256;
constexpr std::size_t pointSize = 16;
constexpr std::uint32_t endMarker = 0x129E70C3;

/// The header without the three bounds by which a reader can size its arrays.
platform::Bytes headerImage(const BandFileHeader& header, std::string_view coordSys) {
    // The fields run on without padding: 4 bytes, three doubles up to 28, two floats up to 36 and
    // three 16-bit counts up to 42, which is boundsOffset. A change here must be matched in
    // BandFileReader's constructor.
    platform::Bytes bytes;
    append<float>(bytes, 1);
    for (const double number : {header.frame.cell, header.frame.origin.x, header.frame.origin.y})
        append<double>(bytes, number);
    for (const float z : {header.zmin, header.zmax}) append<float>(bytes, z);
    // The cast drops 65536 from a long side: 65537 is stored as 1, and sideAt() turns it back.
    for (const int count : {header.frame.columns, header.frame.rows, int(header.levelCount)})
        append<std::uint16_t>(bytes, std::uint16_t(count));
    bytes.resize(coordSysOffset);
    coordSys = coordSys.substr(0, gridfile::maxCoordSysLength);
    bytes.insert(bytes.end(), coordSys.begin(), coordSys.end());
    bytes.resize(headerSize);
    return bytes;
}

// Undoes the wrap to 16 bits. It is unambiguous for sides from 4 to 65539: 3 is read as 65539,
// while 4 stays 4.
int sideAt(const std::uint8_t* field) {
    const int side = platform::get16(field);
    return side < 4 ? side + 65536 : side;
}

}  // namespace

BandFileWriter::BandFileWriter(const std::string& path, const BandFileHeader& header, std::string_view coordSys)
    : file_(failingAs(status::cannotCreateBandFile, [&] { return platform::File(path, platform::OpenMode::Create); })),
      cell_(header.frame.cell) {
    const platform::Bytes bytes = headerImage(header, coordSys);
    file_.write(bytes.data(), bytes.size());
}

void BandFileWriter::add(const TracedLevel& level) {
    platform::Bytes bytes;
    // A level without rings leaves no block, so the file can hold fewer blocks than the header's
    // level count.
    if (!level.lines.empty()) {
        append<float>(bytes, level.level.value);
        append<std::int32_t>(bytes, std::int32_t(level.lines.size()));
    }
    std::size_t points = 0;
    for (const Line& line : level.lines) {
        append<std::int32_t>(bytes, std::int32_t(line.size()));
        for (const geometry::Point2 point : line) {
            // Lines come in cells and are stored in the grid's units, still relative to the
            // frame's origin: 2.5 cells of 200 become 500.
            append<double>(bytes, point.x * cell_);
            append<double>(bytes, point.y * cell_);
        }
        points += line.size();
        longestRing_ = std::max(longestRing_, line.size());
    }
    file_.write(bytes.data(), bytes.size());

    // Raised to 1 before the subtraction, because an unsigned 0 - 1 would wrap to a huge number.
    // An empty level thus counts like one with a single ring or point.
    const std::size_t lastRing = std::max<std::size_t>(level.lines.size(), 1) - 1;
    const std::size_t lastPoint = std::max<std::size_t>(points, 1) - 1;
    // Keeps the largest sum for two successive calls, while the exchange stores this level's
    // number for the next call. Levels of 3, 5 and 4 rings give 2, 2 + 4 = 6 and 4 + 3 = 7;
    // finish() adds 2, which makes 9 = 5 + 4.
    ringBound_ = std::max(ringBound_, lastRing + std::exchange(lastRing_, lastRing));
    pointBound_ = std::max(pointBound_, lastPoint + std::exchange(lastPoint_, lastPoint));
}

void BandFileWriter::finish() {
    platform::Bytes bytes;
    append<std::uint32_t>(bytes, endMarker);
    file_.write(bytes.data(), bytes.size());

    bytes.clear();
    for (const std::size_t bound : {ringBound_ + 2, pointBound_ + 2, longestRing_})
        append<std::int32_t>(bytes, std::int32_t(std::min<std::size_t>(bound, INT32_MAX)));
    file_.writeAt(boundsOffset, bytes.data(), bytes.size());
    file_.close();
}

BandFileReader::BandFileReader(const std::string& path)
    : file_(failingAs(status::cannotOpenBandFile, [&] { return platform::File(path, platform::OpenMode::Read); })),
      size_(file_.size()) {
    std::uint8_t bytes[headerSize];
    file_.read(bytes, sizeof bytes);
    header_ = {.frame = {.origin = {platform::getF64(bytes + 12), platform::getF64(bytes + 20)},
                         .cell = platform::getF64(bytes + 4),
                         .columns = sideAt(bytes + 36),
                         .rows = sideAt(bytes + 38)},
               .zmin = platform::getF32(bytes + 28),
               .zmax = platform::getF32(bytes + 32),
               .levelCount = platform::get16(bytes + 40)};
    const WorkFrame& frame = header_.frame;
    // One sum tests all three numbers, as a NaN or an infinity in any of them makes it non-finite.
    // A NaN cell size also fails the comparison with 0.
    gridfile::require(frame.cell > 0 && std::isfinite(frame.cell + frame.origin.x + frame.origin.y), status::readFailed,
                      path);
}

std::optional<BandFileReader::LevelBlock> BandFileReader::readLevel() {
    std::uint8_t value[4];
    file_.read(value, sizeof value);
    // A real level may have the marker's value; only the marker has nothing behind it.
    if (platform::get32(value) == endMarker && file_.position() == size_) return std::nullopt;

    // Each ring takes at least the four bytes of its own point count, which limits how many there
    // can be.
    LevelBlock block{platform::getF32(value), std::vector<geometry::Ring>(readCount(sizeof(std::int32_t)))};
    platform::Bytes bytes;
    for (geometry::Ring& ring : block.rings) {
        ring.resize(readCount(pointSize));
        bytes.resize(ring.size() * pointSize);
        file_.read(bytes.data(), bytes.size());
        for (std::size_t i = 0; i < ring.size(); ++i) {
            ring[i] = {platform::getF64(&bytes[i * pointSize]),
                       platform::getF64(&bytes[i * pointSize + sizeof(double)])};
            // Building a band sorts points by their coordinates, and a NaN would break the
            // ordering that std::sort requires.
            gridfile::require(std::isfinite(ring[i].x) && std::isfinite(ring[i].y), status::readFailed, file_.path());
        }
    }
    return block;
}

std::size_t BandFileReader::readCount(std::size_t itemSize) {
    std::uint8_t bytes[4];
    file_.read(bytes, sizeof bytes);
    const std::size_t count = platform::get32(bytes);
    // Dividing what is left avoids a product that could overflow: with 1600 bytes left, at most
    // 100 points of 16 bytes pass. A negative count turns into a huge one here and is refused.
    gridfile::require(count <= (size_ - file_.position()) / itemSize, status::readFailed, file_.path());
    return count;
}

}  // namespace contour
