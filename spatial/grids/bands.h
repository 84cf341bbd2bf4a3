// Work on a grid in bands of whole rows, on all cores. Cells travel as floats, a class as its number; a cell is null
// when gridfile::isNull says so.
#pragma once

#include <cstddef>
#include <functional>
#include <span>

#include "gridfile/grid_creation.h"
#include "platform/progress.h"

namespace spatial {

struct Band {
    int firstRow;
    int rows;
    std::span<float> cells;  ///< room for the band's cells, with what an earlier band left there
    std::size_t worker;      ///< below platform::workerCount(); no two bands of one worker run at once

    std::size_t columns() const { return cells.size() / rows; }
    std::span<float> row(int index) const { return cells.subspan(index * columns(), columns()); }
};

using BandWork = std::function<void(const Band&)>;

/// Both return false after a cancel.
[[nodiscard]] bool forEachBand(const gridfile::Lattice& lattice, platform::Progress& progress, const BandWork& work);
/// Writes the cells that `compute` leaves in each band.
[[nodiscard]] bool fillGrid(gridfile::GridCreation& grid, platform::Progress& progress, const BandWork& compute);

/// To a grid of either type.
void writeCells(gridfile::GridCreation& grid, const gridfile::CellBlock& block, std::span<const float> cells);

}  // namespace spatial
