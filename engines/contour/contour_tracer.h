// Contour lines by marching squares: all levels in one pass over the grid, strips of rows on all cores.
//
// The grid is framed by one ring of null nodes. Places are given in cells from the frame's south-western node, so the
// grid's own south-western node lies at (1, 1). Memory follows the lines, not the grid.
#pragma once

#include <functional>
#include <span>
#include <vector>

#include "engines/contour/level_set.h"
#include "engines/geometry/predicates.h"
#include "gridfile/grid_reader.h"
#include "platform/progress.h"

namespace contour LU_DOOR {

struct Surface {
    /// The values of a grid, whose reader must outlive the surface.
    static Surface of(const gridfile::GridReader& grid);

    int columns;
    int rows;
    float zmin;
    float zmax;
    /// Fills the buffer with whole rows, which count from the north. Called from several threads.
    std::function<void(int firstRow, std::span<float> values)> readRows;
};

/// A contour line, with the higher ground on its left. A closed line ends with its first point.
using Line = std::vector<geometry::Point2>;

struct TracedLevel {
    Level level;
    std::vector<Line> lines;
};

/// The lines of each of the set's levels, the same whatever the number of threads. Under GapRule::Bands all are closed.
/// Throws what reading throws, and status::cancelled.
std::vector<TracedLevel> traceContours(const Surface& surface, const LevelSet& levels, GapRule rule,
                                       platform::Progress& progress);

}  // namespace contour
