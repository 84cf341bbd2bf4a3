// The operations on world points.
#include <algorithm>

#include "gridfile/VKGridApi.h"
#include "gridfile/operations/grid_record.h"
#include "gridfile/point_sampler.h"

namespace gridfile {

LuErrorCode luWorldToGrid(const GridHeader* grid, double x, double y, std::int32_t* row, std::int32_t* column) {
    return guarded([&] {
        require(grid != nullptr, status::invalidGrid);
        requireArguments(row, column);
        const auto node = grid->lattice().nodeAt(x, y);
        // A point outside the grid leaves row and column as they were.
        if (!node) return status::outsideGrid;
        *row = node->row;
        *column = node->column;
        return status::ok;
    });
}

LuErrorCode luGridToWorld(const GridHeader* grid, int row, int column, double* x, double* y) {
    return guarded([&] {
        require(grid != nullptr, status::invalidGrid);
        requireArguments(x, y);
        const Lattice lattice = grid->lattice();
        // Tests the node as a block of one row and one column, so negative numbers are turned down
        // as well.
        if (!lattice.contains({row, column, 1, 1})) return status::outsideGrid;
        *x = lattice.x(column);
        *y = lattice.y(row);
        return status::ok;
    });
}

LuErrorCode luGetGridValue(double x, double y, const GridHeader* grid, PointStatus* found, double* value,
                           const char** text) {
    const double point[] = {x, y};
    return luGetGridMultipleValues(1, point, grid, found, value, text);
}

// Points come as pairs, x before y: point 3 is at points[6] and points[7]. A count of 0 or less
// succeeds before the grid is even looked at. `texts` may be null.
LuErrorCode luGetGridMultipleValues(int count, const double* points, const GridHeader* grid, PointStatus* found,
                                    double* values, const char** texts) {
    if (count <= 0) return status::ok;
    return guarded([&] {
        recordOf(grid);
        requireArguments(points, found, values);
        const auto pointCount = static_cast<std::size_t>(count);
        const GridReader reader(*grid);
        // Keeps up to four pieces for each point, so a single point asks for 4, and long lists
        // stop at the sampler's default.
        PointSampler sampler(reader, std::min(4 * pointCount, PointSampler::defaultKeptPieces));
        for (std::size_t i = 0; i < pointCount; ++i) {
            const PointValue result = sampler.at(points[2 * i], points[2 * i + 1]);
            found[i] = result.status;
            values[i] = result.value;
            // The text of a point outside the grid is left untouched, so callers must go by
            // `found` before they use it.
            if (texts != nullptr && result.status != PointStatus::Outside) texts[i] = result.text;
        }
    });
}

}  // namespace gridfile
