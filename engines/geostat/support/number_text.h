#pragma once

#include <string>

#include "platform/door.h"

namespace geostat LU_DOOR {

/// Fixed-point text with a blank or a minus in front and no 0 before the point: " 3.142", "-.050". What is longer than
/// `width` loses decimals, never whole digits.
std::string ftoa(double value, int width, int decimals);

/// The decimals that a field of this width leaves to the larger of two numbers.
int def_precision(int width, float a, float b);

}  // namespace geostat
