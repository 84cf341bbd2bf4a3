#pragma once

#include <algorithm>

#include "engines/geometry/predicates.h"
#include "gridfile/format/lattice.h"
#include "tables/geo/records.h"

namespace contour {

/// Where the nodes of a grid lie once it is framed by a ring of null nodes.
struct WorkFrame {
    static WorkFrame around(const gridfile::Lattice& grid) {
        const double cell = grid.cellSize();
        return {{grid.xmin - cell, grid.ymin - cell}, cell, grid.ncols + 2, grid.nrows + 2};
    }

    /// The bounds of the tables made from it: its extent, widened on every side by the longer one.
    tabrix::TbxlRect tableBounds() const {
        const double width = (columns - 1) * cell, height = (rows - 1) * cell, margin = std::max(width, height);
        return {origin.x - margin, origin.y - margin, origin.x + width + margin, origin.y + height + margin};
    }

    tabrix::TbxlPoint worldPoint(geometry::Point2 offset) const { return {origin.x + offset.x, origin.y + offset.y}; }

    /// The south-western node.
    geometry::Point2 origin;
    double cell;
    int columns;
    int rows;
};

}  // namespace contour
