#include "ui/interpolation/modelling/huff_run.h"

#include "engines/estimators/interp/luInterp.h"
#include "ui/frame/forms/picked_region.h"
#include "ui/frame/host/host_dispatch.h"
#include "ui/frame/host/host_object.h"
#include "ui/frame/host/host_table.h"
#include "ui/frame/session/messages.h"
#include "ui/frame/session/session.h"

namespace gridman {
namespace {

/// The row of the table's first point under the click.
std::optional<int> siteUnderClick(const std::string& tableName) {
    const std::string table = HostTable(tableName).token();
    for (const HostRow& object : objectsUnderClick()) {
        if (object.table == table && HostObject::ofRow(object).kind() == "Point") return object.row;
    }
    return {};
}

/// The number that a row has in a copy of its table, which leaves out the deleted rows.
int rowInCopy(const HostTable& table, int row) {
    const HostQuery upToIt(table, "*", "RowID <= " + std::to_string(row));
    return upToIt.table().integer(TableInfo::RowCount);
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
