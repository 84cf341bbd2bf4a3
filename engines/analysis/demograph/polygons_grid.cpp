/*
 * Spreads the values of regions over the cells of a grid and writes it as a grid file of
 * single-precision numbers. OverlayGrid does the spreading and keeps each row as stretches of one
 * value. Two passes follow: describeValues finds the range and sets the colours, then writeCells
 * expands the stretches to full rows on several threads. The first pass converts every stretch
 * with cellOf, so a value out of range ends the run before any cell is written.
 */
#include <algorithm>
#include <array>

#include "engines/analysis/demograph/operation.h"
#include "engines/analysis/demograph/overlay_grid.h"
#include "gridfile/input_guard.h"
#include "platform/parallel.h"
#include "platform/text.h"
#include "spatial/grid_history.h"

namespace demograph {
namespace {

constexpr const char* description = "Regions Grid";
// Progress up to here belongs to the spreading, the rest to the writing.
constexpr double spreadPercent = 70;

/// From green through yellow to brown.
constexpr gridfile::Rgb stopColours[] = {{0, 146, 0},    {0, 209, 0},    {108, 240, 0},
                                         {223, 240, 10}, {223, 197, 56}, {203, 159, 94}};

float cellOf(const StretchRow::Stretch& stretch) {
    // The null value is a large negative number, so its negation bounds both signs. NaN fails the
    // comparison too and is refused.
    require(std::abs(stretch.value) < -gridfile::nullValue, status::outsideZRange);
    return float(stretch.value);
}

void describeValues(gridfile::GridCreation& output, const OverlayGrid& grid, const std::string& column) {
    gridfile::ValueRange range;
    for (const StretchRow& row : grid.rows())
        for (const StretchRow::Stretch& stretch : row.stretches())
            range.include({cellOf(stretch), cellOf(stretch), false});
    output.setRange(range.lo, range.hi, gridfile::GridUnitCode::Metres, column);

    std::vector<gridfile::ColourInflection> stops;
    for (const gridfile::Rgb colour : stopColours) {
        // The number of stops so far serves as the index of the next. With six colours the shares
        // run from 0 to 5/6, so the last colour begins below the maximum: for values from 1 to 5
        // the fourth stop stands at 3.
        const double share = double(stops.size()) / std::size(stopColours);
        stops.push_back({float(std::lerp(range.lo, range.hi, share)), colour.red, colour.green, colour.blue});
    }
    output.setInflections(stops);
    output.header().flags |= gridfile::gridFlag::cellValue;  // between two regions lies no third value
}

void writeCells(gridfile::GridCreation& output, const OverlayGrid& grid, platform::Progress& progress) {
    const auto columns = std::size_t(grid.lattice().ncols);
    // About 131,000 cells for each share of the work: 132 rows at 1000 columns. The added 1 keeps
    // the grain above zero when a row is longer than that.
    const std::size_t grain = (std::size_t{1} << 17) / columns + 1;
    std::vector<std::vector<float>> buffers(platform::workerCount());
    stopUnless(platform::parallelFor(grid.rows().size(), grain, progress, [&](platform::Share share) {
        std::vector<float>& cells = buffers[share.worker];
        // A worker uses its buffer again for later shares, so the cells of the previous one must
        // be set back to null. The size also fits a shorter last share.
        cells.assign((share.end - share.begin) * columns, gridfile::nullValue);
        for (std::size_t row = share.begin; row < share.end; ++row) {
            float* const west = &cells[(row - share.begin) * columns];
            for (const StretchRow::Stretch& stretch : grid.rows()[row].stretches())
                std::fill(west + stretch.first, west + stretch.end, cellOf(stretch));
        }
        // Shares have no row in common, so the order in which the workers write does not matter.
        output.writeRows(int(share.begin), cells);
    }));
}

}  // namespace

LuErrorCode luPolygonsGrid(PolygonsGridParams parameters) {
    return spatial::runOperation([&] {
        const std::string input = spatial::tablePathOf(parameters.tablePath);
        const std::string path = spatial::tablePathOf(parameters.outputPath);
        const std::string clause = spatial::textOf(parameters.coordSys);
        gridfile::refuseToReplace(path, input);

        platform::Progress progress(parameters.progress);
        analysis::RegionTable regions(input, clause);
        const geometry::Box extent{{parameters.xmin, parameters.ymin}, {parameters.xmax, parameters.ymax}};
        const OverlayGrid grid(regions,
                               {parameters.valueColumn, extent, parameters.cellSize, parameters.sliverThreshold},
                               progress, spreadPercent);

        // Columns are numbered from 1, the fields from 0.
        const std::string column(platform::fieldText(regions.table().fields()[parameters.valueColumn - 1].name));
        gridfile::GridCreation output({path, clause, grid.lattice(), gridfile::GridType::Continuous,
                                       gridfile::StorageKind::Codes32, description});
        describeValues(output, grid, column);
        progress.setStage(spreadPercent, 100);
        writeCells(output, grid, progress);
        spatial::GridHistory(description, {input})
            .add(spatial::text::AttributeColumnKey, column)
            .addReal(spatial::text::CellSizeKey, parameters.cellSize)
            .signInto(output);
        output.finish();
    });
}

}  // namespace demograph
