// The file of a triangulated irregular network: a header of 1024 bytes, 20 bytes a vertex, the number of triangles and
// 12 bytes a triangle. Dialogs, which don't link the engine, may use `readTinHeader`.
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

namespace tin LU_DOOR {

/// The file's header. Vertices are stored normalised: the larger side of `box` spans -1 to 1, and the values 0 to 1.
struct TinFileHeader {
    geometry::Box extent;  ///< of the points, in real coordinates
    float zmin = 0;
    float zmax = 0;
    double scale = 1;
    float zRange = 1;
    geometry::Box box{{-1, -1}, {1, 1}};  ///< the extent with a margin, normalised
    geometry::Point2 centre{0, 0};
    double maxSide = 0;
    double coincidentDistance = 0;
    std::uint16_t method = 0;  ///< an AggregationMethod
    std::int32_t vertexCount = 0;
    std::string sourceTable;
    std::string valueColumn;
    std::string description;
    std::string valueUnits;
    std::uint8_t valueKind = 0;  ///< a GridUnitCode
    std::string coordSys;

    geometry::Point2 realPlace(geometry::Point2 place) const { return centre + scale * place; }
    geometry::Box realBox(const geometry::Box& part) const { return {realPlace(part.low), realPlace(part.high)}; }
    double realValue(double value) const { return zmin + zRange * value; }
    geometry::Point2 normalised(geometry::Point2 real) const {
        return {(real.x - centre.x) / scale, (real.y - centre.y) / scale};
    }
};

/// Three vertex numbers, clockwise.
using Corners = std::array<std::int32_t, 3>;

struct Tin {
    TinFileHeader header;
    geometry::BulkVector<geometry::Point2> places;
    geometry::BulkVector<float> values;
    geometry::BulkVector<Corners> triangles;
};

/// The bytes of the header.
namespace TinFile {

inline constexpr std::size_t headerSize = 1024;
inline constexpr std::string_view magic = "VIZO2";
inline constexpr std::size_t versionOffset = 5;
inline constexpr float version = 2.0F;

using HeaderImage = std::array<char, headerSize>;

/// Calls `field(offset, number)` or `field(offset, size, text)` for every field of a header.
void forEachField(auto& header, auto field) {
    field(9, header.extent.low.x);
    field(17, header.extent.high.x);
    field(25, header.extent.low.y);
    field(33, header.extent.high.y);
    field(41, header.zmin);
    field(45, header.zmax);
    field(49, header.scale);
    field(57, header.zRange);
    field(61, header.box.low.x);
    field(69, header.box.high.x);
    field(77, header.box.low.y);
    field(85, header.box.high.y);
    field(93, header.centre.x);
    field(101, header.centre.y);
    field(109, header.maxSide);
    field(117, header.coincidentDistance);
    field(125, header.method);
    field(127, header.vertexCount);
    field(131, 260, header.sourceTable);
    field(391, 32, header.valueColumn);
    field(423, 32, header.description);
    field(455, 32, header.valueUnits);
    field(487, header.valueKind);
    field(512, 512, header.coordSys);
}

inline TinFileHeader decode(const HeaderImage& image) {
    TinFileHeader header;
    forEachField(header, platform::readFields(image.data()));
    return header;
}

}  // namespace TinFile

/// The header as it stands, checked for nothing but its magic. Throws FileError, or status::wrongFileKind.
inline TinFileHeader readTinHeader(const std::string& path) {
    TinFile::HeaderImage image;
    platform::File(path, platform::OpenMode::Read).readAt(0, image.data(), image.size());
    const bool isTin = std::string_view(image.data(), image.size()).starts_with(TinFile::magic);
    gridfile::require(isTin, gridfile::status::wrongFileKind, path);
    return TinFile::decode(image);
}

/// The status codes that reading a network fails with; each tool has its own.
struct TinReader {
    gridfile::LuErrorCode cannotOpen = gridfile::status::cannotOpen;
    gridfile::LuErrorCode damaged = gridfile::status::wrongFileKind;
    gridfile::LuErrorCode noMemoryForVertices = gridfile::status::outOfMemory;
    gridfile::LuErrorCode noMemoryForTriangles = gridfile::status::outOfMemory;
    bool checksByteAfterMagic = true;
};

/// Reads a network, checking every count, number and vertex number. Without a clause it is in longitude and latitude.
/// Throws StatusError.
Tin readTin(const std::string& path, const TinReader& reader = {});

/// Writes a network; the file takes its place only when it is complete. Throws StatusError or FileError.
void writeTin(const std::string& path, const Tin& tin);

}  // namespace tin
