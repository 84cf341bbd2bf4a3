#include "ui/grids/legends/grid_colouring.h"

#include "platform/path.h"
#include "ui/frame/host/host_commands.h"
#include "ui/frame/session/editing_entry.h"
#include "ui/frame/session/engines.h"
#include "ui/frame/session/messages.h"

namespace gridman {

void colourGradient(GridHeader& grid) {
    if (grid.isClassified()) return notice("Please select a numeric grid (.grd).");
    const bool isWritable = !platform::isReadOnly(grid.gridPath);
    succeeded(EngineBindings.luColorizeGRD(&grid, isWritable ? -1 : 0, -1));
    // The colours are taken also when the shading or the saving fails.
    openGrids().noteChange(&grid);
}

int luRefreshKv() noexcept {
    try {
        return runHostCommand(HostCommand::RedrawMaps);
    } catch (const std::exception&) {
        return 0;
    }
}

}  // namespace gridman

LU_EXPORT void callColourizerGateMode(const char* path) {
    gridman::runEditingEntry(path, gridman::colourGradient);
}
