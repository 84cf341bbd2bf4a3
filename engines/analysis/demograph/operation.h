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

inline void requireColumn(const tabrix::Table& table, int column) {
    require(column >= 1 && column <= table.fieldCount(), status::fieldMissing,
            table.path() + ", column " + std::to_string(column));
}

inline void requireCellSize(double cellSize) {
    require(cellSize > 0 && std::isfinite(cellSize), status::badCellSize);
}

}  // namespace demograph
