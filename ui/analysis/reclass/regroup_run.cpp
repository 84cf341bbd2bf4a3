#include "ui/analysis/reclass/regroup_run.h"

#include <memory>

#include "ui/frame/session/engines.h"
#include "ui/frame/session/messages.h"

namespace gridman {
namespace {

using gridfile::GridHeader;

struct Canceller {
    void operator()(GridHeader* grid) const { EngineBindings.luCancelGridCreate(grid); }
};
using UnfinishedGrid = std::unique_ptr<GridHeader, Canceller>;

UnfinishedGrid createLike(const GridHeader& source, gridfile::StorageKind storage, const std::string& table) {
    const std::string description = std::string(source.description) + "Reclassed";
    GridHeader* grid = nullptr;
    const LuErrorCode status = EngineBindings.luCreateGrid(
        &grid, table.c_str(), source.coordSys, source.xmin, source.xmax, source.ymin, source.ymax, source.ncols,
        source.nrows, gridfile::GridType::Classified, storage, description.c_str());
    return UnfinishedGrid(status == 0 ? grid : nullptr);
}

/// `newNumbers` has an entry for every number that a cell can hold.
LuErrorCode renumberRows(const GridHeader& source, const std::vector<std::uint16_t>& newNumbers, GridHeader& output) {
    std::vector<std::uint16_t> cells(source.ncols);
    for (int row = 0; row < source.nrows; ++row) {
        if (luUpdateProgress(100 * row / std::max(source.nrows - 1, 1)) == 0) return gridfile::status::cancelled;
        if (const LuErrorCode status = EngineBindings.luReadGRCRow(&source, row, 0, source.ncols, cells.data()))
            return status;
        for (std::uint16_t& cell : cells) cell = newNumbers[cell];
        if (const LuErrorCode status = EngineBindings.luWriteGRCRow(&output, row, 0, source.ncols, cells.data()))
            return status;
    }
    return gridfile::status::ok;
}

}  // namespace

RunOutcome runRegrouping(const GridHeader& source, const RegroupPlan& plan, const std::string& table) {
    UnfinishedGrid output = createLike(source, plan.storage, table);
    if (!output) {
        notice("Error in create grid");
        return RunOutcome::Failed;
    }
    std::vector<std::uint16_t> newNumbers(UINT16_MAX + 1);
    for (const RegroupPlan::NewClass& made : plan.classes) {
        std::uint16_t number = 0;
        if (EngineBindings.luAddGRCDictItem(output.get(), &number, made.text.c_str(), 0.0, made.colour) != 0) {
            notice("Error adding class");
            return RunOutcome::Failed;
        }
        for (const std::uint16_t original : made.originals) newNumbers[original] = number;
    }
    return runEngine("Grid Reclass", [&] {
        const LuErrorCode status = renumberRows(source, newNumbers, *output);
        return status != 0 ? status : EngineBindings.luFinishGridCreate(output.release());
    });
}

}  // namespace gridman
