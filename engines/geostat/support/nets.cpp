/*
 * Loads a window of an open grid into a net, and describes a net as a plain record.
 * AllocateVKDGrid turns inclusive bounds into a block of cells; load checks the block, places the
 * net, fills its heights and then has the range worked out. Continuous grids and class grids
 * differ in their null value and in how their cells are read.
 */
#include "engines/geostat/support/nets.h"

#include <algorithm>
#include <vector>

#include "engines/estimators/grid_net_operations.h"
#include "gridfile/VKGridApi.h"
#include "gridfile/format/status.h"
#include "gridfile/grid_reader.h"

// The header declares these instantiations extern, so the code that includes it links to the ones
// made here.
template struct estimators::T_net_head<geostat::NetVariant>;
template struct estimators::T_net_parm<geostat::NetVariant>;

namespace geostat {
namespace {

void load(const gridfile::GridHeader& grid, const gridfile::CellBlock& window, T_net_parm& net) {
    const gridfile::Lattice lattice = grid.lattice();
    // Checked before the net is touched, so a refused window leaves it as it was.
    gridfile::require(window.rows > 0 && window.columns > 0 && lattice.contains(window), gridfile::status::outOfRange);
    net.AssignFname(grid.gridPath);
    net.coordSys = grid.coordSys;
    net.coordSysName = grid.coordSysName;
    net.kind = grid.type;
    // Rows count from the north, so the last row of the window is its southernmost: first row 10
    // with 5 rows takes y from row 14.
    net.place(lattice.x(window.firstColumn), lattice.y(window.firstRow + window.rows - 1), window.columns, window.rows,
              grid.cellSize, grid.cellSize);
    net.nullValue = grid.isContinuous() ? loadedNull : 0;
    net.InitHeight();

    const gridfile::GridReader reader(grid);
    const std::span<float> cells = net.heights.cells();
    if (grid.isContinuous()) {
        net.valueKind = grid.surface->valueKind;
        net.zUnits = grid.surface->zUnits;
        reader.readBlock(window, cells);
        // Anything below the null value is raised to it, so -3e38 also ends up equal to
        // `nullValue`.
        for (float& cell : cells) cell = std::max(cell, loadedNull);
    } else {
        // Class numbers are read as 16-bit integers, which a float holds exactly.
        std::vector<std::uint16_t> classes(cells.size());
        reader.readBlock(window, classes);
        std::copy(classes.begin(), classes.end(), cells.begin());
    }
    net.minZmax();
    net.InitBitArea(0);
}

}  // namespace

void SetTNet(T_net_parm& net, TNet& record) {
    record = {
        net.heights.table(), record.secondRows, net.nx, net.ny, net.xmin, net.ymin, net.zmin, net.zmax, net.dx, net.dy,
        net.nullValue};
}

gridfile::GridHeader* OpenGridByName(const char* path) {
    return gridfile::openGridHeader(path);
}

int AllocateVKDGrid(const gridfile::GridHeader* grid, T_net_parm* net, int firstColumn, int firstRow, int lastColumn,
                    int lastRow) {
    return gridfile::guardedOr(1, [&] {
        gridfile::require(grid && net && firstColumn >= 0 && firstRow >= 0, gridfile::status::outOfRange);
        // Turns the inclusive last column into an exclusive end. With 100 columns, -1 and 99 both
        // give 100, and 150 is clamped to give 101, which load refuses. Clamping first also keeps
        // the + 1 from overflowing.
        const int endColumn = lastColumn == -1 ? grid->ncols : std::clamp(lastColumn, -1, int{grid->ncols}) + 1;
        const int endRow = lastRow == -1 ? grid->nrows : std::clamp(lastRow, -1, int{grid->nrows}) + 1;
        load(*grid, {firstRow, firstColumn, endRow - firstRow, endColumn - firstColumn}, *net);
        return 0;
    });
}

}  // namespace geostat
