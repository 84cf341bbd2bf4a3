/*
 * Finds the cells of a classified grid that the nodes of a continuous grid fall into. The
 * constructor works this out once for columns and once for rows; the reading methods then turn a
 * row of the window into file rows, which count from the north. Both refill buffers of the window,
 * so one window can't serve several threads at once.
 */
#include "engines/analysis/demograph/class_window.h"

#include <algorithm>

#include "engines/analysis/common_lattice.h"

namespace demograph {

ClassWindow::Axis::Axis(double firstNode, double nodeStep, int nodeCount, double firstCentre, double cellSize,
                        int cellCount) {
    for (int node = 0; node < nodeCount; ++node) {
        // Half a cell is added because a cell begins that far before its centre: with cells of 10
        // and a first centre at 5, a node at 14 lies in cell 1.
        const double cell = analysis::wholeCellsIn(firstNode - firstCentre + node * nodeStep + cellSize / 2, cellSize);
        // Clamping comes before the conversion, so that a node far away can't overflow the
        // integer.
        cellOfNode.push_back(int(std::clamp<double>(cell, -1, cellCount)));
    }
    first = std::max(cellOfNode.front(), 0);
    // When all nodes lie beyond the same end, this comes to 0, never to less.
    count = std::min(cellOfNode.back() + 1, cellCount) - first;
    for (int& cell : cellOfNode) cell -= first;
}

ClassWindow::ClassWindow(const gridfile::GridReader& values, const gridfile::GridReader& classes)
    : values_(values),
      classes_(classes),
      columns_(values.header().xmin, values.header().cellSize, values.ncols(), classes.header().xmin,
               classes.header().cellSize, classes.ncols()),
      rows_(values.header().ymin, values.header().cellSize, values.nrows(), classes.header().ymin,
            classes.header().cellSize, classes.nrows()),
      classRow_(columns_.count),
      valueRow_(values.ncols()) {}

geometry::Point2 ClassWindow::pointOf(geometry::CellCorner corner) const {
    const gridfile::GridHeader& grid = classes_.header();
    return {grid.xmin + (columns_.first + corner.column - 0.5) * grid.cellSize,
            grid.ymin + (rows_.first + corner.row - 0.5) * grid.cellSize};
}

std::span<const std::uint16_t> ClassWindow::readClasses(int row) {
    classes_.readBlock({classes_.nrows() - 1 - (rows_.first + row), columns_.first, 1, columns_.count}, classRow_);
    return classRow_;
}

std::span<const double> ClassWindow::readSums(int row) {
    sums_.assign(columns_.count, 0);
    // The search relies on cellOfNode being ascending. Several node rows may share a cell row;
    // when there are none, the sums stay 0.
    const auto nodeRows = std::ranges::equal_range(rows_.cellOfNode, row);
    for (auto nodeRow = nodeRows.begin(); nodeRow != nodeRows.end(); ++nodeRow) {
        values_.readRows(values_.nrows() - 1 - int(nodeRow - rows_.cellOfNode.begin()), valueRow_);
        for (std::size_t node = 0; node < valueRow_.size(); ++node) {
            constexpr float lowestValue = -1e36F;
            const int column = columns_.cellOfNode[node];
            if (column >= 0 && column < columns_.count && valueRow_[node] > lowestValue)
                sums_[column] += valueRow_[node];
        }
    }
    return sums_;
}

}  // namespace demograph
