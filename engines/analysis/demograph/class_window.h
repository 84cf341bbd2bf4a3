#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engines/geometry/predicates.h"
#include "engines/geometry/rings/cell_areas.h"
#include "gridfile/grid_reader.h"

namespace demograph {

/// The cells of a classified grid that lie under the nodes of a continuous one, with the values that each holds. Rows
/// count from the south. It has no rows when the grids lie apart.
class ClassWindow {
public:
    /// Finds where the two grids meet. Both readers must outlive the window.
    ClassWindow(const gridfile::GridReader& values, const gridfile::GridReader& classes);

    int columns() const { return columns_.count; }
    int rows() const { return columns_.count > 0 ? rows_.count : 0; }
    double cellArea() const { return classes_.header().cellSize * classes_.header().cellSize; }
    /// Where the south-west corner of a cell lies.
    geometry::Point2 pointOf(geometry::CellCorner corner) const;

    /// A row's classes, and the sum of the values in each of its cells. Each is valid until its next call.
    std::span<const std::uint16_t> readClasses(int row);
    std::span<const double> readSums(int row);

private:
    /// How the columns or the rows of the two grids meet.
    struct Axis {
        Axis(double firstNode, double nodeStep, int nodeCount, double firstCentre, double cellSize, int cellCount);

        int first = 0;  ///< The classified grid's cell at which the window begins
        int count = 0;
        /// The window's cell for each node; ascending, and outside 0 to count - 1 for a node beyond the classes.
        std::vector<int> cellOfNode;
    };

    const gridfile::GridReader& values_;
    const gridfile::GridReader& classes_;
    Axis columns_;
    Axis rows_;
    std::vector<std::uint16_t> classRow_;
    std::vector<float> valueRow_;
    std::vector<double> sums_;
};

}  // namespace demograph
