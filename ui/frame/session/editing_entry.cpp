#include "ui/frame/session/editing_entry.h"

#include "platform/path.h"
#include "ui/frame/session/gate_grid.h"

namespace gridman {

void runEditingEntry(const char* path, const std::function<void(GridHeader& grid)>& tool) noexcept {
    runGateEntry(path, [&tool](GridHeader& opened) {
        for (GridHeader* listed : openGrids().all()) {
            if (!platform::isSameFile(listed->gridPath, opened.gridPath)) continue;
            closeGateGrid(opened);
            return tool(*listed);
        }
        tool(opened);
    });
}

}  // namespace gridman
