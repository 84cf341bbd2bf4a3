// Work on a grid in bands of whole rows, on all cores. Cells travel as floats, a class as its number; a cell is null
// when gridfile::isNull says so.
#pragma once

#include <cstddef>
#include <functional>
#include <span>

#include "gridfile/grid_creation.h"
#include "gridfile/grid_spool.h"
#include "platform/progress.h"

namespace spatial {

/// The bytes up to which a spool stays in memory.
inline constexpr std::size_t spoolMemory = std::size_t{64} << 20;

struct Band {
    int firstRow;
    int rows;
    std::span<float> cells;  ///< room for the band's cells, with what an earlier band left there
    std::size_t worker;      ///< below platform::workerCount(); no two bands of one worker run at once

    std::size_t columns() const { return cells.size() / rows; }
    std::span<float> row(int index) const { return cells.subspan(index * columns(), columns()); }
};

using BandWork = std::function<void(const Band&)>;

/// Runs `work` on each band, all but the last of a multiple of `rowMultiple` rows. False after a cancel, as fillGrid.
[[nodiscard]] bool forEachBand(const gridfile::Lattice& lattice, platform::Progress& progress, const BandWork& work,
                               int rowMultiple = 1);
/// Writes the cells that `compute` leaves in each band.
[[nodiscard]] bool fillGrid(gridfile::GridCreation& grid, platform::Progress& progress, const BandWork& compute,
                            int rowMultiple = 1);

/// Gives a continuous grid the range and the cells of a spool.
[[nodiscard]] bool fillGridFrom(const gridfile::GridSpool& spool, gridfile::GridCreation& grid,
                                gridfile::GridUnitCode valueKind, std::string_view zUnits,
                                platform::Progress& progress);

/// Writes a block of cells to a grid of either type.
void writeCells(gridfile::GridCreation& grid, const gridfile::CellBlock& block, std::span<const float> cells);

}  // namespace spatial
