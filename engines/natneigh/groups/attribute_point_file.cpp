/*
 * Decodes the fixed header by byte offset, then reads the records in chunks and checks each one
 * before keeping it. Key texts are swapped for numbers as the records pass; after the last record
 * these become positions in a sorted list of keys. Comparing two key numbers afterwards therefore
 * orders points by the bytes of their keys. The `cell` of each point stays 0 for the caller to
 * fill.
 */
#include "engines/natneigh/groups/attribute_point_file.h"

#include <algorithm>
#include <array>
#include <map>

#include "engines/natneigh/status.h"
#include "spatial/point_file.h"

namespace natneigh {
namespace {

using gridfile::require;

constexpr std::size_t headerSize = 1294;
constexpr std::size_t countOffset = 49;
constexpr std::size_t keyTableFlagOffset = 763;
constexpr std::size_t shortestKeyForTable = 2;
constexpr std::size_t keyOffsetInRecord = 20;
constexpr std::size_t bytesPerChunk = 1 << 18;

using HeaderImage = std::array<char, headerSize>;

// Ends at the first zero byte or at the full width, so a text that fills its field needs no
// terminator. The view points into the buffer and must be used before that is refilled.
std::string_view textIn(const char* field, std::size_t size) {
    return {field, std::find(field, field + size, '\0')};
}

AttributeHeader decode(const HeaderImage& image) {
    const auto text = [&](std::size_t offset, std::size_t size) { return std::string(textIn(&image[offset], size)); };
    return {.valueColumn = text(313, 32),
            .keyColumn = text(345, 32),
            .extraColumn = text(377, 32),
            .coordSys = text(409, 353),
            .hasExtras = image[762] == 1,
            .wantsKeyTable = image[keyTableFlagOffset] == 1,
            .keyLength = platform::get16(&image[764]),
            .nullValue = platform::getF64(&image[766]),
            .pointTablePath = text(774, 260),
            .keyTablePath = text(1034, 260)};
}

/// Numbers keys as they come, and in the end by their order.
class KeyNumbers {
public:
    std::int32_t numberOf(std::string_view key) {
        const auto found = numbers_.find(key);
        if (found != numbers_.end()) return found->second;
        return numbers_.emplace(key, static_cast<std::int32_t>(numbers_.size())).first->second;
    }

    // The map is walked in ascending key order. If "B" came first and "A" second, they had the
    // numbers 0 and 1, and `positions` becomes {1, 0}. This has to wait for the last record, since
    // a later key can shift the others.
    void renumber(AttributePoints& content) const {
        std::vector<std::int32_t> positions(numbers_.size());
        for (const auto& [key, number] : numbers_) {
            positions[number] = static_cast<std::int32_t>(content.keys.size());
            content.keys.push_back(key);
        }
        for (KeyedPoint& point : content.points) point.key = positions[point.key];
    }

private:
    std::map<std::string, std::int32_t, std::less<>> numbers_;
};

void readRecords(platform::File& file, std::size_t count, AttributePoints& content) {
    const AttributeHeader& header = content.header;
    const std::size_t extraOffset = keyOffsetInRecord + header.keyLength;
    const std::size_t recordSize = extraOffset + (header.hasExtras ? sizeof(float) : 0);
    // Tested before memory is reserved, so a count larger than the file can hold fails here. Bytes
    // after the last record are tolerated.
    require(headerSize + count * recordSize <= file.size(), status::readFailed, file.path());

    KeyNumbers keys;
    std::vector<char> chunk;
    content.points.reserve(count);
    while (content.points.size() < count) {
        // Whole records only: those of 34 bytes come 7710 at a time, and the last chunk holds what
        // is left. The longest possible key, 65535 bytes, makes a record of at most 65559, so at
        // least 3 fit and the loop advances.
        chunk.resize(std::min(bytesPerChunk / recordSize, count - content.points.size()) * recordSize);
        file.read(chunk.data(), chunk.size());
        for (const char* at = chunk.data(); at < chunk.data() + chunk.size(); at += recordSize) {
            const KeyedPoint point{.place = {platform::getF64(at), platform::getF64(at + 8)},
                                   .value = platform::getF32(at + 16),
                                   .extra = header.hasExtras ? platform::getF32(at + extraOffset) : 0,
                                   .key = keys.numberOf(textIn(at + keyOffsetInRecord, header.keyLength)),
                                   .cell = 0};
            const bool isSound = isWithinReach(point.place) && std::isfinite(point.value) && std::isfinite(point.extra);
            require(isSound, status::readFailed, file.path());
            content.points.push_back(point);
        }
    }
    keys.renumber(content);
}

}  // namespace

AttributePoints readAttributePoints(const std::string& path) {
    platform::File file(path, platform::OpenMode::Read);
    HeaderImage image;
    file.read(image.data(), image.size());
    AttributePoints content{decode(image), {}, {}};
    require(image[keyTableFlagOffset] == 0 || content.header.keyLength >= shortestKeyForTable, status::outOfRange,
            path);
    require(textIn(image.data(), image.size()).starts_with(spatial::PointFile3D::magic), status::wrongFileKind, path);
    const auto count = platform::get<std::int32_t>(&image[countOffset]);
    // A negative count would turn into a huge unsigned one in `readRecords`.
    require(count >= 0 && std::isfinite(content.header.nullValue), status::readFailed, path);
    readRecords(file, count, content);
    return content;
}

}  // namespace natneigh
