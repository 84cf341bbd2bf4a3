// What the library's operations have in common.
#pragma once

#include <cmath>
#include <string>

#include "engines/analysis/demograph/luDemograph.h"
#include "spatial/operation.h"
#include "tables/Tabrix.h"

namespace demograph {

using gridfile::require;

/// Takes the answer of a report, and throws this library's status of a cancel when that is false.
inline void stopUnless(bool goesOn) {
    require(goesOn, status::cancelled);
}

/// The field that a caller means by the number of a column.
inline int fieldOfColumn(const tabrix::Table& table, int column) {
    const int field = table.fieldMeantBy(column);
    require(field >= 1 && field <= table.fieldCount(), status::fieldMissing,
            table.path() + ", column " + std::to_string(column));
    return field;
}

inline void requireCellSize(double cellSize) {
    require(cellSize > 0 && std::isfinite(cellSize), status::badCellSize);
}

}  // namespace demograph
