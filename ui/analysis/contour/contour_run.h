#pragma once

#include <string>

#include "platform/door.h"
#include "ui/analysis/contour/level_list.h"
#include "ui/frame/session/engines.h"
#include "ui/frame/session/open_grids.h"

/// The contouring tool's runs of its engine.
namespace gridman LU_DOOR {

/// The name that is proposed for a grid's contours.
std::string contourTableFor(const GridHeader& grid);

/// Writes the lines or bands of a continuous grid, under the progress window.
RunOutcome runContouring(const GridHeader& grid, const LevelList& levels, const std::string& table);

/// Has the host draw a legend of the levels beside the contours' table. False when there is none; the user knows why.
bool drawLegendOfLevels(const GridHeader& grid, const LevelList& levels, const std::string& table);

/// Asks for a table's name, writes the areas of a classified grid into it and has the host map it.
void contourClasses(const GridHeader& grid);

}  // namespace gridman
