// The operations that write cells.
#include <algorithm>

#include "gridfile/VKGridApi.h"
#include "gridfile/operations/cell_runs.h"
#include "gridfile/operations/cell_writer.h"
#include "gridfile/operations/grid_record.h"
#include "platform/module.h"

namespace gridfile {
namespace {

void checkWrite(const GridHeader* grid, const CellBlock& block, GridType type) {
    validRecordOf(grid);
    requireInside(*grid, block);
    require(grid->type == type, status::invalidGrid, grid->finalGridPath);
}

template <class Cell>
std::span<Cell> cellsOf(Cell* cells, const CellBlock& block) {
    require(cells != nullptr || block.cellCount() == 0, status::missingArgument);
    return {cells, block.cellCount()};
}

LuErrorCode writeNullBlock(const GridHeader* grid, const CellBlock& block, GridType type) {
    return guarded([&] {
        checkWrite(grid, block, type);
        CellWriter(*grid).writeNulls(block);
    });
}

template <class Code>
LuErrorCode setRawRows(const GridHeader* grid, int firstRow, int rows, const Code* codes) {
    return guarded([&] {
        recordOf(grid);
        require(grid->bytesPerCell == sizeof(Code), status::wrongGridType, grid->finalGridPath);
        require(grid->file != nullptr, status::cannotOpen, grid->finalGridPath);
        const CellBlock block = grid->lattice().wholeRows(firstRow, rows);
        requireInside(*grid, block);
        CellWriter(*grid).writeStored(block, std::as_bytes(cellsOf(codes, block)));
    });
}

}  // namespace

LuErrorCode luWriteGRDRow(GridHeader* grid, int row, int firstColumn, int count, const float* values) {
    return guarded([&] {
        const CellBlock block{row, firstColumn, 1, count};
        checkWrite(grid, block, GridType::Continuous);
        require(grid->coding().acceptsAll(cellsOf(values, block)), status::outsideZRange, grid->finalGridPath);
        CellWriter(*grid).writeValues(block, cellsOf(values, block));
    });
}

LuErrorCode luWriteGRDBlock(GridHeader* grid, int firstRow, int firstColumn, int rows, int columns, float* values) {
    return guarded([&] {
        const CellBlock block{firstRow, firstColumn, rows, columns};
        checkWrite(grid, block, GridType::Continuous);
        const std::span<float> cells = cellsOf(values, block);
        const CellCoding coding = grid->coding();
        const bool allFit = coding.acceptsAll(cells);
        if (!allFit) std::ranges::replace_if(cells, [&](float value) { return !coding.accepts(value); }, nullValue);
        CellWriter(*grid).writeValues(block, cells);
        if (!allFit) platform::setLastError(messageNumber(status::outsideZRange));
    });
}

LuErrorCode luWriteGRCRow(GridHeader* grid, int row, int firstColumn, int count, const std::uint16_t* classes) {
    return luWriteGRCBlock(grid, row, firstColumn, 1, count, classes);
}

LuErrorCode luWriteGRCBlock(GridHeader* grid, int firstRow, int firstColumn, int rows, int columns,
                            const std::uint16_t* classes) {
    return guarded([&] {
        const CellBlock block{firstRow, firstColumn, rows, columns};
        checkWrite(grid, block, GridType::Classified);
        CellWriter(*grid).writeClasses(block, cellsOf(classes, block));
    });
}

LuErrorCode luWriteGRDNullRow(GridHeader* grid, int row) {
    if (grid == nullptr) return reported(status::invalidGrid);
    return writeNullBlock(grid, grid->lattice().wholeRows(row, 1), grid->type);
}

LuErrorCode luWriteGRDNullBlock(GridHeader* grid, int firstRow, int firstColumn, int rows, int columns) {
    return writeNullBlock(grid, {firstRow, firstColumn, rows, columns}, GridType::Continuous);
}

LuErrorCode luWriteGRCNullBlock(GridHeader* grid, int firstRow, int firstColumn, int rows, int columns) {
    return writeNullBlock(grid, {firstRow, firstColumn, rows, columns}, GridType::Classified);
}

LuErrorCode luSetRawNodeRows8(GridHeader* grid, int firstRow, int rows, const std::uint8_t* codes) {
    return setRawRows(grid, firstRow, rows, codes);
}

LuErrorCode luSetRawNodeRows16(GridHeader* grid, int firstRow, int rows, const std::uint16_t* codes) {
    return setRawRows(grid, firstRow, rows, codes);
}

LuErrorCode luSetRawNodeRows32(GridHeader* grid, int firstRow, int rows, const std::uint32_t* codes) {
    return setRawRows(grid, firstRow, rows, codes);
}

}  // namespace gridfile
