#pragma once

#include <span>
#include <string_view>

#include "gridfile/format/lattice.h"
#include "gridfile/grid_spool.h"
#include "import/grid_output.h"
#include "import/reporter.h"
#include "platform/door.h"

namespace gridimport LU_DOOR {

/// How a file runs through its cells: line by line, from one of the four corners.
struct ScanOrder {
    bool byColumns = false;
    bool fromEast = false;
    bool fromSouth = false;
};

/// Holds all values of a grid until their range is known: in memory or, when they are many, in a file beside the grid.
/// It takes that room at once, so check first that the input can hold so many values.
class ImportMatrix {
public:
    ImportMatrix(std::string_view newGrid, const gridfile::Lattice& lattice, ScanOrder order);

    int lineCount() const { return lines_.nrows(); }
    int lineLength() const { return lines_.ncols(); }

    /// Stores the line that comes as `index` in the file. Its values may be turned round in place.
    void store(int index, std::span<float> values);

    /// Gives the grid the range of the values, and the values.
    void writeInto(GridOutput& grid, Reporter& reporter) const;

private:
    void writeRows(const GridOutput& grid, Reporter& reporter) const;
    void writeColumns(const GridOutput& grid, Reporter& reporter) const;

    ScanOrder order_;
    gridfile::GridSpool lines_;  ///< Rows or columns, from the north-west
};

}  // namespace gridimport
