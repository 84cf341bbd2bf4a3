#include "spatial/grids/run_painter.h"

#include <algorithm>
#include <span>

#include "spatial/grids/bands.h"
#include "spatial/grids/grid_view.h"
#include "spatial/operation.h"

namespace spatial {
namespace {

constexpr std::size_t mostWaitingRuns = std::size_t{1} << 21;

}  // namespace

RunPainter::RunPainter(gridfile::GridCreation& grid, platform::Progress& progress)
    : grid_(grid), progress_(progress), runsOfRow_(grid.lattice().nrows) {}

void RunPainter::paint(int row, CellRun run, float cell) {
    runsOfRow_[row].push_back({static_cast<std::uint16_t>(run.first), static_cast<std::uint16_t>(run.end), cell});
    if (++waiting_ < mostWaitingRuns) return;
    platform::Progress meanwhile = heartbeatOf(progress_);
    write(meanwhile);
}

bool RunPainter::write(platform::Progress& progress) {
    const gridfile::GridReader painted(grid_.header());
    const Lattice lattice = grid_.lattice();
    const bool done = forEachBand(lattice, progress, [&](const Band& band) {
        const auto rows = std::span(runsOfRow_).subspan(band.firstRow, band.rows);
        if (std::ranges::all_of(rows, &std::vector<Run>::empty)) return;
        const gridfile::CellBlock block = lattice.wholeRows(band.firstRow, band.rows);
        if (isBlank_) {
            std::ranges::fill(band.cells, gridfile::nullValue);
        } else {
            readCells(painted, block, band.cells);
        }
        for (int row = 0; row < band.rows; ++row) {
            const std::span<float> cells = band.row(row);
            for (const Run run : rows[row]) std::fill(cells.begin() + run.first, cells.begin() + run.end, run.cell);
            rows[row] = std::vector<Run>();
        }
        writeCells(grid_, block, band.cells);
    });
    waiting_ = 0;
    isBlank_ = false;
    return done;
}

}  // namespace spatial
