#pragma once

#include <cstddef>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "engines/geometry/box.h"
#include "gridfile/grid_creation.h"
#include "gridfile/grid_reader.h"
#include "platform/progress.h"

namespace analysis {

using Grids = std::span<const gridfile::GridHeader* const>;

/// A caller's array of grids. Throws unless all are there, valid and continuous.
Grids continuousGrids(const gridfile::GridHeader* const* grids, int count);

/// The rectangle through the outermost nodes.
geometry::Box nodeExtentOf(const gridfile::GridHeader& grid);

/// What two rectangles share, which may be a line or a point; nothing when they lie apart.
std::optional<geometry::Box> sharedPart(const geometry::Box& a, const geometry::Box& b);

/// The number of whole cells in a length that may miss a multiple of the cell size by its rounding.
double wholeCellsIn(double length, double cellSize);

/// Several continuous grids as they look on one lattice over the area that they share. Rows count from the south.
/// Grids of another cell size are resampled into files without a name, which go with this or with the process; grids
/// whose nodes lie beside the lattice give their nearest ones.
///
///     const CommonLattice lattice(grids, rules, progress);
///     std::vector<double> values(lattice.columns());
///     lattice.readRow(grid, row, values);
class CommonLattice {
public:
    /// The status that each refusal is thrown with.
    struct Refusals {
        gridfile::LuErrorCode systemsDiffer;
        gridfile::LuErrorCode unitsDiffer;
        gridfile::LuErrorCode cannotResample;
        gridfile::LuErrorCode nothingShared;
        gridfile::LuErrorCode limitOutside;
    };

    struct Rules {
        bool takesLargestCell;  ///< Else the smallest cell size of the grids
        /// Whether the shared area is that of the resampled grids, which reach up to a cell beyond the given ones.
        bool sharesResampledArea;
        std::optional<geometry::Box> limit;
        Refusals refusals;
        /// The table that the result is for: its disk has room. Empty when there is none.
        std::string output;
    };

    /// Lays the lattice over at least one grid; their records must outlive it. A cancel is thrown.
    CommonLattice(Grids grids, const Rules& rules, platform::Progress& progress);

    std::size_t gridCount() const { return layers_.size(); }
    /// The south-west node.
    geometry::Point2 origin() const { return origin_; }
    double cellSize() const { return cellSize_; }
    int columns() const { return columns_; }
    int rows() const { return rows_; }

    /// Fills `values` from `firstColumn` on, with NaN for null. They are decoded in double precision, so that small
    /// differences between large values survive. Any number of threads may read at once.
    void readRow(std::size_t grid, int row, std::span<double> values, int firstColumn = 0) const;

    /// How many rows make a share of a parallel loop; there are at most 256 shares.
    std::size_t rowsPerShare() const;

private:
    struct Layer {
        gridfile::GridReader reader;
        /// The grid's own column and row, counted from the south, of the lattice's origin.
        int firstColumn = 0;
        int firstRow = 0;
    };

    const gridfile::GridHeader& resampled(const gridfile::GridHeader& grid, const Rules& rules,
                                          platform::Progress& progress);
    gridfile::GridCreation createCopy(const gridfile::GridHeader& grid, const std::string& output) const;
    void placeOn(const geometry::Box& area);

    double cellSize_;
    geometry::Point2 origin_{};
    int columns_ = 0;
    int rows_ = 0;
    std::vector<gridfile::GridCreation> copies_;
    std::vector<Layer> layers_;
};

}  // namespace analysis
