#pragma once

#include <string>
#include <vector>

#include "engines/geometry/ring.h"
#include "engines/natneigh/agg_point_file.h"
#include "engines/natneigh/frame.h"
#include "spatial/region_scan.h"

namespace natneigh {

/// The area that a grid covers, in normalised coordinates.
struct Boundary {
    std::vector<geometry::Ring> rings;
    bool isHull = true;  ///< Then its one ring may cross itself, as those of `bufferHull` do.
};

/// The runs of nodes that get a value, for each row of a grid.
using RowMask = std::vector<std::vector<spatial::CellRun>>;

inline Frame frameOf(const AggPointFileHeader& header) {
    return {header.bucketBox.centre(), header.scale};
}

/// The corner increment in radians.
double arcStepOf(const AggPointFileHeader& header);

/// The region in a row of a table, in the coordinate system of the points.
Boundary ReadBoundaryRegion(const std::string& tablePath, int row, const AggPointFileHeader& header);

/// Nodes on multiples of the cell size, reaching one to two cells beyond the boundary. Throws status::gridTooLarge.
gridfile::Lattice latticeAround(const Boundary& boundary, const AggPointFileHeader& header);

RowMask BoundaryRowCrossings(const Boundary& boundary, const Frame& frame, const gridfile::Lattice& lattice);

}  // namespace natneigh
