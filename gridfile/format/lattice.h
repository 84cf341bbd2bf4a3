#pragma once

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <optional>

#include "platform/door.h"

namespace gridfile LU_DOOR {

/// The most columns or rows of a grid: its file counts them in 16 bits.
constexpr int maxNodesPerSide = 65535;

/// The place of a node. Rows count from the north, columns from the west, both from 0.
struct NodeIndex {
    int row = 0;
    int column = 0;

    bool operator==(const NodeIndex&) const = default;
};

/// A rectangle of cells. In memory its cells lie row after row.
struct CellBlock {
    int firstRow = 0;
    int firstColumn = 0;
    int rows = 0;
    int columns = 0;

    std::size_t cellCount() const { return static_cast<std::size_t>(rows) * columns; }
    bool operator==(const CellBlock&) const = default;
};

/// Where the nodes of a grid lie. The extent is that of the outermost nodes; each node stands for
/// the square cell centred on it, so the grid covers half a cell more on every side.
struct Lattice {
    double xmin = 0;
    double xmax = 0;
    double ymin = 0;
    double ymax = 0;
    int ncols = 0;
    int nrows = 0;

    /// The lattice whose south-west node is (xmin, ymin).
    static Lattice fromCorner(double xmin, double ymin, double cellSize, int ncols, int nrows) {
        return {xmin, xmin + (ncols - 1) * cellSize, ymin, ymin + (nrows - 1) * cellSize, ncols, nrows};
    }

    double cellSize() const { return (xmax - xmin) / (ncols - 1); }
    std::size_t cellCount() const { return static_cast<std::size_t>(ncols) * nrows; }
    double x(int column) const { return xmin + column * cellSize(); }
    double y(int row) const { return ymin + (nrows - 1 - row) * cellSize(); }

    CellBlock allCells() const { return {0, 0, nrows, ncols}; }
    CellBlock wholeRows(int firstRow, int rows) const { return {firstRow, 0, rows, ncols}; }

    /// The rows from `firstRow` on that a buffer of so many cells holds.
    CellBlock rowsFor(int firstRow, std::size_t cells) const {
        return wholeRows(firstRow, static_cast<int>(std::min<std::size_t>(cells / ncols, maxNodesPerSide + 1)));
    }

    /// Whether the extent is finite and increases in x and y.
    bool hasArea() const {
        return xmin < xmax && ymin < ymax && std::isfinite(xmax - xmin) && std::isfinite(ymax - ymin);
    }

    /// Whether the block lies inside; an empty one may lie on the edge.
    bool contains(const CellBlock& block) const {
        return block.firstRow >= 0 && block.rows >= 0 && block.rows <= nrows - block.firstRow &&
               block.firstColumn >= 0 && block.columns >= 0 && block.columns <= ncols - block.firstColumn;
    }

    /// Whether some cell holds the point, outer edges included.
    bool covers(double px, double py) const {
        const double half = cellSize() / 2;
        return px >= xmin - half && px <= xmax + half && py >= ymin - half && py <= ymax + half;
    }

    /// The node whose cell holds the point; nothing outside the grid.
    std::optional<NodeIndex> nodeAt(double px, double py) const {
        if (!covers(px, py)) return std::nullopt;
        const double cell = cellSize();
        const auto cellsBelow = [cell](double distance, int count) {
            return static_cast<int>(std::fmin(std::floor(distance / cell), count - 1));
        };
        return NodeIndex{nrows - 1 - cellsBelow(py - (ymin - cell / 2), nrows),
                         cellsBelow(px - (xmin - cell / 2), ncols)};
    }

    bool operator==(const Lattice&) const = default;
};

}  // namespace gridfile
