#include "ui/analysis/statistics/grid_selection.h"

#include "platform/path.h"
#include "platform/ui/app.h"
#include "ui/frame/forms/output_name.h"
#include "ui/frame/session/messages.h"

namespace gridman {

GridSelection continuousOpenGrids() {
    GridSelection grids;
    for (const GridHeader* grid : openGrids().all()) {
        if (grid->isContinuous()) grids.push_back(grid);
    }
    return grids;
}

bool hasContinuousGrid() {
    if (openGrids().has(gridfile::GridType::Continuous)) return true;
    notice("No Open Numeric Grids.");
    return false;
}

QString nameBeside(const GridHeader& grid, const char* fileName) {
    return platform::ui::toQt(freeOutputName(platform::folderOf(grid.gridPath) + fileName));
}

}  // namespace gridman
