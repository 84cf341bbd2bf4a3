#pragma once

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engines/geometry/box.h"
#include "engines/geometry/search/metric.h"
#include "gridfile/format/lattice.h"
#include "gridfile/format/status.h"
#include "spatial/point_file.h"

/// Where each estimator puts its nodes. All is inline, so that a dialog can show the size of the very grid that the
/// engine will make. Cell sizes are finite and above 0, radii finite and not negative.
namespace estimators {

inline geometry::Box extentOf(const spatial::PointFileHeader& header) {
    return {{header.xmin, header.ymin}, {header.xmax, header.ymax}};
}

/// Nodes from a south-west corner. The counts are whole, but may be more than a grid or an int can hold.
struct NodeLayout {
    double xmin;
    double ymin;
    double cellSize;
    double columns;
    double rows;

    bool fitsGrid() const { return columns <= gridfile::maxNodesPerSide && rows <= gridfile::maxNodesPerSide; }

    /// The same nodes as a grid's lattice. Throws status::gridTooLarge.
    gridfile::Lattice lattice() const {
        gridfile::require(fitsGrid(), gridfile::status::gridTooLarge);
        return gridfile::Lattice::fromCorner(xmin, ymin, cellSize, static_cast<int>(columns), static_cast<int>(rows));
    }
};

/// The whole cells in a length. One that only rounding cuts short, as with tenths of a degree, counts.
inline double wholeCells(double length, double cellSize) {
    return std::floor(length / cellSize + 1e-6);
}

/// Kernel smoothing and the custom estimator: as many nodes as the extent holds.
inline NodeLayout kernelLayout(const geometry::Box& points, double cellSize) {
    const auto nodes = [cellSize](double length) { return std::max(2.0, wholeCells(length, cellSize) + 1); };
    return {points.low.x, points.low.y, cellSize, nodes(points.width()), nodes(points.height())};
}

/// Kriging: one column and one row fewer.
inline NodeLayout krigingLayout(const geometry::Box& points, double cellSize) {
    const auto nodes = [cellSize](double length) { return std::max(2.0, wholeCells(length, cellSize)); };
    return {points.low.x, points.low.y, cellSize, nodes(points.width()), nodes(points.height())};
}

/// Rectangular interpolation: the extent widened to multiples of two cells. The cell size is doubled until no side has
/// more than 32767 nodes.
inline NodeLayout snappedLayout(const geometry::Box& area, double cellSize) {
    constexpr double mostNodes = 32767;
    for (;; cellSize *= 2) {
        const double pair = 2 * cellSize;
        const double west = std::floor(area.low.x / pair);
        const double south = std::floor(area.low.y / pair);
        const NodeLayout layout{west * pair, south * pair, cellSize, 2 * (std::ceil(area.high.x / pair) - west) + 1,
                                2 * (std::ceil(area.high.y / pair) - south) + 1};
        if ((layout.columns <= mostNodes && layout.rows <= mostNodes) || !std::isfinite(pair)) return layout;
    }
}

/// The other methods of luInterp in the plane: with room for the display radius and two cells on all sides.
inline NodeLayout paddedLayout(const geometry::Box& points, double cellSize, double displayRadius) {
    return snappedLayout(points.grownBy(2 * cellSize + displayRadius), cellSize);
}

/// The distance of the ellipsoid from its centre, in metres, at the middle latitude of an extent.
inline double earthRadiusAt(const geometry::Box& points) {
    constexpr double equatorial = 6378137;
    constexpr double polar = 6356752.3141;
    const double latitude = geometry::radiansOf(points.centre().y);
    return equatorial * polar / std::hypot(polar * std::cos(latitude), equatorial * std::sin(latitude));
}

/// `paddedLayout` in longitude and latitude: at most once round the earth, and no row beyond a pole.
inline NodeLayout paddedGeographicLayout(const geometry::Box& points, double cellDegrees, double displayMetres) {
    const double displayDegrees = displayMetres / earthRadiusAt(points) * 180 / std::numbers::pi;
    const double narrowing = std::cos(geometry::radiansOf(std::max(std::abs(points.low.y), std::abs(points.high.y))));
    const double yMargin = displayDegrees + 2 * cellDegrees;
    geometry::Box area{{points.centre().x - 180, std::max(points.low.y - yMargin, -90.0)},
                       {points.centre().x + 180, std::min(points.high.y + yMargin, 90.0)}};
    if (displayDegrees < narrowing * 180) {
        const double xMargin = displayDegrees / narrowing + 2 * cellDegrees;
        area.low.x = std::max(area.low.x, points.low.x - xMargin);
        area.high.x = std::min(area.high.x, points.high.x + xMargin);
    }

    NodeLayout layout = snappedLayout(area, cellDegrees);
    const double pole = std::floor(90 / layout.cellSize);
    const double south = std::round(layout.ymin / layout.cellSize);
    const double north = south + layout.rows - 1;
    layout.ymin = std::max(south, -pole) * layout.cellSize;
    layout.rows = std::min(north, pole) - std::max(south, -pole) + 1;
    return layout;
}

}  // namespace estimators
