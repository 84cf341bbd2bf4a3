#pragma once

#include <array>

#include "engines/tin/tin_file.h"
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
};

}  // namespace tin
