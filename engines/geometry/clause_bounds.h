#pragma once

#include <string>

#include "engines/geometry/box.h"

namespace geometry {

/// A NonEarth clause with its bounds widened to hold a box; any other clause as it is.
std::string withBoundsAround(const std::string& clause, Box box);

}  // namespace geometry
