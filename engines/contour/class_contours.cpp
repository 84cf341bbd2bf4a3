#include <algorithm>
#include <cstring>

#include "engines/contour/contour_table.h"
#include "engines/contour/status.h"
#include "engines/geometry/rings/region_plan.h"
#include "gridfile/grid_reader.h"
#include "spatial/vkSpatial.h"

namespace contour {
namespace {

using geometry::CellArea;

constexpr std::size_t longestClassText = 255;
constexpr tabrix::TbxlPen thinBlackPen{1, 2, 0, 0};
constexpr std::uint32_t solidPattern = 2;
constexpr std::uint32_t white = 0xFFFFFF;

const char* textOf(const gridfile::ClassDictItem& item) {
    return item.text ? item.text : "";
}

int widthOfTexts(const gridfile::ClassDictionary& classes) {
    std::size_t width = 1;
    for (std::uint32_t number = 1; number <= classes.highest; ++number)
        if (const auto* item = classes.find(number)) width = std::max(width, std::strlen(textOf(*item)));
    gridfile::require(width <= longestClassText, status::classTextTooLong);
    return int(width);
}

Outline inWorld(std::span<const geometry::CellCorner> corners, const gridfile::Lattice& lattice) {
    const double cell = lattice.cellSize();
    Outline outline;
    outline.reserve(corners.size());
    for (const geometry::CellCorner corner : corners)
        outline.push_back(
            {(lattice.xmin - cell / 2) + corner.column * cell, (lattice.ymax + cell / 2) - corner.row * cell});
    return outline;
}

void contourClasses(const gridfile::GridHeader& grid, const std::string& path, ProgressCallback callback) {
    const gridfile::GridReader reader(grid);
    const int textWidth = widthOfTexts(*grid.classes);

    platform::Progress progress(callback);
    progress.setStage(0, 25);
    geometry::CellAreas found(grid.ncols);
    std::vector<std::uint16_t> cells(grid.ncols);
    for (int row = 0; row < grid.nrows; ++row) {
        reader.readRows(row, cells);
        found.addRow(cells);
        throwIfCancelled(progress.report(row + 1, grid.nrows));
    }
    progress.setStage(25, 50);
    const std::vector<CellArea> areas =
        found.finish([&](int row) { throwIfCancelled(progress.report(row + 1, grid.nrows)); });
    const geometry::RegionPlan plan(areas);

    ContourTable table(
        path,
        {tabrix::makeFieldInfo(spatial::luApiGetString(spatial::text::ClassField), tabrix::FieldType::Char, textWidth)},
        coordSysOf(grid), boundsForCells(grid), progress);
    progress.setStage(50, 100);
    std::vector<Outline> rings;
    for (std::size_t row = 0; row < plan.rows().size(); ++row) {
        const std::uint32_t area = plan.rows()[row];
        rings.clear();
        for (const std::uint32_t ring : plan.ringsOf(area))
            rings.push_back(inWorld(found.outline(areas[ring]), grid.lattice()));
        const gridfile::ClassDictItem& item = *grid.classes->find(areas[area].classNumber);
        table.addRegion({textOf(item)}, rings, thinBlackPen,
                        {solidPattern, gridfile::packHostColour(item.colour()), white, 0}, rings[0][0]);
        throwIfCancelled(progress.report(row + 1, plan.rows().size()));
    }
    table.finish();
}

}  // namespace

LuErrorCode luGRCContour(const gridfile::GridHeader* grid, const char* table, ProgressCallback progress) {
    return spatial::runOperation(status::areasOutOfMemory, [&] {
        gridfile::require(grid, status::noGrid);
        gridfile::require(grid->isClassified(), status::wrongGridType);
        gridfile::require(!gridfile::hasNumericClasses(grid->storage), status::numericClasses);
        gridfile::require(table, status::missingArgument);
        requireOtherTable(table, *grid);
        contourClasses(*grid, table, progress);
    });
}

}  // namespace contour
