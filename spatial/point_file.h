// The file in which points travel from a table to an engine: a header of 698 bytes, 20 bytes a point, and the mean of
// the values. Header only, so that dialogs need not link the library. Failures are thrown as StatusError or
// FileError; the codes named here are what gridfile::guarded makes of them.
#pragma once

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "gridfile/format/status.h"
#include "platform/bytes.h"
#include "platform/file.h"
#include "platform/header_fields.h"

namespace spatial {

struct PointRecord {
    double x = 0;
    double y = 0;
    float value = 0;

    friend bool operator==(const PointRecord&, const PointRecord&) = default;
};

/// What a point file says of its points. Texts are cut: to 255 bytes for the path and the clause, 31 for the others.
struct PointFileHeader {
    double xmin = 0;
    double xmax = 0;
    double ymin = 0;
    double ymax = 0;
    float zmin = 0;
    float zmax = 0;
    std::int32_t pointCount = 0;
    std::string sourceTable{};
    std::string valueColumn{};
    std::string coordSys{};
    std::string distanceUnit{};  ///< the name of the clause's unit
    std::string description{};
    std::string valueUnits{};
    std::uint8_t valueKind = 0;  ///< a GridUnitCode, so that 0 means miles
};

/// The bytes of the file.
namespace PointFile3D {

inline constexpr std::size_t headerSize = 698;
inline constexpr std::size_t recordSize = 20;
inline constexpr std::size_t trailerSize = 8;
inline constexpr std::size_t recordsPerChunk = 8192;
inline constexpr std::string_view magic = "VIZO.";
inline constexpr float version = 1.0F;
inline constexpr std::size_t versionOffset = 5;

using HeaderImage = std::array<char, headerSize>;

constexpr std::uint64_t recordOffset(std::uint64_t index) {
    return headerSize + index * recordSize;
}

/// Calls `field(offset, number)` or `field(offset, size, text)` for every field of a header.
void forEachField(auto& header, auto field) {
    field(9, header.xmin);
    field(17, header.xmax);
    field(25, header.ymin);
    field(33, header.ymax);
    field(41, header.zmin);
    field(45, header.zmax);
    field(49, header.pointCount);
    field(53, 256, header.sourceTable);
    field(313, 32, header.valueColumn);
    field(345, 256, header.coordSys);
    field(601, 32, header.distanceUnit);
    field(633, 32, header.description);
    field(665, 32, header.valueUnits);
    field(697, header.valueKind);
}

inline HeaderImage encode(const PointFileHeader& header) {
    HeaderImage image{};
    magic.copy(image.data(), magic.size());
    platform::putF32(&image[versionOffset], version);
    forEachField(header, platform::writeFields(image.data(), 1));
    return image;
}

inline PointFileHeader decode(const HeaderImage& image) {
    PointFileHeader header;
    forEachField(header, platform::readFields(image.data()));
    return header;
}

}  // namespace PointFile3D

/// Reads a point file. Refuses one that won't open (0x20000102), is none (0x20000104), is shorter than its count of
/// points or holds a number that is not finite (0x20000103).
class PointFileReader {
public:
    explicit PointFileReader(const std::string& path) : file_(path, platform::OpenMode::Read) {
        PointFile3D::HeaderImage image;
        file_.readAt(0, image.data(), image.size());
        if (!std::string_view(image.data(), image.size()).starts_with(PointFile3D::magic)) {
            throw gridfile::StatusError(gridfile::status::wrongFileKind, path + " is no point file");
        }
        header_ = PointFile3D::decode(image);
        require(header_.pointCount >= 0 && file_.size() >= PointFile3D::recordOffset(size()));
        require(isFinite({header_.xmin, header_.ymin, header_.zmin}));
        require(isFinite({header_.xmax, header_.ymax, header_.zmax}));
    }

    const PointFileHeader& header() const { return header_; }
    std::size_t size() const { return static_cast<std::size_t>(header_.pointCount); }

    /// The mean of the values, as the file's end tells it.
    double mean() const {
        std::array<char, PointFile3D::trailerSize> bytes;
        file_.readAt(PointFile3D::recordOffset(size()), bytes.data(), bytes.size());
        const double mean = platform::getF64(bytes.data());
        require(std::isfinite(mean));
        return mean;
    }

    /// Calls `visit(const PointRecord&)` for every point, in the order of the file.
    void forEach(auto&& visit) const {
        std::vector<char> chunk;
        for (std::size_t first = 0; first < size(); first += PointFile3D::recordsPerChunk) {
            chunk.resize(std::min(PointFile3D::recordsPerChunk, size() - first) * PointFile3D::recordSize);
            file_.readAt(PointFile3D::recordOffset(first), chunk.data(), chunk.size());
            for (std::size_t offset = 0; offset < chunk.size(); offset += PointFile3D::recordSize) {
                const char* at = &chunk[offset];
                const PointRecord point{platform::getF64(at), platform::getF64(at + 8), platform::getF32(at + 16)};
                require(isFinite(point));
                visit(point);
            }
        }
    }

    std::vector<PointRecord> readAll() const {
        std::vector<PointRecord> points;
        points.reserve(size());
        forEach([&](const PointRecord& point) { points.push_back(point); });
        return points;
    }

private:
    static bool isFinite(const PointRecord& point) {
        return std::isfinite(point.x) && std::isfinite(point.y) && std::isfinite(point.value);
    }

    void require(bool isSound) const {
        if (!isSound) throw gridfile::StatusError(gridfile::status::readFailed, file_.path() + " is damaged");
    }

    platform::File file_;
    PointFileHeader header_;
};

/// Writes a point file beside its place, which stays as it was until `finish`. Failing to make it gives 0x20000102,
/// a failed write 0x20000106.
class PointFileWriter {
public:
    /// Extent, z range and count of `header` don't matter: they follow from the points.
    PointFileWriter(const std::string& path, PointFileHeader header) : file_(path), header_(std::move(header)) {
        header_.pointCount = 0;
        write(PointFile3D::HeaderImage{});
    }

    /// The header, whose texts may be changed until `finish`.
    PointFileHeader& header() { return header_; }

    void add(const PointRecord& point) {
        const bool isFirst = header_.pointCount++ == 0;
        widen(header_.xmin, header_.xmax, point.x, isFirst);
        widen(header_.ymin, header_.ymax, point.y, isFirst);
        widen(header_.zmin, header_.zmax, point.value, isFirst);
        sum_ += point.value;
        std::array<char, PointFile3D::recordSize> record;
        platform::putF64(&record[0], point.x);
        platform::putF64(&record[8], point.y);
        platform::putF32(&record[16], point.value);
        write(record);
    }

    void finish() {
        std::array<char, PointFile3D::trailerSize> trailer;
        platform::putF64(trailer.data(), header_.pointCount > 0 ? sum_ / header_.pointCount : 0);
        write(trailer);
        const PointFile3D::HeaderImage image = PointFile3D::encode(header_);
        file_.file().writeAt(0, image.data(), image.size());
        file_.commit();
    }

private:
    template <class Number>
    static void widen(Number& least, Number& most, Number value, bool isFirst) {
        if (isFirst || value < least) least = value;
        if (isFirst || value > most) most = value;
    }

    template <std::size_t Size>
    void write(const std::array<char, Size>& bytes) {
        file_.write(bytes.data(), Size);
    }

    platform::NewFile file_;
    PointFileHeader header_;
    double sum_ = 0;
};

}  // namespace spatial
