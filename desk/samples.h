#pragma once

#include <string>

#include "desk/desk.h"

namespace desk {

/// Opens the sample tables that lie in the application's folder, each on a map, the landscape in front.
void openSamples(Desk& desk);

/// Triangulates the landscape's heights into a temporary grid and writes its map as a picture.
void demonstrate(Desk& desk, const std::string& picturePath);

}  // namespace desk
