// The file in which the rings of all levels pass from the tracing to the building of regions. Little-endian:
//
//        0  f32  1.0
//        4  f64  cell size, then x and y of the frame's origin
//       28  f32  z minimum, then z maximum
//       36  u16  columns and rows, frame included, then levels
//       42  i32  bounds on the rings of two levels, on their points, and on the points of one ring
//      256       coordinate system, no terminator
//     1024       for each level that has rings: f32 level, i32 rings, and for each ring i32 points, f64 x y
//      end  f32  9.999e-28
//
// Points are offsets from the origin, and a ring repeats its first. Columns or rows below 4 stand for 65536 more.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engines/contour/contour_tracer.h"
#include "engines/contour/work_frame.h"
#include "engines/geometry/ring.h"
#include "platform/file.h"

namespace contour LU_DOOR {

struct BandFileHeader {
    WorkFrame frame;
    float zmin;
    float zmax;
    std::uint16_t levelCount;
};

/// Writes such a file level by level. Throws StatusError and FileError.
class BandFileWriter {
public:
    BandFileWriter(const std::string& path, const BandFileHeader& header, std::string_view coordSys);

    void add(const TracedLevel& level);
    /// Completes the file.
    void finish();

private:
    platform::File file_;
    double cell_;
    std::size_t ringBound_ = 0;
    std::size_t pointBound_ = 0;
    std::size_t longestRing_ = 0;
    std::size_t lastRing_ = 0;  ///< of the level before, from 0
    std::size_t lastPoint_ = 0;
};

/// Reads such a file level by level. Throws StatusError, or FileError for one that ends too early.
class BandFileReader {
public:
    struct LevelBlock {
        float value;
        std::vector<geometry::Ring> rings;
    };

    explicit BandFileReader(const std::string& path);

    const BandFileHeader& header() const { return header_; }

    /// The next level's rings; none at the end marker, which is not to be read past.
    std::optional<LevelBlock> readLevel();

private:
    /// A count of items that take at least `itemSize` bytes each of what is left of the file.
    std::size_t readCount(std::size_t itemSize);

    platform::File file_;
    std::uint64_t size_;
    BandFileHeader header_;
};

}  // namespace contour
