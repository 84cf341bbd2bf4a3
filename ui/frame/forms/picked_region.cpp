#include "ui/frame/forms/picked_region.h"

#include <QScopeGuard>

#include "platform/ui/app.h"
#include "ui/frame/session/host_tables.h"
#include "ui/frame/session/messages.h"
#include "ui/frame/session/session.h"

namespace gridman {
namespace {

bool isSimpleRegion(const PickedRegion& object) {
    const std::string table = platform::hostName(object.table);
    HostDispatch.run("Fetch rec " + std::to_string(object.row) + " from " + table);
    return HostDispatch.eval("str$(" + table + ".obj)") == "Region" &&
           HostDispatch.evalInteger("ObjectInfo(" + table + ".obj, 21)") == 1;
}

bool hasFile(const std::string& table) {
    return !table.starts_with("Cosmetic") && !table.starts_with("Query") && HostTable(table).kind() == TableKind::Base;
}

}  // namespace

RegionFile copyOfRegion(const PickedRegion& region, const std::string& coordSys) {
    const std::string inSystem = coordSys.empty() ? "" : platform::hostCoordSys(coordSys) + " ";
    TemporaryTable copy;
    HostDispatch.run("select * from " + platform::hostName(region.table) +
                     " where RowID = " + std::to_string(region.row) + R"( into "luCos" noselect )");
    const auto close = qScopeGuard([] { HostDispatch.tryRun("Close Table luCos"); });
    runQuietStatement(R"(set progressbars off Commit Table "luCos" as )" + platform::hostText(copy.name()) + " " +
                      inSystem + "set progressbars on");
    return {copy.path(), 1, std::move(copy)};
}

void beginPick(PickWaiter waiter, std::function<void()> continuation) {
    PickPending.clearAll();
    HostDispatch.run("Alter Button ID 1118 Enable ");
    HostDispatch.run("run menu command id 1118");
    PickPending.set(waiter, std::move(continuation));
}

void endPick(PickWaiter waiter) {
    PickPending.clear(waiter);
    HostDispatch.run("Alter Button ID 1118 Disable run menu command 1701");
}

bool isOpenMeanwhile(const std::string& output) {
    const bool isOpen = findHostTable(output).has_value();
    if (isOpen) notice("A table using that filename is already open", platform::ui::toQt(output));
    return isOpen;
}

int searchUnderClick() {
    HostDispatch.run("Set CoordSys window frontwindow()");
    return HostDispatch.evalInteger("SearchPoint (frontwindow() , CommandInfo(1) , CommandInfo(2) )");
}

std::optional<PickedRegion> simpleRegionAmong(int objectCount) {
    for (int number = 1; number <= objectCount; ++number) {
        const std::string info = "SearchInfo(" + std::to_string(number);
        const PickedRegion object{HostDispatch.eval(info + ",1)"), HostDispatch.evalInteger(info + ",2)")};
        if (isSimpleRegion(object)) return object;
    }
    notice("Please select a simple Region object");
    return {};
}

std::optional<RegionFile> fileOf(const PickedRegion& region, const std::string& coordSys) {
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
