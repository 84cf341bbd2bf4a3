// The file of aggregated points: a header of 1024 bytes, 16 bytes for each place, then 4 for each value. The points are
// normalised and sorted by bucket, then by x and y. Dialogs, which don't link the engine, may use `readAggHeader`.
#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <string>
#include <string_view>

#include "engines/geometry/box.h"
#include "engines/geometry/bulk_vector.h"
#include "gridfile/format/status.h"
#include "platform/bytes.h"
#include "platform/door.h"
#include "platform/file.h"

namespace natneigh LU_DOOR {

/// The settings of the last interpolation, as NatNeighParams names them; all zero before the first.
struct NatNeighParameterBlock {
    double maxTriangleSide = 0;
    double hullMargin = 0;
    double cellSize = 0;
    double cornerIncrement = 0;
    std::int16_t solutionMethod = 0;
    std::int16_t hermitianSmoothing = 0;
    double skewness = 0;
    double slopeExponent = 0;
    double slopeWeight = 0;
    std::int16_t restrictOvershoot = 0;
    double spare = 0;  ///< an interpolation writes -1
    std::int16_t writeHullTable = 0;
    std::int16_t keepWorkFiles = 0;

    friend bool operator==(const NatNeighParameterBlock&, const NatNeighParameterBlock&) = default;
};

/// What one kind of merging did.
struct MergeCounts {
    std::int32_t members = 0;
    std::int32_t groups = 0;
    std::int32_t largestGroup = 0;

    friend bool operator==(const MergeCounts&, const MergeCounts&) = default;
};

/// The file's header. Points are stored normalised: the larger side of `bucketBox` spans -1 to 1, values 0 to 1.
struct AggPointFileHeader {
    geometry::Box extent;  ///< of the input points, in real coordinates
    float zmin = 0;
    float zmax = 0;
    std::int32_t inputCount = 0;

    // As ComplexAggregationParams names them.
    std::int16_t technique = 0;
    double densityExponent = 0;
    double coincidentDistance = 0;
    std::int16_t coincidentMethod = 0;
    double aggregationDistance = 0;
    std::int16_t statistics = 0;
    double expectedExponent = 0;
    std::int16_t writePointTable = 0;
    std::int16_t extraTables = 0;

    std::string description;
    std::string valueUnits;
    std::uint8_t valueKind = 0;  ///< a GridUnitCode
    std::string valueColumn;
    std::string distanceUnit;

    geometry::Box bucketBox;  ///< in real coordinates
    double scale = 1;
    double bucketSize = 0;
    std::int32_t pointCount = 0;
    MergeCounts aggregated;
    MergeCounts coincident;
    NatNeighParameterBlock gridding;
    std::string coordSys;
    std::string sourceTable;
};

/// The bytes of the header.
namespace AggPointFile {

inline constexpr std::string_view extension = ".BAG";
inline constexpr std::string_view magic = "VIZO7";
inline constexpr std::size_t headerSize = 1024;
inline constexpr std::size_t parameterBlockOffset = 296;
inline constexpr std::size_t parameterBlockSize = 82;

using HeaderImage = std::array<char, headerSize>;

/// Calls `number(offset, field)` for every field of a parameter block.
void forEachParameter(auto& block, auto number) {
    number(296, block.maxTriangleSide);
    number(304, block.hullMargin);
    number(312, block.cellSize);
    number(320, block.cornerIncrement);
    number(328, block.solutionMethod);
    number(330, block.hermitianSmoothing);
    number(332, block.skewness);
    number(340, block.slopeExponent);
    number(348, block.slopeWeight);
    number(356, block.restrictOvershoot);
    number(360, block.spare);
    number(372, block.writeHullTable);
    number(374, block.keepWorkFiles);
}

/// Calls `number(offset, field)` or `text(offset, size, field)` for every field of a header.
void forEachField(auto& header, auto number, auto text) {
    number(5, header.extent.low.x);
    number(13, header.extent.high.x);
    number(21, header.extent.low.y);
    number(29, header.extent.high.y);
    number(37, header.zmin);
    number(41, header.zmax);
    number(45, header.inputCount);
    number(49, header.technique);
    number(51, header.densityExponent);
    number(59, header.coincidentDistance);
    number(67, header.coincidentMethod);
    number(69, header.aggregationDistance);
    number(77, header.statistics);
    number(79, header.expectedExponent);
    number(87, header.writePointTable);
    number(89, header.extraTables);
    text(91, 32, header.description);
    text(123, 32, header.valueUnits);
    number(155, header.valueKind);
    text(156, 32, header.valueColumn);
    text(188, 32, header.distanceUnit);
    number(220, header.bucketBox.low.x);
    number(228, header.bucketBox.high.x);
    number(236, header.bucketBox.low.y);
    number(244, header.bucketBox.high.y);
    number(252, header.scale);
    number(260, header.bucketSize);
    number(268, header.pointCount);
    number(272, header.aggregated.members);
    number(276, header.coincident.members);
    number(280, header.aggregated.groups);
    number(284, header.coincident.groups);
    number(288, header.aggregated.largestGroup);
    number(292, header.coincident.largestGroup);
    forEachParameter(header.gridding, number);
    text(512, 256, header.coordSys);
    text(768, 255, header.sourceTable);
}

/// The header as it stands, checked for nothing but its size and magic. Throws FileError, or status::wrongFileKind.
inline AggPointFileHeader readHeader(const platform::File& file) {
    HeaderImage image;
    const bool isWhole = file.readSomeAt(0, image.data(), image.size()) == image.size();
    gridfile::require(isWhole && std::string_view(image.data(), image.size()).starts_with(magic),
                      gridfile::status::wrongFileKind, file.path());
    AggPointFileHeader header;
    forEachField(
        header, [&]<class Number>(std::size_t offset, Number& field) { field = platform::get<Number>(&image[offset]); },
        [&](std::size_t offset, std::size_t size, std::string& field) {
            field.assign(&image[offset], std::find(&image[offset], &image[offset] + size, '\0'));
        });
    return header;
}

}  // namespace AggPointFile

inline AggPointFileHeader readAggHeader(const std::string& path) {
    return AggPointFile::readHeader(platform::File(path, platform::OpenMode::Read));
}

/// Normalised points, their places and values side by side.
struct AggPoints {
    geometry::BulkVector<geometry::Point2> places;
    geometry::BulkVector<float> values;
};

/// The points that follow a header. Refuses a file with too few bytes for its count, or with numbers that no
/// aggregation writes, as status::wrongFileKind.
AggPoints readAggPoints(const platform::File& file, const AggPointFileHeader& header);

void writeAggPointFile(platform::NewFile& file, const AggPointFileHeader& header, const AggPoints& points);

/// Writes the settings of an interpolation into the header, and changes nothing else of the file.
void writeParameterBlock(const platform::File& file, const NatNeighParameterBlock& block);

}  // namespace natneigh
