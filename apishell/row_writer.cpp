/*
 * Writes a block of cells through the grid library after checking it and clamping its values in
 * place. The checks come before a value is touched, so a call refused by them leaves the caller's
 * array as it was. The library's writer gives the final result.
 */
#include <algorithm>
#include <span>

#include "apishell/luApi.h"
#include "apishell/target_library.h"
#include "gridfile/exports.h"

namespace apishell {

gridfile::LuErrorCode luWriteGRDBlock(gridfile::GridHeader* grid, std::uint16_t firstRow, std::uint16_t firstColumn,
                                      std::uint16_t rows, std::uint16_t columns, float* values) {
    namespace status = gridfile::status;
    return gridfile::guarded([&] {
        const auto isValid = gridLibrary.find<decltype(::luValidateGrid)>("luValidateGrid");
        const auto write = gridLibrary.find<decltype(::luWriteGRDBlock)>("luWriteGRDBlock");
        if (!isValid || !write || !isValid(grid)) return status::invalidGrid;

        const gridfile::CellBlock block{firstRow, firstColumn, rows, columns};
        // The row is tested by itself because an empty block could otherwise start just past the
        // last row: row 2 of 2 is refused even for no rows.
        if (firstRow >= grid->nrows || !grid->lattice().contains(block)) return status::outOfRange;
        if (!grid->isContinuous()) return status::invalidGrid;
        if (!values && block.cellCount() > 0) return status::missingArgument;

        // In single precision, as the file stores the ends: the writer then finds every value in range.
        const auto lo = float(grid->surface->zmin), hi = float(grid->surface->zmax);
        // Nulls are sorted out first, or a null such as -2e37 would be clamped to the lower end
        // and become data. With a range of -0.1 to 0.1, 5 becomes 0.1.
        for (float& value : std::span(values, block.cellCount()))
            value = gridfile::isNull(value) ? gridfile::nullValue : std::min(std::max(value, lo), hi);
        return write(grid, firstRow, firstColumn, rows, columns, values);
    });
}

}  // namespace apishell
