// How blocks of cells are cut up for reading and writing.
#pragma once

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdint>
#include <span>

#include "gridfile/format/grid_header.h"
#include "gridfile/format/status.h"
#include "gridfile/operations/grid_record.h"
#include "platform/parallel.h"

namespace gridfile {

/// The most cells in a run: enough to make a system call cheap, few enough for the stack and the cache.
constexpr std::size_t longestRun = std::size_t{1} << 15;

/// Room for the cells of one run. Leave it uninitialised.
template <class Cell>
using RunBuffer = std::array<Cell, longestRun>;

/// Cells that follow each other both in the file and in the block's buffer.
struct CellRun {
    std::uint64_t firstInGrid;
    std::size_t firstInBlock;
    std::size_t count;

    /// Where the run's cells of that type begin in the file.
    template <class Cell>
    std::uint64_t offset() const {
        return headerSize + firstInGrid * sizeof(Cell);
    }
};

/// Calls `visit` for runs that make up the block, on all cores when it is large. File errors become StatusErrors.
template <class Visit>
void forEachRun(const GridHeader& grid, const CellBlock& block, const Visit& visit) {
    constexpr std::size_t cellsPerShare = 4 * longestRun;
    const auto columns = static_cast<std::size_t>(block.columns);
    const auto visitShare = [&](platform::Share share) {
        for (std::size_t first = share.begin; first < share.end;) {
            const std::size_t column = first % columns;
            std::size_t count = std::min(share.end - first, longestRun);
            if (columns != grid.ncols) count = std::min(count, columns - column);
            visit(CellRun{(block.firstRow + first / columns) * grid.ncols + block.firstColumn + column, first, count});
            first += count;
        }
    };
    withFileStatus([&] {
        if (block.cellCount() <= cellsPerShare) return visitShare({0, block.cellCount(), 0});
        platform::parallelFor(block.cellCount(), cellsPerShare, visitShare);
    });
}

/// Calls `visit` with a zero of the type that the grid's cells have in its file.
template <class Visit>
void withCellType(const GridHeader& grid, const Visit& visit) {
    switch (grid.bytesPerCell) {
        case 1: return visit(std::uint8_t{});
        case 2: return visit(std::uint16_t{});
        default: return visit(std::uint32_t{});
    }
}

/// The same for a continuous grid.
template <class Visit>
void withCodeType(const GridHeader& grid, const Visit& visit) {
    return grid.bytesPerCell == 4 ? visit(std::uint32_t{}) : visit(std::uint16_t{});
}

/// Shows all stored cells to `visit(run, worker)` on all cores, each run a span of the cells' own type. False after a
/// cancel.
template <class Visit>
bool scanCells(const GridHeader& grid, platform::Progress& progress, const Visit& visit) {
    const auto file = recordOf(&grid).fileForReading();
    const auto scanShare = [&](platform::Share share) {
        withCellType(grid, [&]<class Cell>(Cell) {
            RunBuffer<Cell> cells;
            for (std::size_t first = share.begin; first < share.end; first += longestRun) {
                const CellRun run{first, first, std::min(longestRun, share.end - first)};
                file->readAt(run.offset<Cell>(), cells.data(), run.count * sizeof(Cell));
                visit(std::span<const Cell>(cells.data(), run.count), share.worker);
            }
        });
    };
    return withFileStatus(
        [&] { return platform::parallelFor(grid.lattice().cellCount(), 8 * longestRun, progress, scanShare); });
}

/// How many rows make one share of a parallel loop: about a quarter of a million cells.
inline std::size_t rowsPerShare(int ncols) {
    return std::max(1, (1 << 18) / ncols);
}

inline CellBlock rowsOf(const GridHeader& grid, platform::Share share) {
    return grid.lattice().wholeRows(static_cast<int>(share.begin), static_cast<int>(share.end - share.begin));
}

/// Throws status::outOfRange unless the block lies inside the grid and begins in one of its rows.
void requireInside(const GridHeader& grid, const CellBlock& block);

}  // namespace gridfile
