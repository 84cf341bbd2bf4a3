// The file of aggregated points: a header of 1024 bytes, 16 bytes for each place, then 4 for each value. The points are
// normalised and sorted by bucket, then by x and y. Dialogs, which don't link the engine, may use `readAggHeader`.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

#include "engines/geometry/box.h"
#include "engines/geometry/bulk_vector.h"
#include "gridfile/format/status.h"
#include "platform/door.h"
#include "platform/file.h"
#include "platform/header_fields.h"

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

/// Calls `field(offset, number)` for every field of a parameter block.
void forEachParameter(auto& block, auto field) {
    field(296, block.maxTriangleSide);
    field(304, block.hullMargin);
    field(312, block.cellSize);
    field(320, block.cornerIncrement);
    field(328, block.solutionMethod);
    field(330, block.hermitianSmoothing);
    field(332, block.skewness);
    field(340, block.slopeExponent);
    field(348, block.slopeWeight);
    field(356, block.restrictOvershoot);
    field(360, block.spare);
    field(372, block.writeHullTable);
    field(374, block.keepWorkFiles);
}

/// Calls `field(offset, number)` or `field(offset, size, text)` for every field of a header.
void forEachField(auto& header, auto field) {
    field(5, header.extent.low.x);
    field(13, header.extent.high.x);
    field(21, header.extent.low.y);
    field(29, header.extent.high.y);
    field(37, header.zmin);
    field(41, header.zmax);
    field(45, header.inputCount);
    field(49, header.technique);
    field(51, header.densityExponent);
    field(59, header.coincidentDistance);
    field(67, header.coincidentMethod);
    field(69, header.aggregationDistance);
    field(77, header.statistics);
    field(79, header.expectedExponent);
    field(87, header.writePointTable);
    field(89, header.extraTables);
    field(91, 32, header.description);
    field(123, 32, header.valueUnits);
    field(155, header.valueKind);
    field(156, 32, header.valueColumn);
    field(188, 32, header.distanceUnit);
    field(220, header.bucketBox.low.x);
    field(228, header.bucketBox.high.x);
    field(236, header.bucketBox.low.y);
    field(244, header.bucketBox.high.y);
    field(252, header.scale);
    field(260, header.bucketSize);
    field(268, header.pointCount);
    field(272, header.aggregated.members);
    field(276, header.coincident.members);
    field(280, header.aggregated.groups);
    field(284, header.coincident.groups);
    field(288, header.aggregated.largestGroup);
    field(292, header.coincident.largestGroup);
    forEachParameter(header.gridding, field);
    field(512, 256, header.coordSys);
    field(768, 255, header.sourceTable);
}

/// The header as it stands, checked for nothing but its size and magic. Throws FileError, or status::wrongFileKind.
inline AggPointFileHeader readHeader(const platform::File& file) {
    HeaderImage image;
    const bool isWhole = file.readSomeAt(0, image.data(), image.size()) == image.size();
    gridfile::require(isWhole && std::string_view(image.data(), image.size()).starts_with(magic),
                      gridfile::status::wrongFileKind, file.path());
    AggPointFileHeader header;
    forEachField(header, platform::readFields(image.data()));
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
