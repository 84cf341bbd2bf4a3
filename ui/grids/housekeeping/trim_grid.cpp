#include "ui/grids/housekeeping/trim_grid.h"

#include <algorithm>

#include "platform/path.h"
#include "ui/frame/forms/output_name.h"
#include "ui/frame/forms/start_folder.h"
#include "ui/frame/host/host_dispatch.h"
#include "ui/frame/host/host_table.h"
#include "ui/frame/session/engines.h"
#include "ui/frame/session/gate_grid.h"
#include "ui/frame/session/messages.h"
#include "ui/frame/session/session.h"

namespace gridman {
namespace {

bool isRegion(const HostRow& row) {
    return HostObject::ofRow(row).kind() == "Region";
}

std::optional<HostRow> firstSelectedRegion() {
    const int count = selectedRowCount();
    if (count == 0) return {};
    HostRow selected{selectedTable()};
    for (selected.row = 1; selected.row <= count; ++selected.row) {
        if (isRegion(selected)) return selected;
    }
    return {};
}

bool isStillOpen(const GridHeader* grid) {
    return openGrids().rowOf(grid) >= 0 || std::ranges::count(gateGrids(), grid) > 0;
}

void trimToClickedRegion(GridHeader& grid) {
    const std::vector<HostRow> objects = objectsUnderClick();
    if (objects.empty()) return;
    const auto region = std::ranges::find_if(objects, isRegion);
    if (region == objects.end()) return notice("Please select a Region object.");
    trimGrid(grid, *region, platform::replaceExtension(grid.tablePath, "") + "_Trim.tab");
}

}  // namespace

void trimGrid(GridHeader& grid, const HostRow& region, const std::string& proposal) {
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
    const std::optional<HostRow> region = firstSelectedRegion();
    if (!region) {
        return notice(
            "No polygon object selected",
            TranslateText(
                "Select a region. Or show its table on the map, choose Trim in the toolbar and click the region."));
    }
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
