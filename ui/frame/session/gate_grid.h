#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "platform/door.h"
#include "ui/frame/session/open_grids.h"

/// Grids that a tool opens for itself when the host hands it a path, and that the Grid Manager doesn't list.
namespace gridman LU_DOOR {

struct GateGridCloser {
    void operator()(GridHeader* grid) const;
};
/// The owner of such a grid. A modeless tool keeps it for as long as its window lives.
using GateGrid = std::unique_ptr<GridHeader, GateGridCloser>;

/// Opens the grid and gives it the name of its coordinate system. Null after the notice `failure`, which says what was
/// wrong with which file.
GateGrid openGateGrid(const char* path, const char* failure = "Error in Open Grid.");

/// The whole of a modal "GateMode" entry: opens the grid, runs `tool` and closes the grid in every case. Nothing is
/// thrown.
void runGateEntry(const char* path, const std::function<void(GridHeader& grid)>& tool) noexcept;

/// The grids that are open that way now.
const std::vector<GridHeader*>& gateGrids();

/// Closes such a grid before its tool ends, for a tool that replaces the file. The record is gone afterwards.
void closeGateGrid(GridHeader& grid);

/// The host's name for a CoordSys clause, or "Not found in your projection file".
std::string coordinateSystemName(std::string_view clause);

}  // namespace gridman
