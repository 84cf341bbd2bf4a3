/*
 * Fills the grid from the surface in parallel shares of whole rows. A mask of column runs, made
 * once from the boundary, says which nodes of a row to compute. Each share has its own filler,
 * search and row buffer, and hands its finished rows to the spool.
 */
#include "engines/natneigh/gridding/node_stage.h"

#include <algorithm>
#include <limits>
#include <vector>

#include "platform/parallel.h"

namespace natneigh {
namespace {

constexpr int nodesPerShare = 4096;

// Casting a double beyond the range of float is undefined, so 1e39 is stored as the largest float,
// about 3.4e38.
float storedValue(double value) {
    constexpr double largest = std::numeric_limits<float>::max();
    return gridfile::isNull(value) ? gridfile::nullValue : static_cast<float>(std::min(value, largest));
}

/// Walks through the mesh from node to node.
class RowFiller {
public:
    RowFiller(const Surface& surface, const AggPointFileHeader& header, const gridfile::Lattice& lattice)
        : surface_(surface),
          search_(surface.diagram()),
          frame_(frameOf(header)),
          scale_(header.zmin, header.zmax),
          lattice_(lattice) {}

    void fill(int row, spatial::CellRun run, std::span<float> values) {
        const geometry::DelaunayMesh& mesh = surface_.diagram().mesh();
        const double cellSize = lattice_.cellSize();
        const double y = lattice_.y(row);
        // Starts where the previous run started, which is usually one row away. Starting from that
        // run's end would mean a walk back across the row.
        Index triangle = startOfLastRun_;
        for (std::int64_t column = run.first; column < run.end; ++column) {
            const Point2 node = frame_.normalised({lattice_.xmin + static_cast<double>(column) * cellSize, y});
            const geometry::Location found = mesh.locate(node, triangle);
            triangle = found.triangle;
            if (column == run.first) startOfLastRun_ = triangle;
            if (found.inside)
                values[column] = storedValue(realValue(surface_.valueAmong(search_.around(node, triangle))));
        }
    }

private:
    double realValue(double value) const {
        const double real = scale_.real(value);
        return surface_.diagram().circle() ? gridfile::Circle().wrapped(real) : real;
    }

    const Surface& surface_;
    NeighbourSearch search_;
    Frame frame_;
    ValueScale scale_;
    gridfile::Lattice lattice_;
    Index startOfLastRun_ = 0;
};

}  // namespace

bool RunNodeStage(const Surface& surface, const Boundary& boundary, const AggPointFileHeader& header,
                  const gridfile::Lattice& lattice, gridfile::GridSpool& spool, platform::Progress& progress) {
    const RowMask mask = BoundaryRowCrossings(boundary, frameOf(header), lattice);
    // 1000 columns give shares of 4 rows. From 4097 columns on the division gives 0, and the lower
    // bound makes it one row.
    const std::size_t rowsPerShare = std::max(nodesPerShare / lattice.ncols, 1);
    return platform::parallelFor(mask.size(), rowsPerShare, progress, [&](platform::Share share) {
        RowFiller filler(surface, header, lattice);
        std::vector<float> values;
        for (auto row = static_cast<int>(share.begin); row < static_cast<int>(share.end); ++row) {
            // Nodes outside the runs or outside the mesh are not assigned later, so they keep this
            // null.
            values.assign(lattice.ncols, gridfile::nullValue);
            for (const spatial::CellRun run : mask[row]) filler.fill(row, run, values);
            spool.writeRows(row, values);
        }
    });
}

}  // namespace natneigh
