#include "ui/interpolation/regions/area_column.h"

#include <QScopeGuard>

#include "platform/text.h"
#include "ui/frame/session/host_tables.h"
#include "ui/frame/session/map_place.h"
#include "ui/frame/session/messages.h"
#include "ui/frame/session/session.h"

namespace gridman {
namespace {

using platform::hostName;
using platform::hostText;

bool mayCloseTable() {
    return confirm("The point table will be closed temporarily.\nPress OK to continue or Cancel to abort.");
}

std::string alteration(const std::string& table, const std::string& change) {
    return "Set progressbars off Alter Table " + hostText(table) + " (" + change + ") Set progressbars on";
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
    runQuietStatement(alteration(column.table, "Add " + hostName(column.name) + " Float"));
    auto takeBack = qScopeGuard([&] {
        runGuarded("The area column could not be removed: ", [&] {
            // A table that is opened again may get another name, and the host may have failed to open it.
            if (!findHostTable(path)) HostDispatch.openTable(path);
            const HostTable reopened(findHostTable(path).value_or(0));
            runQuietStatement(alteration(reopened.text(TableInfo::Name), "Drop " + hostName(column.name)));
        });
    });

    // A host that leaves out deleted rows as it alters a table has renumbered the others.
    if (table.integer(TableInfo::RowCount) != rowsBefore) outcome = rebuild(network, column.table);
    if (outcome == RunOutcome::Done) outcome = fill(column, network, boundary);
    if (outcome != RunOutcome::Done) return outcome;
    takeBack.dismiss();
    HostDispatch.run("Browse * from TableInfo(0,1)");
    return outcome;
}

}  // namespace gridman
