#include "ui/analysis/statistics/overlay_run.h"

#include <QScopeGuard>
#include <algorithm>
#include <cmath>

#include "engines/analysis/demograph/luDemograph.h"
#include "gridfile/format/clause_bounds.h"
#include "platform/named_column.h"
#include "platform/path.h"
#include "platform/ui/app.h"
#include "ui/analysis/statistics/side_table.h"
#include "ui/frame/forms/column_run.h"
#include "ui/frame/forms/input_table.h"
#include "ui/frame/forms/output_name.h"
#include "ui/frame/host/coordinates.h"
#include "ui/frame/host/host_dispatch.h"
#include "ui/frame/host/host_table.h"
#include "ui/frame/session/engines.h"
#include "ui/frame/session/messages.h"
#include "ui/frame/session/recent_tables.h"
#include "ui/frame/session/session.h"

namespace gridman {
namespace {

constexpr const char* engineFile = "luDemoGraph.DLL";

/// The data table as a file in the update table's coordinate system.
struct OverlayData {
    InputTable file;
    std::string clause;
    int column;
};

/// The update table's system for a copy of the data. A table holds nothing beyond its bounds, and those of the update
/// table need not reach as far as the data.
std::string clauseForCopy(const HostTable& update, const HostTable& data) {
    const std::string clause = update.text(TableInfo::CoordSys);
    if (!gridfile::isNonEarth(clause)) return gridfile::withoutBounds(clause);
    useCoordSysOf(update);
    QRectF extent = data.extent();
    const double margin = std::max(extent.width(), extent.height()) / 100;
    extent.adjust(-margin, -margin, margin, margin);
    return gridfile::withBounds(clause, {extent.left(), extent.top(), extent.right(), extent.bottom()});
}

std::optional<OverlayData> prepareData(const OverlayJob& job) {
    const HostTable update(job.updateTable);
    const HostTable data(job.dataTable);
    const std::string updateClause = gridfile::withoutBounds(update.text(TableInfo::CoordSys));
    const std::string dataClause = data.text(TableInfo::CoordSys);
    if (EngineBindings.luDoCoordSysMatch(updateClause.c_str(), gridfile::withoutBounds(dataClause).c_str()) != 0) {
        std::optional<InputTable> file = prepareWholeTable(job.dataTable);
        if (!file) return {};
        const int column = file->columnNamed(data, job.dataColumn);
        return OverlayData{std::move(*file), dataClause, column};
    }
    const std::string copyClause = clauseForCopy(update, data);
    const int column = data.columnNumber(job.dataColumn);
    TemporaryTable copy;
    data.commitAs(copy.path(), copyClause);
    return OverlayData{{copy.path(), {}, std::move(copy)}, copyClause, column};
}

bool writeProblemTable(const EngineLibrary& engine, const OverlayData& data, double cellSize, const std::string& path) {
    if (!engine) return false;
    auto* list = platform::findModule(engineFile).proc<decltype(demograph::luPolygonsException)>("luPolygonsException");
    if (!list) notice("Error finding luExceptionTable");
    return list && RunOutcome::Done == runEngine("Creating Exception Table", [&] {
                       return list(data.file.path.c_str(), path.c_str(), data.clause.c_str(), data.column, data.column,
                                   cellSize, demograph::overlaySliverThreshold, luUpdateProgress);
                   });
}

/// Whether the engine will take the table, as far as can be told before it gets a new column.
bool canBeUpdated(const HostTable& table) {
    std::int32_t unit = 0;
    EngineBindings.luGetUnitsNumFromCoordSys(table.text(TableInfo::CoordSys).c_str(), &unit);
    if (unit == platform::unit::degree) return succeeded(demograph::status::ERR_LATLONG);
    return succeeded(EngineBindings.luCanTBXLOpenTable(table.text(TableInfo::Path).c_str()));
}

bool mayChange(const OverlayJob& job) {
    using platform::ui::toQt;
    const QString loss = TranslateText("The column \"%1\" of \"%2\" gets new values and loses those that it has.");
    return confirm((job.addsColumn ? "" : loss.arg(toQt(job.updateColumn), toQt(job.updateTable)) + "\n\n") +
                   TranslateText("The update table will be closed temporarily.") + '\n' +
                   TranslateText("Press OK to continue or Cancel to abort."));
}

/// The diagonal of what the table holds, in its own unit.
double diagonalOf(const HostTable& table) {
    useCoordSysOf(table);
    const QRectF extent = table.extent();
    return std::hypot(extent.width(), extent.height());
}

}  // namespace

std::optional<int> countProblemRegions(const OverlayJob& job) {
    const EngineLibrary engine(engineFile);
    const std::optional<OverlayData> data = engine ? prepareData(job) : std::nullopt;
    const SideTable problems;
    if (!data || !writeProblemTable(engine, *data, job.cellSize, problems.path())) return {};
    HostDispatch.openTable(problems.path());
    const int count = HostTable::newest().integer(TableInfo::RowCount);
    HostTable::newest().close();
    return count;
}

bool runOverlay(const OverlayJob& job) {
    const HostTable update(job.updateTable);
    const HostTable source(job.dataTable);
    if (!saveEdits(update) || !saveEdits(source)) return false;
    if (!canBeUpdated(update)) return false;
    const std::optional<OverlayData> data = prepareData(job);
    if (!data) return false;

    std::string problemTable = platform::replaceExtension(data->file.path, "") + "_problems.tab";
    const bool mayBeTheUsers = job.makesProblemTable && !data->file.copy;
    if (mayBeTheUsers && CheckOutputFileName(problemTable, "tab", TableOf::Rows) != OutputCheck::Usable) return false;

    const EngineLibrary engine(engineFile);
    auto* overlay = engine.find<decltype(demograph::luPolygonOverlay)>("luPolygonOverlay");
    if (!overlay || (!job.fillsOwnCopy && !mayChange(job))) return false;

    useCoordSysOf(update);
    const QRectF extent = source.extent();
    noteWorkOn(source);
    ColumnRun run(update);
    if (job.addsColumn) run.add({{job.updateColumn}});
    const int column = platform::columnNamed(job.updateColumn);
    const RunOutcome outcome = run.fill([&](const std::string& updatePath) {
        return runEngine("Creating Grid", [&] {
            return overlay(updatePath.c_str(), data->file.path.c_str(), data->column, column, extent.left(),
                           extent.top(), extent.right(), extent.bottom(), job.cellSize, luUpdateProgress);
        });
    });
    if (outcome != RunOutcome::Done) return false;
    if (job.makesProblemTable && writeProblemTable(engine, *data, job.cellSize, problemTable))
        HostDispatch.openAndMap(problemTable);
    run.table().browse();
    return true;
}

bool runOverlayOnCopy(OverlayJob job, const std::string& coordSys) {
    const HostTable original(job.updateTable);
    if (!saveEdits(original)) return false;
    const std::string stem = platform::replaceExtension(original.filePath(), "");
    std::optional<std::string> path = freeOutputName(stem + "_projected.tab");
    if (CheckOutputFileName(*path, "tab", TableOf::Rows) != OutputCheck::Usable) {
        path = chooseOutputTable(*path, "Save Copy of Table As", TableOf::Rows);
        if (!path) return false;
    }
    original.commitAs(*path, coordSys);
    HostDispatch.openTable(*path);
    bool isFilled = false;
    const auto dropUnfilled = qScopeGuard([&] {
        if (isFilled) return;
        runGuarded("The copy could not be removed: ", [&] {
            if (const std::optional<int> copy = findHostTable(*path)) HostTable(*copy).drop();
        });
    });
    const HostTable copy = HostTable::newest();
    job.updateTable = copy.text(TableInfo::Name);
    job.fillsOwnCopy = true;
    job.cellSize *= diagonalOf(copy) / diagonalOf(original);  // it was in degrees
    isFilled = runOverlay(job);
    return isFilled;
}

}  // namespace gridman
