#pragma once

#include <string>

#include "platform/door.h"
#include "ui/frame/forms/picked_region.h"
#include "ui/frame/host/host_object.h"

namespace gridman LU_DOOR {

/// Asks for a table's name, starting from `proposal`, writes the cells of the grid that lie in the region into it, and
/// has the host map it.
void trimGrid(GridHeader& grid, const HostRow& region, const std::string& proposal);

/// The same with the first region among the objects that are selected in the host.
void TrimGridToSelectedRegion(GridHeader& grid);

}  // namespace gridman
