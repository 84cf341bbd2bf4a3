// The triangulation engine: from a point file to a network of triangles, and from that to grids and Voronoi regions.
//
//     luGetTriangles("wells.pnt", "wells.tri", diagonal, 0.5, AggregationMethod::Average, progress);
//     luCellTriLinearRun("wells.tri", "depth.tab", 25, 0, "", progress);
//
// Every operation answers with a status and stores a failure as the thread's last error. One that fails or is
// cancelled leaves no output and no changed input. Null paths and numbers that are not finite give status::outOfRange.
// Callbacks may be null and run on the caller's thread.
#pragma once

#include <cstdint>

#include "gridfile/format/status.h"
#include "platform/door.h"
#include "platform/progress.h"

namespace tin LU_DOOR {

using gridfile::LuErrorCode;
using platform::ProgressCallback;

/// What becomes of points that lie within the coincident distance of each other.
struct AggregationMethod {
    enum : std::uint32_t {
        Minimum = 0,  ///< the member with the smallest value stays
        Average = 1,  ///< mean place and mean value
        Maximum = 2,
        Median = 3,
        MidRange = 4,  ///< halfway between the members with the smallest and the largest value
        Sum = 5,       ///< mean place, sum of the values
    };
};

/// What the `width` of `luVoronoi` measures.
struct WidthMode {
    enum : std::int32_t {
        Distance = 0,
        MeanSpacings = 1,
        EdgeLengths = 2,  ///< of each edge of the hull, but no more than the network's maximum side
    };
};

/// How regions are drawn. All zero stands for a thin black line without fill.
struct RegionStyle {
    std::int32_t penWidth;
    std::int32_t penPattern;
    std::int32_t penColour;
    std::int32_t brushPattern;
    std::int32_t brushForeground;
    std::int32_t brushBackground;  ///< -1 for none

    friend bool operator==(const RegionStyle&, const RegionStyle&) = default;
};

/// Merges coincident points, triangulates the rest and writes a TIN file (tin_file.h) of the triangles without a side
/// longer than `maxSide`. Both lengths may reach the diagonal of the points' extent. With a distance of 0 coincident
/// points are refused, and the status carries the number of the first.
LuErrorCode luGetTriangles(const char* pointPath, const char* tinPath, double maxSide, double coincidentDistance,
                           std::uint32_t method, ProgressCallback progress);

/// Makes a grid of the planes through the triangles, with a margin of two cells. When `interchangeFlag` is 1 the
/// triangles are also written as an interchange file of that name, with a ".kvd" file beside it.
LuErrorCode luCellTriLinearRun(const char* tinPath, const char* gridPath, double cellSize, std::int32_t interchangeFlag,
                               const char* interchangePath, ProgressCallback progress);

/// The same with a smooth surface of fifth-order patches. The slope at a point is a mean over its triangles, in which
/// the far ones count less the smaller the factor (between 1 and 100) and the larger the exponent (between 0 and 20).
LuErrorCode luCellTriAkimaRun(const char* tinPath, const char* gridPath, double cellSize, double weightFactor,
                              double weightExponent, std::int32_t interchangeFlag, const char* interchangePath,
                              ProgressCallback progress);

/// Merges coincident points into a new point file or, when `toPointFile` is 0, a table. An empty `outputPath` (260
/// bytes) receives a temporary name. A table also gets the metadata of `metadataSource`, a .tab file or null.
LuErrorCode luSimpleAggregationVarA(const char* pointPath, char* outputPath, double coincidentDistance,
                                    std::int32_t method, std::int32_t toPointFile, const char* metadataSource,
                                    ProgressCallback progress);
LuErrorCode luSimpleAggregation(const char* pointPath, char* outputPath, double coincidentDistance, std::int32_t method,
                                std::int32_t toPointFile, ProgressCallback progress);

/// Makes a table with the Voronoi region of every vertex of a TIN, whose value is its row in the point table. The
/// regions carry those rows, or only their numbers when `pointTablePath` is empty. With `areaMode` 1 no table is made:
/// the areas go into a column of the point table, all of them or none. `regionTablePath` is then that column's name;
/// for a path or nothing it is the last one.
///
/// Regions end `width` outside the hull, whose corners are rounded in steps of `smoothness` degrees (2, 8 or 15); or,
/// when a boundary table and a row above 0 are given, at that row's region. They come by ascending value, and with
/// `groupEqualValues` 1 those of one value from neighbour to neighbour.
LuErrorCode luVoronoi(const char* tinPath, const char* regionTablePath, const char* pointTablePath,
                      std::int32_t widthMode, double width, std::int32_t areaMode, std::int32_t groupEqualValues,
                      double smoothness, const RegionStyle* style, const char* boundaryTablePath,
                      std::int32_t boundaryRow, ProgressCallback progress);

}  // namespace tin
