#include "ui/interpolation/modelling/huff_run.h"

#include <QScopeGuard>

#include "engines/estimators/interp/luInterp.h"
#include "ui/frame/forms/picked_region.h"
#include "ui/frame/session/host_tables.h"
#include "ui/frame/session/messages.h"
#include "ui/frame/session/session.h"

namespace gridman {
namespace {

/// The row of the table's first point under the click.
std::optional<int> siteUnderClick(const std::string& table) {
    const std::string name = platform::hostName(table);
    const int objectCount = searchUnderClick();
    for (int number = 1; number <= objectCount; ++number) {
        const std::string info = "SearchInfo(" + std::to_string(number);
        if (HostDispatch.eval(info + ",1)") != table) continue;
        const int row = HostDispatch.evalInteger(info + ",2)");
        HostDispatch.run("Fetch rec " + std::to_string(row) + " from " + name);
        if (HostDispatch.eval("str$(" + name + ".obj)") == "Point") return row;
    }
    return {};
}

/// The number that a row has in a copy of its table, which leaves out the deleted rows.
int rowInCopy(const HostTable& table, int row) {
    HostDispatch.run("select * from " + table.token() + " where RowID <= " + std::to_string(row) +
                     R"( into "luCos" noselect)");
    const auto close = qScopeGuard([] { HostDispatch.tryRun("Close Table luCos"); });
    return HostTable("luCos").integer(TableInfo::RowCount);
}

void HuffModelPointPicked(const PointChoice& choice, const HuffRun& run) {
    if (!siteUnderClick(choice.table) || isOpenMeanwhile(run.output)) return;
    // The user has had the table to themselves, so it is read anew. Saving it may renumber its rows.
    const HostTable table(choice.table);
    if (!saveEdits(table)) return;
    const std::optional<int> row = siteUnderClick(choice.table);
    if (!row) return;
    endPick(PickWaiter::HuffModel);

    PointInput sites(tooFewSites);
    if (!sites.read(choice)) return;
    const InputTable& source = sites.source();
    const int rowRead = source.copy ? rowInCopy(table, *row) : *row;
    std::int32_t site = 0;
    const LuErrorCode status = EngineBindings.luGetRowID3DPointFile(source.path.c_str(), source.columns.value, rowRead,
                                                                    choice.ignoresZero ? -1 : 0, &site);
    if (succeeded(status) && runHuffModel(sites, run, site) == RunOutcome::Done) HostDispatch.openAndMap(run.output);
}

}  // namespace

RunOutcome runHuffModel(const PointInput& sites, const HuffRun& run, int site) {
    return runEngine<decltype(interp::luHuffModel)>(
        "luInterp.dll", "luHuffModel", "Creating Huff Model", [&](auto* luHuffModel) {
            return luHuffModel(sites.PointFileName().c_str(), run.output.c_str(), run.cellSize, run.searchRadius,
                               run.decay, run.displayRadius, run.distanceMode, run.attractiveness, site,
                               luUpdateProgress);
        });
}

void waitForSite(const PointChoice& sites, const HuffRun& SavedHuffRun) {
    notice("Use the Pick Tool to Select One Site");
    beginPick(PickWaiter::HuffModel, [sites, SavedHuffRun] {
        runGuarded("Error in Huff Model: ", [&] { HuffModelPointPicked(sites, SavedHuffRun); });
    });
}

}  // namespace gridman
