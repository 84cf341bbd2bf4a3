#pragma once

#include <cstddef>
#include <functional>
#include <span>

#include "engines/geometry/search/point_index.h"
#include "platform/progress.h"

namespace kernel {

/// The nodes of a net, from its south-west corner.
struct NodeGrid {
    geometry::Point2 corner;
    double cellSize;
    int columns;
    int rows;

    geometry::Point2 placeOf(int row, int column) const {
        return {corner.x + column * cellSize, corner.y + row * cellSize};
    }
};

/// A kernel (1 - d²)^power, with d the share of the radius.
struct PolynomialKernel {
    int power;  ///< 0 to 3
    double radius;
};

/// Adds up the kernels of the points around each node in the plane, weighed by their values, and calls
/// `take(row, column, sum)` on all cores for the nodes with `least` points or more nearer than the radius. `least` is
/// above 0. False after a cancel.
///
/// Groups of points that lie wholly within the radius of a group of nodes count by their `PowerSums`, so the cost
/// hardly grows with the radius. The sums differ from those taken point by point by nothing but rounding. The points
/// must come in the order of `PointIndex::points`.
[[nodiscard]] bool sumWithinRadius(std::span<const geometry::IndexedPoint> points, const NodeGrid& nodes,
                                   PolynomialKernel kernel, std::size_t least, platform::Progress& progress,
                                   const std::function<void(int row, int column, double sum)>& take);

}  // namespace kernel
