/*
 * Finds the smallest rectangle that holds all non-null cells of a grid, either to report its
 * corners or to cut a grid down to it. The rows are scanned in parallel, each giving the span of
 * its own non-null cells, and the spans are then merged on one thread. Trimming first widens the
 * rectangle to two nodes a side, then moves the cells within the file, and only then changes the
 * header, because the old extent is needed to find the cells.
 */
#include "gridfile/operations/null_border.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "gridfile/VKGridApi.h"
#include "gridfile/grid_reader.h"
#include "gridfile/operations/cell_runs.h"
#include "gridfile/operations/grid_record.h"
#include "platform/parallel.h"

namespace gridfile {
namespace {

/// Empty until something is included.
struct Span {
    // These bounds give way to whatever is included first: {3, 7} makes the span {3, 7}. Including
    // an empty span changes nothing. Until then count() is not positive, which is the test for
    // empty.
    int first = maxNodesPerSide;
    int last = -1;

    int count() const { return last - first + 1; }
    void include(Span other) { *this = {std::min(first, other.first), std::max(last, other.last)}; }
    /// At least two wide, within 0 to `size` - 1.
    Span widened(int size) const {
        // Needs a span that is not empty and a size of at least 2. In a size of 5, {0, 0} becomes
        // {0, 1}, while {4, 4} has no room after it and becomes {3, 4}.
        if (count() > 1) return *this;
        return last + 1 < size ? Span{first, last + 1} : Span{first - 1, last};
    }
};

struct Corners {
    Span rows;
    Span columns;
};

// In a continuous grid code 0 is null; in a classified one, a code that the dictionary lacks.
Span nonNullSpan(const GridHeader& grid, std::span<const std::uint32_t> codes) {
    const auto counts = [&grid](std::uint32_t code) {
        return grid.isContinuous() ? code != 0 : grid.classes->find(code) != nullptr;
    };
    const auto first = std::find_if(codes.begin(), codes.end(), counts);
    if (first == codes.end()) return {};
    const auto last = std::find_if(codes.rbegin(), codes.rend(), counts);
    // The reverse iterator counts from the end. For the codes 0 5 0 7 0, `first` is at index 1,
    // and `last` is one step from rbegin, so rend - last is 4 and the last index 3.
    return {static_cast<int>(first - codes.begin()), static_cast<int>(codes.rend() - last) - 1};
}

std::optional<Corners> nonNullCorners(const GridHeader& grid) {
    const GridReader reader(grid);
    // Each row has its own element, so the shares write their results without a lock.
    std::vector<Span> spanOfRow(grid.nrows);
    platform::parallelFor(grid.nrows, rowsPerShare(grid.ncols), [&](platform::Share share) {
        std::vector<std::uint32_t> codes(grid.ncols);
        for (auto row = static_cast<int>(share.begin); row < static_cast<int>(share.end); ++row) {
            reader.readCodes(grid.lattice().wholeRows(row, 1), codes);
            spanOfRow[row] = nonNullSpan(grid, codes);
        }
    });
    Corners corners;
    for (int row = 0; row < grid.nrows; ++row) {
        // An empty row must be skipped here, or its number would still widen the span of rows.
        if (spanOfRow[row].count() <= 0) continue;
        corners.rows.include({row, row});
        corners.columns.include(spanOfRow[row]);
    }
    return corners.rows.count() > 0 ? std::optional(corners) : std::nullopt;
}

/// No row lands behind its old place, so each is read before a write can reach it.
void moveToFront(const GridHeader& grid, const CellBlock& kept) {
    const auto file = recordOf(&grid).fileForWriting();
    std::vector<std::byte> cells(static_cast<std::size_t>(kept.columns) * grid.bytesPerCell);
    for (int row = 0; row < kept.rows; ++row) {
        file->readAt(grid.cellOffset(kept.firstRow + row, kept.firstColumn), cells.data(), cells.size());
        // Rows are packed at the new width: with 3 columns of 2 bytes, row 2 goes 12 bytes behind
        // the header.
        file->writeAt(headerSize + row * cells.size(), cells.data(), cells.size());
    }
}

}  // namespace

bool trimNullBorder(GridHeader& grid) {
    const auto corners = nonNullCorners(grid);
    if (!corners) return false;
    const Span rows = corners->rows.widened(grid.nrows);
    const Span columns = corners->columns.widened(grid.ncols);
    const CellBlock kept{rows.first, columns.first, rows.count(), columns.count()};
    if (kept == grid.lattice().allCells()) return false;

    // Must come before the header changes, as cellOffset works from the grid's present layout.
    moveToFront(grid, kept);
    // The extent runs from node to node, hence the count less one. With xmin 100, a cell size of
    // 10, first column 2 and 5 columns, xmin becomes 120 and xmax 160. Rows count downward from
    // ymax, so cutting rows off the front lowers ymax.
    grid.xmin += kept.firstColumn * grid.cellSize;
    grid.xmax = grid.xmin + (kept.columns - 1) * grid.cellSize;
    grid.ymax -= kept.firstRow * grid.cellSize;
    grid.ymin = grid.ymax - (kept.rows - 1) * grid.cellSize;
    grid.ncols = static_cast<std::uint16_t>(kept.columns);
    grid.nrows = static_cast<std::uint16_t>(kept.rows);
    return true;
}

LuErrorCode luGetNonNullCorners(const GridHeader* grid, std::uint16_t* firstRow, std::uint16_t* lastRow,
                                std::uint16_t* firstColumn, std::uint16_t* lastColumn) {
    const LuErrorCode result = guarded([&] {
        recordOf(grid);
        requireArguments(firstRow, lastRow, firstColumn, lastColumn);
        const auto corners = nonNullCorners(*grid);
        // The four outputs keep their old values when there is no non-null cell.
        if (!corners) return status::onlyNullCells;
        *firstRow = static_cast<std::uint16_t>(corners->rows.first);
        *lastRow = static_cast<std::uint16_t>(corners->rows.last);
        *firstColumn = static_cast<std::uint16_t>(corners->columns.first);
        *lastColumn = static_cast<std::uint16_t>(corners->columns.last);
        return status::ok;
    });
    // What the cell reader fails at comes back as it does from the cell reader.
    if (result != status::cannotOpen && result != status::readFailed) return result;
    return messageNumber(reported(noticeCode(result)));
}

}  // namespace gridfile
