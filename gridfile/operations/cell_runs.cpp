#include "gridfile/operations/cell_runs.h"

#include "platform/text.h"

namespace gridfile {

void requireInside(const GridHeader& grid, const CellBlock& block) {
    if (block.firstRow < grid.nrows && grid.lattice().contains(block)) return;
    throw StatusError(
        status::outOfRange,
        platform::formatted("%d rows from row %d and %d columns from column %d lie outside %s", block.rows,
                            block.firstRow, block.columns, block.firstColumn, grid.finalGridPath));
}

}  // namespace gridfile
