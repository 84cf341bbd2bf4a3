/*
 * Moves aggregated points between memory and their file: the header, then all places, then all
 * values. Reading takes a header that was read before and checks it, then the file's size, then
 * the numbers themselves, so that no buffer is sized from an unchecked count. The settings of an
 * interpolation can later be written over their part of the header alone.
 */
#include "engines/natneigh/agg_point_file.h"

#include <algorithm>
#include <cmath>

#include "engines/natneigh/frame.h"

namespace natneigh {
namespace {

using AggPointFile::HeaderImage;
using AggPointFile::headerSize;

// Places and values are runs of plain numbers, which lie in the file as they do in memory.
constexpr std::size_t placeSize = 16;
constexpr std::size_t valueSize = 4;
// Any padding or another size would shift the values that follow the places, so such a build stops
// here.
static_assert(sizeof(Point2) == placeSize && sizeof(float) == valueSize);

bool isSound(const Box& box) {
    return isWithinReach(box.low) && isWithinReach(box.high) && box.width() >= 0 && box.height() >= 0;
}

bool isSound(const AggPointFileHeader& header) {
    // `isnormal` refuses zero, infinity and NaN as a scale; the sign is tested below.
    const bool hasFrame = isSound(header.extent) && isSound(header.bucketBox) && std::isnormal(header.scale);
    const bool hasRange = std::isfinite(header.zmin) && std::isfinite(header.zmax) && header.zmin <= header.zmax;
    return hasFrame && header.scale > 0 && hasRange && header.pointCount >= 0;
}

}  // namespace

AggPoints readAggPoints(const platform::File& file, const AggPointFileHeader& header) {
    const auto check = [&](bool holds) { gridfile::require(holds, gridfile::status::wrongFileKind, file.path()); };
    // This comes before the cast, which would turn a negative count into a huge size.
    check(isSound(header));
    const auto count = static_cast<std::size_t>(header.pointCount);
    // Three points need 1024 + 3 * 20 = 1084 bytes; a longer file is accepted.
    check(headerSize + count * (placeSize + valueSize) <= file.size());

    AggPoints points;
    points.places.resize(count);
    points.values.resize(count);
    file.readAt(headerSize, points.places.data(), count * placeSize);
    file.readAt(headerSize + count * placeSize, points.values.data(), count * valueSize);
    check(std::ranges::all_of(points.places, isWithinReach));
    check(std::ranges::all_of(points.values, [](float value) { return std::isfinite(value); }));
    return points;
}

void writeAggPointFile(platform::NewFile& file, const AggPointFileHeader& header, const AggPoints& points) {
    // Zeroed first, so that bytes between the fields are written as zeros.
    HeaderImage image{};
    AggPointFile::magic.copy(image.data(), AggPointFile::magic.size());
    AggPointFile::forEachField(header, platform::writeFields(image.data()));
    file.write(image.data(), image.size());
    file.write(points.places.data(), points.places.size() * placeSize);
    file.write(points.values.data(), points.values.size() * valueSize);
}

void writeParameterBlock(const platform::File& file, const NatNeighParameterBlock& block) {
    constexpr std::size_t offset = AggPointFile::parameterBlockOffset;
    // Fields are placed by their offset in the file, so the image is a whole header although only
    // bytes 296 to 377 of it are written.
    HeaderImage image{};
    AggPointFile::forEachParameter(block, platform::writeFields(image.data()));
    file.writeAt(offset, &image[offset], AggPointFile::parameterBlockSize);
}

}  // namespace natneigh
