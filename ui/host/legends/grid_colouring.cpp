#include "ui/host/legends/grid_colouring.h"

#include <algorithm>

#include "platform/path.h"
#include "ui/host/session/engines.h"
#include "ui/host/session/gate_grid.h"
#include "ui/host/session/messages.h"
#include "ui/host/session/session.h"

namespace gridman {

void colourGradient(GridHeader& grid) {
    if (grid.isClassified()) return notice("Please select a numeric grid (.grd).");
    const bool isWritable = !platform::isReadOnly(grid.gridPath);
    succeeded(EngineBindings.luColorizeGRD(&grid, isWritable ? -1 : 0, -1));
    // The colours are taken also when the shading or the saving fails.
    openGrids().noteChange(&grid);
}

int luRefreshKv() noexcept {
    constexpr int redrawCommand = 610;
    try {
        return HostDispatch.menuCommand(redrawCommand);
    } catch (const std::exception&) {
        return 0;
    }
}

}  // namespace gridman

/// A grid that the host has open is coloured through its own record, or its map and legends would keep the old colours.
LU_EXPORT void callColourizerGateMode(const char* path) {
    using namespace gridman;
    runGateEntry(path, [](GridHeader& opened) {
        const std::vector<GridHeader*> listed = openGrids().all();
        const auto same = std::ranges::find_if(listed, [&opened](const GridHeader* grid) {
            return platform::isSameFile(grid->gridPath, opened.gridPath);
        });
        colourGradient(same == listed.end() ? opened : **same);
    });
}
