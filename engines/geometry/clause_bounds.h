#pragma once

#include <string>

#include "engines/geometry/box.h"

namespace geometry {

/// The clause with its bounds widened to hold a box. An Earth clause without any keeps those of its projection.
std::string withBoundsAround(const std::string& clause, Box box);

}  // namespace geometry
