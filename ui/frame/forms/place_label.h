#pragma once

#include "gridfile/format/units.h"
#include "platform/door.h"
#include "platform/ui/value_label.h"

namespace gridman LU_DOOR {

/// Shows a coordinate, a distance on the ground or a cell size, with all its digits as the tip. A degree is some 100 km
/// long, so where that is the unit the number gets four decimals more than others.
void showPlace(platform::ui::ValueLabel* label, double value, gridfile::GridUnitCode unit);

}  // namespace gridman
