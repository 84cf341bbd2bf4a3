#include "engines/natneigh/bucket_grid.h"

#include "engines/natneigh/status.h"

namespace natneigh {
namespace {

constexpr double leastArea = 1e-18;
constexpr double leastSide = 1e-9;
constexpr double widening = 1e-6;
/// Far from the origin a widening must be this share of the coordinate, or rounding undoes it.
constexpr double leastRelativeWidening = 1e-13;
constexpr double greatestAspect = 100;
/// Keeps the outermost points off the borders of their buckets, as a share of the larger side.
constexpr double borderClearance = 1e-7;
/// In buckets: what rounding may have taken off a side.
constexpr double countSlack = 0.01;

void widenIfEmpty(double& low, double& high) {
    if (high - low >= leastSide) return;
    const double step = std::max(widening, leastRelativeWidening * std::abs(low));
    low -= step;
    high += step;
}

void widenTo(double side, double& low, double& high) {
    if (high - low >= side) return;
    const double centre = (low + high) / 2;
    low = centre - side / 2;
    high = centre + side / 2;
}

}  // namespace

BucketGrid BucketGrid::around(const Box& extent, double cellSize) {
    const Box reach = extent.grownBy(borderClearance * extent.largerSide());
    const auto below = [&](double value) { return std::floor(value / cellSize) * cellSize - cellSize; };
    const auto above = [&](double value) { return std::ceil(value / cellSize) * cellSize + cellSize; };
    return {{{below(reach.low.x), below(reach.low.y)}, {above(reach.high.x), above(reach.high.y)}}, cellSize};
}

double BucketGrid::bucketsAlong(double side) const {
    return std::max(std::trunc(side / cellSize + countSlack), 1.0);
}

BucketFinder::BucketFinder(const BucketGrid& grid)
    : corner_(grid.frame().normalised({grid.box.low.x, grid.box.high.y})),
      cellSize_(grid.cellSize / grid.frame().scale),
      columns_(grid.columns()),
      rows_(grid.rows()) {}

Box widenedExtent(Box extent) {
    gridfile::require(isWithinReach(extent.low) && isWithinReach(extent.high), status::outOfRange,
                      "the coordinates are too large");
    if (extent.width() * extent.height() < leastArea) {
        widenIfEmpty(extent.low.x, extent.high.x);
        widenIfEmpty(extent.low.y, extent.high.y);
    }
    const double narrowest = extent.largerSide() / greatestAspect;
    widenTo(narrowest, extent.low.x, extent.high.x);
    widenTo(narrowest, extent.low.y, extent.high.y);
    return extent;
}

}  // namespace natneigh
