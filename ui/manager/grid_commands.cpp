#include "ui/manager/grid_commands.h"

#include "gridfile/format/raster_table.h"
#include "platform/path.h"
#include "platform/ui/app.h"
#include "ui/analysis/contour/contour_form.h"
#include "ui/analysis/contour/contour_run.h"
#include "ui/frame/forms/output_name.h"
#include "ui/frame/host/host_commands.h"
#include "ui/frame/host/host_dispatch.h"
#include "ui/frame/host/host_table.h"
#include "ui/frame/session/closed_grid.h"
#include "ui/frame/session/engines.h"
#include "ui/frame/session/session.h"
#include "ui/frame/session/start_viewer.h"
#include "ui/grids/legends/grid_colouring.h"
#include "ui/manager/metadata_form.h"

namespace gridman {
namespace {

using platform::ui::toQt;

/// The file of the raster table that shows the grid. Says so when no open table does.
std::optional<std::string> rasterTableOf(const GridHeader& grid) {
    const std::optional<int> table = findRasterTable(grid);
    if (table) return HostTable(*table).filePath();
    notice("No open table shows this grid.", toQt(grid.gridPath));
    return {};
}

bool closeRasterTable(const GridHeader& grid) {
    const std::optional<int> table = findRasterTable(grid);
    if (table) HostTable(*table).close();
    return table.has_value();
}

bool mayDelete(const std::vector<std::string>& tables, const GridHeader& grid) {
    QStringList names;
    for (const std::string& table : tables) names << toQt(table);
    const QString question =
        QString("Are you sure you want to delete this grid?\n\n\"%1\" and \n\"%2\"\n\nwill be permanently deleted.");
    return ShowLuMessage({.text = question.arg(names.join("\"\n\""), toQt(grid.gridPath)),
                          .caption = "Confirm File Delete",
                          .kind = MessageKind::Warning,
                          .buttons = {MessageButton::Yes, MessageButton::No},
                          .defaultButton = MessageButton::No,
                          .cancelButton = MessageButton::No}) == ModalResult::Yes;
}

bool isListed(const GridHeader* grid) {
    return openGrids().rowOf(grid) >= 0;
}

}  // namespace

void closeGrid(const GridHeader& grid) {
    if (rasterTableOf(grid)) closeRasterTable(grid);
}

void copyGrid(GridHeader& grid) {
    runGuarded("Error copying grid: ", [&] {
        const std::optional<std::string> source = rasterTableOf(grid);
        if (!source) return;
        const std::optional<std::string> target =
            chooseOutputTable(platform::replaceExtension(*source, "") + "_copy.tab", "Copy Grid As", TableOf::Grid);
        if (!target) return;
        // The file lacks what was changed in the record, unless that can never be written.
        const bool isBehind = isListed(&grid) && grid.dirty != 0 && !platform::isReadOnly(grid.gridPath);
        if (isBehind && !succeeded(EngineBindings.UpdateGridFile(&grid))) return;
        runEngine("Copying Grid", [&] { return EngineBindings.luCopyGrid(source->c_str(), target->c_str()); });
    });
}

void deleteGrid(const GridHeader& grid) {
    runGuarded("Error deleting grid: ", [&] {
        if (!rasterTableOf(grid)) return;
        const std::vector<std::string> tables = rasterTablesOf(grid);
        if (!mayDelete(tables, grid) || !isListed(&grid)) return;
        const std::string file = grid.gridPath;
        const ClosedGrid closed(grid);
        for (const std::string& table : tables) {
            // The first takes the file along. Another may stand for a grid of its own name from then on.
            if (!platform::namesSameFile(gridfile::GridPathFromRasterTable(table), file)) continue;
            if (!succeeded(EngineBindings.luDeleteGrid(table.c_str()))) return;
        }
    });
}

void switchDisplay(int row, GridBox clicked, bool ticked) {
    GridHeader* grid = openGrids().at(row);
    const bool isColourBox = clicked == GridBox::ColourGradient;
    if (isColourBox && !ticked && !openGrids().box(row, GridBox::ReliefShading).isEnabled) return;

    const bool isShaded = isColourBox ? !ticked || openGrids().box(row, GridBox::ReliefShading).isTicked : ticked;
    const bool isColoured = isColourBox ? ticked : !ticked || openGrids().box(row, GridBox::ColourGradient).isTicked;
    if (succeeded(EngineBindings.luSetColorDisplay(grid, isColoured ? -1 : 0))) {
        succeeded(EngineBindings.luSetHillShadeDisplay(grid, isShaded ? -1 : 0));
    }
    openGrids().noteChange(grid);
    luRefreshKv();
}

void contourGrid(const GridHeader& grid) {
    if (grid.isClassified()) return contourClasses(grid);
    if (grid.surface->zmin == grid.surface->zmax) return notice("Cannot contour Grid. All values identical");
    TContour2().showModal();
}

void alterMetadata() {
    TChangeMetaData form;
    form.showModal();
    openGrids().noteChange(CurrentGrid());  // also after Cancel its metadata may be others
    if (form.changedUnitType()) notice("Changing the Z-unit Type has NOT changed the data values!");
}

void convertClassesToNumbers() {
    const EngineLibrary library("luContour.dll");
    if (auto* callGRCtoGRD = library.find<LuErrorCode(platform::Dispatch*)>("callGRCtoGRD")) {
        succeeded(callGRCtoGRD(HostDispatch.object()));
    }
}

void viewInThreeDimensions(const GridHeader& grid) {
    if (grid.isClassified()) return notice("Cannot view a Classified Grid in 3D");
    startViewer(grid.gridPath);
}

void offerDrapeTool() {
    notice("Click in map window to create a Drape File");
    chooseMapTool(MapTool::Drape);
}

}  // namespace gridman

LU_EXPORT void call3DViewGateMode(const char* path) {
    gridman::runEntry({}, [path] { gridman::startViewer(path ? path : ""); });
}
