#pragma once

#include <map>
#include <vector>

#include "gridfile/format/grid_header.h"
#include "platform/door.h"
#include "ui/analysis/expression/expression.h"

namespace gridman LU_DOOR {

/// The cells of the variables that stand for grids.
using GridBindings = std::map<const ValueCell*, gridfile::GridId>;

/// The steps for `luGridCalculator`, linked from the first on; they point into the expression and its variables, and
/// into the vector itself, which may be moved but not copied.
///
/// Operations on numbers alone are computed now and reach the engine as constants. Throws `EMathParserError` when one
/// of them has no result, and for GRIDMATH.
std::vector<spatial::GridCalcStep> gridCalcSteps(const Expression& expression, const GridBindings& grids);

}  // namespace gridman
