// The natural-neighbour engine: close points of a point file are merged, and a grid is interpolated from the rest.
//
//     luComplexAggregationVarA({.pointFile = "wells.pnt", .outputName = "wells.BAG", .aggregationDistance = 5});
//     luNatNeigh({.projectFile = "wells.BAG", .gridFile = "depth.tab", .hullMargin = 100, .cellSize = 25});
//
// Every operation answers with a status and stores a failure as the thread's last error. One that fails or is
// cancelled leaves no output. Null paths, numbers that are not finite and an output that would replace the table from
// which the points come give status::outOfRange. Callbacks may be null and run on the caller's thread.
#pragma once

#include <cstdint>

#include "gridfile/format/status.h"
#include "platform/door.h"
#include "platform/progress.h"

namespace natneigh LU_DOOR {

using gridfile::LuErrorCode;
using platform::ProgressCallback;

struct Technique {
    enum : std::int16_t {
        ForwardStepping = 0,  ///< groups are formed around the points as they come, from the north-west
        ClusterDensity = 1,   ///< the densest group is formed first
        SquareCell = 2,       ///< a group is what lies in one square of the aggregation distance
    };
};

/// What is computed from the values of a group.
struct Statistic {
    enum : std::int16_t {
        None = -1,
        Minimum,
        Average,
        Maximum,
        Median,
        MidRange,
        Sum,
        Expected,  ///< a mean weighted by a power of the distance from the centroid
        Number,
        StandardDeviation,
        Variation,  ///< the deviation in percent of the mean's height above the smallest value of the file
        Count,
    };
};

/// The bit of `ComplexAggregationParams::statistics` that gives a statistic a column in the tables.
constexpr std::int16_t columnBit(int statistic) {
    return static_cast<std::int16_t>(1 << (statistic + 3));
}

/// The `statistics` that make one statistic, up to Number, the value of merged points and the only column.
constexpr std::int16_t statisticsWord(int statistic) {
    return static_cast<std::int16_t>(columnBit(statistic) | statistic);
}

/// The statistic that a `statistics` word makes the value of merged points.
constexpr int valueStatistic(std::int16_t statistics) {
    return statistics & 7;
}

/// Bits of `ComplexAggregationParams::extraTables`.
struct ExtraTable {
    enum : std::int16_t {
        Regions = 1,   ///< base name + "AggRegion.tab": the circle or square of each group
        Ellipses = 2,  ///< base name + "Ellipse.tab": the standard deviational ellipse of groups of four or more
    };
};

/// The settings of an aggregation. Distances are in the units of the points.
struct ComplexAggregationParams {
    const char* pointFile = nullptr;
    const char* outputName = nullptr;  ///< without its extension it is the base name of all outputs
    std::int16_t technique = Technique::ForwardStepping;
    double densityExponent = 0;  ///< a density grows with the member count to this power + 2; below 0 it is the count
    double coincidentDistance = 0;
    std::int16_t coincidentMethod = Statistic::None;  ///< up to Sum
    double aggregationDistance = 0;                   ///< a radius; the side of a square cell
    std::int16_t statistics = statisticsWord(Statistic::Average);
    double expectedExponent = 0;
    std::int16_t writePointTable = 0;  ///< 1: base name + ".tab" gets the points that are left
    std::int16_t extraTables = 0;
    const char* metadataSource = nullptr;  ///< a .tab file whose metadata the point table gets, or null
    ProgressCallback progress = nullptr;
};

/// Merges coincident points, then those within the aggregation distance, into base name + ".BAG" (agg_point_file.h).
LuErrorCode luComplexAggregationVarA(ComplexAggregationParams params);
LuErrorCode luComplexAggregation(const char* pointFile, const char* outputName, std::int32_t technique,
                                 double densityExponent, double coincidentDistance, std::int32_t coincidentMethod,
                                 double aggregationDistance, std::int32_t statistics, double expectedExponent,
                                 std::int32_t writePointTable, std::int32_t extraTables, ProgressCallback progress);

struct GroupAggregationParams {
    std::uint8_t groupMode = 0;  ///< 1: points of a key that follow each other within `mergeDistance` are merged first
    std::int16_t keyRank = 1;    ///< the point table gets each cell's key of this rank by mean value, largest first
    double mergeDistance = 0;
    double cellSize = 0;
    const char* pointFile = nullptr;  ///< an attribute point file, which also names the tables to make
    const char* spillFile = nullptr;  ///< receives the points, sorted by cell and key
};

/// Lays square cells over points that carry a key, and averages the points of each key in each cell.
LuErrorCode luGroupAggregation(const GroupAggregationParams* params);

struct BoundaryMode {
    enum : std::int16_t {
        Hull = 0,    ///< the outline of the points, widened by `hullMargin`
        Region = 1,  ///< row `boundaryRowId` of `boundaryTable`
    };
};

struct SolutionMethod {
    enum : std::int16_t {
        Constant = 0,  ///< the value of the nearest point
        Linear = 1,    ///< the natural neighbours' values, weighted by the areas that a node takes from their cells
        Slope = 2,     ///< the same with each value carried along its point's gradient
    };
};

struct NatNeighParams {
    const char* projectFile = nullptr;  ///< an aggregated point file
    const char* gridFile = nullptr;
    std::int16_t boundaryMode = BoundaryMode::Hull;
    double maxTriangleSide = 0;       ///< the longest side of the outline; 0 for the convex hull
    double hullMargin = 0;            ///< above 0, up to 20 diagonals of the points
    double cornerIncrement = 15;      ///< degrees between the points of a rounded corner, 1 to 30
    std::int16_t writeHullTable = 0;  ///< 1: the boundary is also written to the project's base name + "B.TAB"
    std::int16_t keepWorkFiles = 0;   ///< 1: the run ends once the boundary is known, without a grid
    const char* boundaryTable = "";
    std::int32_t boundaryRowId = 0;
    double cellSize = 0;  ///< up to the narrower side of the points' extent
    std::int16_t solutionMethod = SolutionMethod::Linear;
    double skewness = 1;  ///< 0.001 to 1000; above 1 the nearest point counts more, below 1 less
    std::int16_t hermitianSmoothing = 0;
    double slopeWeight = 2;    ///< 0 to below 10; the smaller, the less a point's far triangles count in its gradient
    double slopeExponent = 2;  ///< 0 to below 10; the larger, the less they count
    std::int16_t restrictOvershoot = 0;  ///< 1: slopes carry no node beyond the range of the values
    ProgressCallback progress = nullptr;
};

/// Interpolates a grid whose nodes lie on multiples of the cell size. The parameters are noted in the project file,
/// which is deleted after a success. luApi must be loaded in the process.
LuErrorCode luNatNeigh(NatNeighParams params);

}  // namespace natneigh
