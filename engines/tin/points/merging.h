#pragma once

#include <cstdint>
#include <optional>

#include "engines/tin/points/point_set.h"
#include "platform/progress.h"

namespace tin {

struct MergeSettings {
    double distance;
    std::uint32_t method;  ///< An AggregationMethod; any other number means the average.
    /// The window never shrinks below this share of the extent. Points that coincide by that measure alone while the
    /// distance is 0 are refused with status::coincidentPoint of the first among them.
    double leastShareOfExtent = 0;
};

/// Replaces each group of coincident points by one point; the points that stay keep their order.
///
/// Points are visited from west to east in strips, within a strip from south to north. Each takes the points not yet
/// taken that lie less than the distance away in x and in y. Returns the distance that was used, or nothing after a
/// cancel.
std::optional<double> mergeCoincidentPoints(PointSet& points, const MergeSettings& settings,
                                            platform::Progress& progress);

/// A method's name in the metadata of tables and of grids.
struct MethodNames {
    const char* inTables;
    const char* inGrids;
};

MethodNames namesOfMethod(std::uint32_t method);

}  // namespace tin
