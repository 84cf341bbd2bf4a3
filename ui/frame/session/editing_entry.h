#pragma once

#include <functional>

#include "platform/door.h"
#include "ui/frame/session/open_grids.h"

namespace gridman LU_DOOR {

/// `runGateEntry` for a tool that changes the grid itself. A grid that the host has open is handed over as its listed
/// record, or its map and legends would keep what is old.
void runEditingEntry(const char* path, const std::function<void(GridHeader& grid)>& tool) noexcept;

}  // namespace gridman
