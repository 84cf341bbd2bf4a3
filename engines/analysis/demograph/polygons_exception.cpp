/*
 * Writes a table of the polygons whose compactness or net area falls below a limit. A region is
 * split into its polygons and each is judged alone, so one region can give several rows or none. A
 * row carries the polygon's own rings, the name of its region and a mark for each limit it misses.
 * The writer is finished only after the last progress report, so a cancelled run leaves before
 * that.
 */
#include <algorithm>

#include "engines/analysis/demograph/operation.h"
#include "engines/analysis/demograph/overlay_polygon.h"
#include "engines/analysis/region_table.h"
#include "gridfile/input_guard.h"
#include "platform/numbers.h"

namespace demograph {
namespace {

using tabrix::FieldType;
using tabrix::makeFieldInfo;

constexpr int idWidth = 32;
constexpr std::uint32_t warningRed = 0xE03020;

/// An area cut, not rounded, to five digits; five decimals below 1, and one from 100,000 on.
double shortened(double area) {
    // Single precision and five decimals first turn 123.44999999 back into 123.45, where cutting
    // alone would give 123.44. Then 1234567.25 has its point at 7 and keeps one decimal:
    // 1234567.2.
    const std::string text = platform::formatFixed(gridfile::roundedToSingle(area), 5);
    const std::size_t point = text.find('.');
    const std::size_t decimals = text.starts_with("0.") ? 5 : point < 6 ? 5 - point : 1;
    return platform::leadingReal(text.substr(0, point + 1 + decimals));
}

}  // namespace

LuErrorCode luPolygonsException(const char* table, const char* output, const char* coordSys, int valueColumn,
                                int nameColumn, double cellSize, double sliverThreshold, ProgressCallback callback) {
    return spatial::runOperation([&] {
        const std::string input = spatial::tablePathOf(table);
        const std::string path = spatial::tablePathOf(output);
        gridfile::refuseToReplace(path, input);
        requireCellSize(cellSize);
        analysis::RegionTable regions(input, spatial::textOf(coordSys));
        // Called for its refusal of a missing column; the result is not needed.
        fieldOfColumn(regions.table(), valueColumn);
        // The name column is numbered one past its place, so 3 means the second column and
        // anything below 2 the first.
        const int idField = fieldOfColumn(regions.table(), std::max(regions.table().fieldMeantBy(nameColumn), 2) - 1);

        tabrix::RowWriter problems(
            path, {{makeFieldInfo("ID", FieldType::Char, idWidth), makeFieldInfo("Area", FieldType::Float),
                    makeFieldInfo("Sliver", FieldType::Char, 1), makeFieldInfo("Small", FieldType::Char, 1)},
                   regions.system()});
        platform::Progress progress(callback);
        const int rowCount = regions.table().rowCount();
        for (int row = 1; row <= rowCount; ++row) {
            for (const OverlayPolygon& polygon : polygonsOf(regions.readRings(row))) {
                const bool isSliver = polygon.compactness < sliverThreshold;
                // With cells of 20 the limit is 400.
                const bool isSmall = polygon.netArea < cellSize * cellSize;
                if (!isSliver && !isSmall) continue;
                const std::string id = regions.table().text(idField);
                addRegionRow(
                    problems,
                    {tabrix::CutText(id, idWidth), shortened(polygon.netArea), isSliver ? "1" : "", isSmall ? "1" : ""},
                    polygon.rings, warningRed);
            }
            stopUnless(progress.report(row, rowCount));
        }
        problems.finish();
    });
}

}  // namespace demograph
