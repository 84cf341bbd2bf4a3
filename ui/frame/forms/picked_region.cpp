#include "ui/frame/forms/picked_region.h"

#include <algorithm>

#include "platform/ui/app.h"
#include "ui/frame/host/host_commands.h"
#include "ui/frame/host/host_table.h"
#include "ui/frame/session/messages.h"

namespace gridman {
namespace {

bool isSimpleRegion(const HostRow& row) {
    const HostObject object = HostObject::ofRow(row);
    return object.kind() == "Region" && object.partCount() == 1;
}

bool hasFile(const std::string& table) {
    return !table.starts_with("Cosmetic") && !table.starts_with("Query") && HostTable(table).kind() == TableKind::Base;
}

}  // namespace

RegionFile copyOfRegion(const HostRow& region, const std::string& coordSys) {
    TemporaryTable copy;
    const HostQuery itsRow(HostTable(region.table), "*", "RowID = " + std::to_string(region.row));
    itsRow.table().commitAs(copy.name(), coordSys);
    return {copy.path(), 1, std::move(copy)};
}

void beginPick(PickWaiter waiter, std::function<void()> continuation) {
    PickPending.clearAll();
    enablePickTool();
    chooseMapTool(MapTool::Pick);
    PickPending.set(waiter, std::move(continuation));
}

void endPick(PickWaiter waiter) {
    PickPending.clear(waiter);
    disablePickTool();
}

bool isOpenMeanwhile(const std::string& output) {
    const bool isOpen = findHostTable(output).has_value();
    if (isOpen) notice("A table using that filename is already open", platform::ui::toQt(output));
    return isOpen;
}

std::optional<HostRow> simpleRegionAmong(std::span<const HostRow> objects) {
    const auto found = std::ranges::find_if(objects, isSimpleRegion);
    if (found != objects.end()) return *found;
    notice("Please select a simple Region object");
    return {};
}

std::optional<RegionFile> fileOf(const HostRow& region, const std::string& coordSys) {
    const HostTable table(region.table);
    if (!hasFile(region.table) || (!coordSys.empty() && table.text(TableInfo::CoordSys) != coordSys)) {
        return copyOfRegion(region, coordSys);
    }
    if (!table.is(TableInfo::HasUnsavedEdits)) return RegionFile{table.text(TableInfo::Path), region.row, {}};

    // Saving renumbers the rows behind deleted ones, so the object is copied first.
    RegionFile copy = copyOfRegion(region, coordSys);
    if (!saveEdits(table, coordSys)) return {};
    return copy;
}

}  // namespace gridman
