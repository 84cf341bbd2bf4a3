// What the tools that compare several grids ask of the list of open ones.
#pragma once

#include <QString>
#include <algorithm>
#include <vector>

#include "ui/frame/session/open_grids.h"

namespace gridman {

using GridSelection = std::vector<const GridHeader*>;

/// The open continuous grids, in the Grid Manager's order.
GridSelection continuousOpenGrids();

/// Whether a continuous grid is open; if not, the user has been told.
bool hasContinuousGrid();

/// The path of a file of that name in a grid's folder.
QString nameBeside(const GridHeader& grid, const char* fileName);

/// The smallest rectangle around the nodes of all the grids, as an engine's record of xmin, ymin, xmax and ymax.
template <class Extent>
Extent extentAround(const GridSelection& grids) {
    if (grids.empty()) return {};
    Extent extent{grids[0]->xmin, grids[0]->ymin, grids[0]->xmax, grids[0]->ymax};
    for (const GridHeader* grid : grids) {
        extent = {std::min(extent.xmin, grid->xmin), std::min(extent.ymin, grid->ymin),
                  std::max(extent.xmax, grid->xmax), std::max(extent.ymax, grid->ymax)};
    }
    return extent;
}

}  // namespace gridman
