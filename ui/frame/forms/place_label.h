#pragma once

#include "gridfile/format/units.h"
#include "platform/door.h"
#include "platform/ui/value_label.h"

namespace gridman LU_DOOR {

/// The decimals of a coordinate, a distance on the ground or a cell size: `DecimalPlaces`, and four more where the unit
/// is the degree, which is some 100 km long.
int placeDecimals(gridfile::GridUnitCode unit);

/// Shows such a number, with all its digits as the tip.
void showPlace(platform::ui::ValueLabel* label, double value, gridfile::GridUnitCode unit);

}  // namespace gridman
