#include "ui/interpolation/regions/area_column.h"

#include "ui/frame/forms/column_run.h"
#include "ui/frame/session/messages.h"

namespace gridman {
namespace {

bool mayCloseTable() {
    return confirm("The point table will be closed temporarily.\nPress OK to continue or Cancel to abort.");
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
    if (!mayCloseTable()) return RunOutcome::Cancelled;

    const HostTable table(column.table);
    const int rowsBefore = table.integer(TableInfo::RowCount);
    ColumnRun run(table);
    run.add({{column.name}});
    // A host that leaves out deleted rows as it alters a table has renumbered the others.
    if (run.table().integer(TableInfo::RowCount) != rowsBefore) outcome = rebuild(network, column.table);
    if (outcome == RunOutcome::Done) {
        outcome = run.fill([&](const std::string&) { return network.writeAreas(column.name, column.hull, boundary); });
    }
    if (outcome == RunOutcome::Done) run.table().browse();
    return outcome;
}

}  // namespace gridman
