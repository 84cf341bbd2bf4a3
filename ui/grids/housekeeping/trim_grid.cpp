#include "ui/grids/housekeeping/trim_grid.h"

#include <algorithm>

#include "platform/path.h"
#include "ui/frame/forms/output_name.h"
#include "ui/frame/forms/start_folder.h"
#include "ui/frame/session/engines.h"
#include "ui/frame/session/gate_grid.h"
#include "ui/frame/session/messages.h"
#include "ui/frame/session/session.h"

namespace gridman {
namespace {

bool isRegion(const PickedRegion& object) {
    const std::string table = platform::hostName(object.table);
    HostDispatch.run("Fetch Rec " + std::to_string(object.row) + " from " + table);
    return HostDispatch.eval("str$(" + table + ".obj)") == "Region";
}

std::optional<PickedRegion> firstSelectedRegion() {
    const int count = HostDispatch.evalInteger("SelectionInfo (3)");
    if (count == 0) return {};
    const std::string table = HostDispatch.eval("SelectionInfo (2)");
    for (int row = 1; row <= count; ++row) {
        if (isRegion({table, row})) return PickedRegion{table, row};
    }
    return {};
}

bool isStillOpen(const GridHeader* grid) {
    return openGrids().rowOf(grid) >= 0 || std::ranges::count(gateGrids(), grid) > 0;
}

void trimToClickedRegion(GridHeader& grid) {
    const int count = searchUnderClick();
    for (int number = 1; number <= count; ++number) {
        const std::string info = "SearchInfo(" + std::to_string(number);
        const PickedRegion object{HostDispatch.eval(info + ",1)"), HostDispatch.evalInteger(info + ",2)")};
        if (isRegion(object))
            return trimGrid(grid, object, platform::replaceExtension(grid.tablePath, "") + "_Trim.tab");
    }
    if (count > 0) notice("Please select a Region object.");
}

}  // namespace

void trimGrid(GridHeader& grid, const PickedRegion& region, const std::string& proposal) {
    const std::optional<std::string> output = chooseOutputTable(proposal, "Save Trimmed Grid As", TableOf::Grid);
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

/// The map tool: trims the current grid to the region that was just clicked.
LU_EXPORT void callGridTrim() {
    using namespace gridman;
    runEntry("Error in Trim Grid: ", [] {
        if (CurrentGrid()) trimToClickedRegion(*CurrentGrid());
    });
}
