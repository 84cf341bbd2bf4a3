// Contour lines by marching squares, strips of rows on all cores. A pass over the grid traces as many levels as fit
// into memory together.
//
// The grid is framed by one ring of null nodes. Places are given in cells from the frame's south-western node, so the
// grid's own south-western node lies at (1, 1).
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

/// What becomes of the lines.
struct LineReceiver {
    /// The percentage that a level's turn begins with. That of the first also stands for the first pass over the grid.
    std::function<int(std::size_t level)> percentOf;
    std::function<void(const TracedLevel&)> take;
};

/// Hands over the lines of each of the set's levels, from the lowest up. They are the same whatever the number of
/// threads and of passes. Under GapRule::Bands all are closed. Throws what reading throws, and status::cancelled.
void traceContours(const Surface& surface, const LevelSet& levels, GapRule rule, platform::Progress& progress,
                   const LineReceiver& receiver, std::size_t segmentsInMemory = 12'000'000);

}  // namespace contour
