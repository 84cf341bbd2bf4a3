#include <vector>

#include "engines/analysis/demograph/operation.h"
#include "engines/analysis/demograph/overlay_grid.h"
#include "gridfile/input_guard.h"
#include "platform/numbers.h"

namespace demograph {
namespace {

/// Enough for any count, and few enough to drop the rounding of the sums.
constexpr int sumDigits = 15;
constexpr double spreadPercent = 55;

struct RowSum {
    int row;
    double sum;
};

/// The clause of the system that both tables are in.
std::string commonClause(const std::string& updatePath, const std::string& dataPath) {
    std::string clause = analysis::clauseOfTable(tabrix::Table::open(updatePath));
    const std::string dataClause = analysis::clauseOfTable(tabrix::Table::open(dataPath));
    require(spatial::IsCoordSysLatLong(clause.c_str()) == 0, status::ERR_LATLONG, updatePath);
    require(spatial::luDoCoordSysMatchNoBounds(clause.c_str(), dataClause.c_str()) != 0, status::ERR_COORDSYS_MISMATCH,
            dataPath);
    return clause;
}

/// From the last row to the first. The regions are laid over the very cells that hold the values: on a lattice of their
/// own they would lose those along their outer edge.
std::vector<RowSum> sumsOfRegions(analysis::RegionTable targets, OverlayGrid& grid, platform::Progress& progress) {
    const int rowCount = targets.table().rowCount();
    std::vector<RowSum> sums;
    for (int row = rowCount; row >= 1; --row) {
        const std::vector<geometry::Ring> rings = targets.readRings(row);
        if (!rings.empty()) sums.push_back({row, grid.take(rings)});
        stopUnless(progress.report(rowCount - row + 1, rowCount));
    }
    require(!sums.empty(), spatial::status::noRegion, targets.table().path());
    return sums;
}

void requireNumericColumn(const tabrix::Table& table, int column) {
    requireColumn(table, column);
    const tabrix::TbxlFieldInfo field = table.fields()[column - 1];
    require(tabrix::IsNumericKind(tabrix::fieldTypeOf(field)), spatial::status::columnNotNumeric, field.name);
}

}  // namespace

LuErrorCode luPolygonOverlay(const char* updateTable, const char* dataTable, int valueColumn, int targetColumn,
                             double xmin, double ymin, double xmax, double ymax, double cellSize,
                             ProgressCallback callback) {
    return spatial::runOperation([&] {
        const std::string updatePath = spatial::tablePathOf(updateTable);
        const std::string dataPath = spatial::tablePathOf(dataTable);
        const std::string clause = commonClause(updatePath, dataPath);
        gridfile::refuseToReplace(updatePath, dataPath);
        requireNumericColumn(tabrix::Table::open(updatePath), targetColumn);

        platform::Progress progress(callback);
        analysis::RegionTable data(dataPath, clause);
        OverlayGrid grid(data, {valueColumn, {{xmin, ymin}, {xmax, ymax}}, cellSize, overlaySliverThreshold}, progress,
                         spreadPercent);
        progress.setStage(spreadPercent, 100);
        const std::vector<RowSum> sums = sumsOfRegions({updatePath, clause}, grid, progress);

        tabrix::Table table = tabrix::Table::open(updatePath, tabrix::updateMode);
        for (auto next = sums.rbegin(); next != sums.rend(); ++next)
            table.setValue(next->row, targetColumn,
                           platform::leadingReal(platform::formatGeneral(next->sum, sumDigits)));
        table.close();
    });
}

}  // namespace demograph
