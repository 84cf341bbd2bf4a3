/*
 * Splits a grid into bands of whole rows and processes them in parallel. Each band is computed and
 * then written by the same worker, so the whole grid never has to be in memory at once.
 */
#include "spatial/grids/bands.h"

#include <algorithm>
#include <vector>

#include "platform/parallel.h"

namespace spatial {
namespace {

/// Large enough to make reads and writes cheap, small enough for the processor's cache.
constexpr int cellsPerBand = 1 << 17;

}  // namespace

bool forEachBand(const gridfile::Lattice& lattice, platform::Progress& progress, const BandWork& work,
                 int rowMultiple) {
    // One buffer for each worker needs no lock and is reused from band to band.
    std::vector<std::vector<float>> cells(platform::workerCount());
    // With 1000 columns and a multiple of 4, 131072 / 1000 / 4 gives 32, so a band has 128 rows.
    // With 200000 columns the quotient is 0, and max keeps one group of 4 rows.
    const int rowsPerBand = std::max(cellsPerBand / lattice.ncols / rowMultiple, 1) * rowMultiple;
    return platform::parallelFor(lattice.nrows, rowsPerBand, progress, [&](platform::Share share) {
        const std::size_t rows = share.end - share.begin;
        cells[share.worker].resize(rows * lattice.ncols);
        work({static_cast<int>(share.begin), static_cast<int>(rows), cells[share.worker], share.worker});
    });
}

bool fillGrid(gridfile::GridCreation& grid, platform::Progress& progress, const BandWork& compute, int rowMultiple) {
    const gridfile::Lattice lattice = grid.lattice();
    const auto computeAndWrite = [&](const Band& band) {
        compute(band);
        writeCells(grid, lattice.wholeRows(band.firstRow, band.rows), band.cells);
    };
    return forEachBand(lattice, progress, computeAndWrite, rowMultiple);
}

bool fillGridFrom(const gridfile::GridSpool& spool, gridfile::GridCreation& grid, gridfile::GridUnitCode valueKind,
                  std::string_view zUnits, platform::Progress& progress) {
    const gridfile::ValueRange range = spool.range();
    grid.setRange(range.lo, range.hi, valueKind, zUnits);
    return fillGrid(grid, progress, [&](const Band& band) { spool.readRows(band.firstRow, band.cells); });
}

void writeCells(gridfile::GridCreation& grid, const gridfile::CellBlock& block, std::span<const float> cells) {
    if (grid.header().isContinuous()) {
        grid.writeBlock(block, cells);
        return;
    }
    std::vector<std::uint16_t> classes(cells.size());
    std::ranges::transform(cells, classes.begin(),
                           [](float cell) { return static_cast<std::uint16_t>(cell > 0 ? cell : 0); });
    grid.writeBlock(block, classes);
}

}  // namespace spatial
