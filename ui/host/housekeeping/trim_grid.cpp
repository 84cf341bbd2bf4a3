#include "ui/host/housekeeping/trim_grid.h"

#include <algorithm>

#include "platform/path.h"
#include "ui/host/forms/output_name.h"
#include "ui/host/forms/start_folder.h"
#include "ui/host/session/engines.h"
#include "ui/host/session/gate_grid.h"
#include "ui/host/session/messages.h"
#include "ui/host/session/session.h"

namespace gridman {
namespace {

std::optional<PickedRegion> firstSelectedRegion() {
    const int count = HostDispatch.evalInteger("SelectionInfo (3)");
    if (count == 0) return {};
    const std::string table = platform::hostName(HostDispatch.eval("SelectionInfo (2)"));
    for (int row = 1; row <= count; ++row) {
        HostDispatch.run("Fetch Rec " + std::to_string(row) + " from " + table);
        if (HostDispatch.eval("str$(" + table + ".obj)") == "Region") return PickedRegion{table, row};
    }
    return {};
}

bool isStillOpen(const GridHeader* grid) {
    return openGrids().rowOf(grid) >= 0 || std::ranges::count(gateGrids(), grid) > 0;
}

}  // namespace

void trimGrid(GridHeader& grid, const PickedRegion& region, const std::string& proposal) {
    const std::optional<std::string> output = chooseOutputTable(proposal, "Save Trimmed Grid As");
    if (!output) return;
    const std::optional<RegionFile> file = fileOf(region);
    if (!file || !isStillOpen(&grid)) return;
    const RunOutcome outcome = runEngine("Trimming Grid", [&] {
        return EngineBindings.luTrimGrid(file->path.c_str(), file->row, &grid, output->c_str(), luUpdateProgress);
    });
    if (outcome == RunOutcome::Done) HostDispatch.openAndMap(*output);
}

void TrimGridToSelectedRegion(GridHeader& grid) {
    const std::optional<PickedRegion> region = firstSelectedRegion();
    if (!region) return notice("No polygon object selected");
    trimGrid(grid, *region, startFolder(grid.tablePath) + platform::splitPath(grid.tablePath).stem + "_trim.tab");
}

}  // namespace gridman

LU_EXPORT void callTrimGateMode(const char* path) {
    using namespace gridman;
    runEntry({}, [path] {
        if (const GateGrid grid = openGateGrid(path, "Error in Trim Grid.")) TrimGridToSelectedRegion(*grid);
    });
}
