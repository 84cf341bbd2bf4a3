// The operations that read cells.
#include "gridfile/VKGridApi.h"
#include "gridfile/grid_reader.h"
#include "gridfile/operations/cell_runs.h"
#include "gridfile/operations/grid_record.h"

namespace gridfile {
namespace {

// The buffer's type depends on the grid: float for a continuous one, 16-bit codes for a classified
// one. It needs room for rows times columns elements.
void readCells(const GridHeader* grid, const CellBlock& block, void* cells) {
    require(grid != nullptr && grid->lattice().contains(block), status::badArgument);
    // An empty block succeeds before the buffer is checked, so `cells` may then be null.
    if (block.cellCount() == 0) return;
    require(cells != nullptr, status::badArgument);
    const GridReader reader(*grid);
    if (grid->isContinuous()) {
        reader.readBlock(block, std::span(static_cast<float*>(cells), block.cellCount()));
    } else {
        reader.readBlock(block, std::span(static_cast<std::uint16_t*>(cells), block.cellCount()));
    }
}

/// The rows that a raw reader is asked for. The record holds its file from then on.
CellBlock rawRows(GridHeader* grid, int firstRow, int rows, const void* codes) {
    const CellBlock block = grid->lattice().wholeRows(firstRow, rows);
    requireInside(*grid, block);
    require(codes != nullptr, status::missingArgument);
    // Comes after the checks, so that a request they turn down does not leave the file held.
    require(luFastAccess(grid, 1) == status::ok, status::cannotOpen, grid->gridPath);
    return block;
}

template <class Code>
LuErrorCode getRawRows(GridHeader* grid, int firstRow, int rows, Code* codes) {
    return guarded([&] {
        recordOf(grid);
        // The stored bytes go straight into the caller's array, so its elements must be exactly as
        // wide as a cell.
        require(grid->bytesPerCell == sizeof(Code), status::wrongGridType, grid->gridPath);
        const CellBlock block = rawRows(grid, firstRow, rows, codes);
        GridReader(*grid).readStored(block, std::as_writable_bytes(std::span(codes, block.cellCount())));
    });
}

}  // namespace

LuErrorCode luReadGRDBlock(const GridHeader* grid, int firstRow, int firstColumn, int rows, int columns, void* cells) {
    const LuErrorCode result = guarded([&] { readCells(grid, {firstRow, firstColumn, rows, columns}, cells); });
    // The failure is reported under its notice code, while the caller gets the message number of
    // the original result.
    if (result != status::ok) reported(noticeCode(result));
    return messageNumber(result);
}

LuErrorCode luReadGRDRow(const GridHeader* grid, int row, int firstColumn, int count, void* cells) {
    return luReadGRDBlock(grid, row, firstColumn, 1, count, cells);
}

// Works only on a grid whose record already holds its file; unlike the row readers it does not
// open it. All failures give the same number, and unless `code` itself is null they leave 0 in it.
LuErrorCode luGetRawNode(const GridHeader* grid, int row, int column, std::uint32_t* code) {
    constexpr LuErrorCode failure = messageNumber(status::readFailed);
    if (code == nullptr) return failure;
    *code = 0;
    if (grid == nullptr || grid->file == nullptr) return failure;
    try {
        // Read into a local first, so that a read that fails midway cannot leave part of a code
        // with the caller.
        std::uint32_t stored = 0;
        GridReader(*grid).readCodes({row, column, 1, 1}, std::span(&stored, 1));
        *code = stored;
        return status::ok;
    } catch (...) {
        return failure;
    }
}

// Gives 32-bit codes whatever the width of the cells, and needs room for a whole row.
// luGetRawNodeRows32, by contrast, takes only grids with cells of four bytes.
LuErrorCode luGetRawNodeRow(GridHeader* grid, int row, std::uint32_t* codes) {
    return guarded([&] {
        recordOf(grid);
        const CellBlock block = rawRows(grid, row, 1, codes);
        GridReader(*grid).readCodes(block, std::span(codes, block.cellCount()));
    });
}

LuErrorCode luGetRawNodeRows8(GridHeader* grid, int firstRow, int rows, std::uint8_t* codes) {
    return getRawRows(grid, firstRow, rows, codes);
}

LuErrorCode luGetRawNodeRows16(GridHeader* grid, int firstRow, int rows, std::uint16_t* codes) {
    return getRawRows(grid, firstRow, rows, codes);
}

LuErrorCode luGetRawNodeRows32(GridHeader* grid, int firstRow, int rows, std::uint32_t* codes) {
    return getRawRows(grid, firstRow, rows, codes);
}

}  // namespace gridfile
