#include <ranges>
#include <vector>

#include "engines/analysis/common_lattice.h"
#include "engines/analysis/demograph/operation.h"
#include "engines/analysis/demograph/overlay_grid.h"
#include "gridfile/input_guard.h"
#include "platform/numbers.h"
#include "tables/column_update.h"
#include "tables/table_state.h"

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

tabrix::TbxlFieldInfo numericColumn(const tabrix::Table& table, int column) {
    const tabrix::TbxlFieldInfo field = table.fields()[fieldOfColumn(table, column) - 1];
    require(tabrix::IsNumericKind(tabrix::fieldTypeOf(field)), spatial::status::columnNotNumeric, field.name);
    return field;
}

/// The column to be filled, and its table as it was when the numbers of rows and columns were those of the run.
struct Target {
    Target(const std::string& path, int number) : Target(tabrix::Table::open(path), number) {}
    Target(const tabrix::Table& table, int number) : column(numericColumn(table, number)), state(table.state()) {}

    tabrix::TbxlFieldInfo column;
    tabrix::TableState state;
};

/// The part of an extent that the regions of a table reach, with a cell to spare for what rounding moves.
geometry::Box partWithin(const geometry::Box& extent, analysis::RegionTable regions, double cellSize,
                         platform::Progress& progress) {
    geometry::Box reach;
    for (int row = 1; row <= regions.table().rowCount(); ++row) {
        for (const geometry::Ring& ring : regions.readRings(row)) reach = reach.joinedWith(geometry::Box::around(ring));
        stopUnless(progress.keepAlive());
    }
    require(reach.width() >= 0, spatial::status::noRegion, regions.table().path());
    const std::optional<geometry::Box> part = analysis::sharedPart(extent, reach.grownBy(cellSize));
    require(part.has_value(), status::nothingInExtent);
    return *part;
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
        const Target target(updatePath, targetColumn);

        platform::Progress progress(callback);
        analysis::RegionTable data(dataPath, clause);
        geometry::Box extent{{xmin, ymin}, {xmax, ymax}};
        // Districts of a whole nation in cells for a town: only those around the town are needed.
        if (cellSize > 0 && !OverlayGrid::hasRoomFor(extent, cellSize))
            extent = partWithin(extent, {updatePath, clause}, cellSize, progress);
        OverlayGrid grid(data, {valueColumn, extent, cellSize, overlaySliverThreshold}, progress, spreadPercent);
        progress.setStage(spreadPercent, 100);
        std::vector<RowSum> sums = sumsOfRegions({updatePath, clause}, grid, progress);
        for (auto& [row, sum] : sums) {
            sum = platform::leadingReal(platform::formatGeneral(sum, sumDigits));
            if (tabrix::hasRoomFor(target.column, sum)) continue;
            const std::string place = std::string(target.column.name) + ", row " + std::to_string(row);
            throw gridfile::StatusError(status::sumTooLarge, place + ": " + platform::formatExact(sum));
        }

        tabrix::ColumnUpdate update(updatePath, [&](const tabrix::Table& table) {
            // Where another program has saved meanwhile, the numbers may be those of other rows, or of another column.
            if (table.state() != target.state) throw tabrix::TableError(tabrix::error::changedMeanwhile, table.path());
            return std::vector{fieldOfColumn(table, targetColumn)};
        });
        for (const auto& [row, sum] : std::views::reverse(sums)) update.setValue(row, sum);
        update.finish();
    });
}

}  // namespace demograph
