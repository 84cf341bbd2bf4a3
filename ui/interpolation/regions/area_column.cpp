#include "ui/interpolation/regions/area_column.h"

#include <QScopeGuard>

#include "platform/text.h"
#include "ui/frame/host/host_dispatch.h"
#include "ui/frame/host/host_table.h"
#include "ui/frame/host/map_place.h"
#include "ui/frame/session/messages.h"
#include "ui/frame/session/session.h"

namespace gridman {
namespace {

using platform::hostName;

bool mayCloseTable() {
    return confirm("The point table will be closed temporarily.\nPress OK to continue or Cancel to abort.");
}

RunOutcome fill(const AreaColumn& column, const PointNetwork& network, const RegionFile& boundary) {
    const MapPlace place(HostTable(column.table).text(TableInfo::Path));
    platform::HostSession session(HostDispatch);
    session.closeTable(column.table);
    const RunOutcome outcome = network.writeAreas(column.hull, boundary);
    session.restore();
    place.putBack();
    return outcome;
}

RunOutcome rebuild(PointNetwork& network, const std::string& table) {
    PointInput points;
    return points.read(numberedPointsOf(table)) ? network.build(points) : RunOutcome::Failed;
}

}  // namespace

RunOutcome addAreaColumn(const AreaColumn& column, const PointInput& points, const RegionFile& boundary) {
    PointNetwork network;
    RunOutcome outcome = network.build(points);
    if (outcome != RunOutcome::Done) return outcome;
    if (!mayCloseTable()) return RunOutcome::Failed;

    const HostTable table(column.table);
    const std::string path(platform::trimmed(table.text(TableInfo::Path)));
    const int rowsBefore = table.integer(TableInfo::RowCount);
    table.alter("Add " + hostName(column.name) + " Float");
    auto takeBack = qScopeGuard([&] {
        runGuarded("The area column could not be removed: ", [&] {
            // A table that is opened again may get another name, and the host may have failed to open it.
            if (!findHostTable(path)) HostDispatch.openTable(path);
            HostTable(findHostTable(path).value_or(0)).alter("Drop " + hostName(column.name));
        });
    });

    // A host that leaves out deleted rows as it alters a table has renumbered the others.
    if (table.integer(TableInfo::RowCount) != rowsBefore) outcome = rebuild(network, column.table);
    if (outcome == RunOutcome::Done) outcome = fill(column, network, boundary);
    if (outcome != RunOutcome::Done) return outcome;
    takeBack.dismiss();
    HostTable::newest().browse();
    return outcome;
}

}  // namespace gridman
