// What the operations ask of a table that they are given. Failures are thrown.
#pragma once

#include <functional>
#include <optional>

#include "gridfile/format/grid_header.h"
#include "platform/progress.h"
#include "spatial/coordinates/coord_sys.h"
#include "tables/Tabrix.h"

namespace spatial {

TbxlCoordSys systemOf(const tabrix::Table& table);

/// The field that a caller means by the number of a column. Throws status::noSuchColumn.
int fieldOfColumn(const tabrix::Table& table, int column);
/// The same for a column that must be numeric; else it throws status::columnNotNumeric.
int numericField(const tabrix::Table& table, int column);

/// A number of the current row; nothing for the null and for what a float cannot hold.
std::optional<float> floatIn(const tabrix::Table& table, int column);

/// Makes each row that is not deleted the current one and visits it. False after a cancel.
[[nodiscard]] bool forEachRow(tabrix::Table& table, platform::Progress& progress,
                              const std::function<void(int row)>& visit);

/// The object of one row in the coordinates of a grid. They throw status::noRegion and status::noLine.
Rings regionOnGrid(const std::string& tablePath, int row, const gridfile::GridHeader& grid);
Rings lineOnGrid(const std::string& tablePath, int row, const gridfile::GridHeader& grid);

}  // namespace spatial
