#pragma once

#include <array>
#include <optional>

#include "engines/tin/tin_file.h"
#include "gridfile/format/circle.h"
#include "gridfile/format/lattice.h"

namespace tin {

/// A network laid over the grid that is to show it. The grid reaches two cells beyond the points, and its nodes lie on
/// multiples of the cell size.
struct Surface {
    /// Lays the grid's nodes over the network. Throws status::gridTooLarge.
    Surface(Tin network, double cellSize);

    std::array<geometry::Point2, 3> placesOf(const Corners& triangle) const {
        return {places[triangle[0]], places[triangle[1]], places[triangle[2]]};
    }
    /// The values of a triangle's corners; directions are moved to within half a circle of each other.
    std::array<double, 3> valuesOf(const Corners& triangle) const {
        const std::array<double, 3> plain{values[triangle[0]], values[triangle[1]], values[triangle[2]]};
        return circle ? unrolled(plain) : plain;
    }
    /// The value of a vertex; a direction is moved to within half a circle of another.
    double valueNear(std::int32_t vertex, double other) const {
        return circle ? circle->nearest(values[vertex], other) : values[vertex];
    }
    geometry::Box realBox() const { return {{lattice.xmin, lattice.ymin}, {lattice.xmax, lattice.ymax}}; }
    geometry::Point2 realPlace(geometry::Point2 place) const { return realBox().low + cellSize * place; }

    /// Half the larger side of the grid, in cells: the unit of limits that must not depend on the cell size.
    double halfSide() const { return (std::max(lattice.ncols, lattice.nrows) - 1) / 2.0; }

    TinFileHeader header;  ///< Its clause has bounds that hold the grid.
    double cellSize;
    gridfile::Lattice lattice;
    geometry::BulkVector<geometry::Point2> places;  ///< in cells from the south-west node
    geometry::BulkVector<float> values;             ///< normalised
    geometry::BulkVector<Corners> triangles;
    std::optional<gridfile::Circle> circle;  ///< that of normalised values, if they are directions

private:
    std::array<double, 3> unrolled(std::array<double, 3> directions) const;
};

}  // namespace tin
