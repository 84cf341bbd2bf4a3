#include "ui/host/session/gate_grid.h"

#include <bit>

#include "platform/ui/app.h"
#include "ui/host/session/engines.h"
#include "ui/host/session/messages.h"
#include "ui/host/session/session.h"

namespace gridman {
namespace {

std::vector<GridHeader*> grids;

}  // namespace

void runGateEntry(const char* path, const std::function<void(GridHeader& grid)>& tool) noexcept {
    GridHeader* grid = nullptr;
    runEntry({}, [&] {
        // Without a display handle the answer is the record's address.
        if (path) grid = std::bit_cast<GridHeader*>(EngineBindings.luOpenGrid(path, 0));
        if (!grid) return notice("Error in Open Grid.");
        grids.push_back(grid);
        grid->setCoordSysName(platform::ui::toAnsi(platform::ui::toQt(coordinateSystemName(grid->coordSys))));
        tool(*grid);
    });
    if (grid) closeGateGrid(*grid);
}

const std::vector<GridHeader*>& gateGrids() {
    return grids;
}

void closeGateGrid(GridHeader& grid) {
    if (std::erase(grids, &grid) == 0 || !EngineBindings.luCloseGrid) return;
    succeeded(EngineBindings.luCloseGrid(std::bit_cast<std::intptr_t>(&grid)));
}

std::string coordinateSystemName(std::string_view clause) {
    try {
        return HostDispatch.eval("CoordSysName$(" + platform::hostCoordSys(clause) + ")");
    } catch (const std::runtime_error&) {
        return "Not found in your projection file";
    }
}

}  // namespace gridman
