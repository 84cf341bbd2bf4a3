#include "engines/tin/gridding/surface.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engines/geometry/clause_bounds.h"
#include "engines/tin/grid_box.h"
#include "engines/tin/status.h"

namespace tin {
namespace {

gridfile::Lattice latticeAround(const geometry::Box& extent, double cellSize) {
    const geometry::Box cells = gridBoxInCells(extent, cellSize);
    const bool fits = cells.width() < gridfile::maxNodesPerSide && cells.height() < gridfile::maxNodesPerSide;
    gridfile::require(fits, status::gridTooLarge);
    return {.xmin = cells.low.x * cellSize,
            .xmax = cells.high.x * cellSize,
            .ymin = cells.low.y * cellSize,
            .ymax = cells.high.y * cellSize,
            .ncols = static_cast<int>(cells.width()) + 1,
            .nrows = static_cast<int>(cells.height()) + 1};
}

}  // namespace

Surface::Surface(Tin network, double cellSize)
    : header(std::move(network.header)),
      cellSize(cellSize),
      lattice(latticeAround(header.extent, cellSize)),
      places(std::move(network.places)),
      values(std::move(network.values)),
      triangles(std::move(network.triangles)),
      circle(gridfile::circleOf(gridfile::GridUnitCode{header.valueKind}, header.realValue(0), header.realValue(1),
                                header.zRange)) {
    header.coordSys = withBoundsAround(header.coordSys, realBox());
    // Not by way of real coordinates, which far from the origin have fewer digits to spare.
    const geometry::Point2 centre = (1 / cellSize) * (header.centre - realBox().low);
    const double cellsPerUnit = header.scale / cellSize;
    for (geometry::Point2& place : places) place = centre + cellsPerUnit * place;
}

/// Three directions from all around are parted where the gap between them is widest.
std::array<double, 3> Surface::unrolled(std::array<double, 3> directions) const {
    auto& [a, b, c] = directions;
    b = circle->nearest(b, a);
    c = circle->nearest(c, a);
    const double widest = std::max(std::abs(b - a), std::abs(c - a));
    const double apart = std::abs(b - c);
    if (apart > circle->length / 2 && circle->length - apart < widest) {
        std::abs(b - a) < widest ? c = circle->nearest(c, b) : b = circle->nearest(b, c);
    }
    return directions;
}

}  // namespace tin
