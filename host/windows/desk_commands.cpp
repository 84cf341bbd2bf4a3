/*
 * Carries out the desk's commands: opening, saving and closing tables, changing the front map and
 * running tools on grids. The constructor offers handlers to the session's controls; these keep
 * references to the session or to this object, so both must outlive any call of them. A menu tool
 * goes through run(), which has gridFor() pick an open grid and hands the tool its file path.
 * Changes to the map end with the changed() signal of the windows.
 */
#include "host/windows/desk_commands.h"

#include "host/data/host_error.h"
#include "host/map/map_picture.h"
#include "host/windows/style_forms.h"
#include "platform/path.h"
#include "platform/ui/dialogs.h"

namespace desk {
namespace {

// Accepts a null table and answers false, which lets gridFor() collect candidates without checking
// them. An operand that is neither of the two named kinds passes both comparisons, so either file
// ending will do.
bool suits(const TableRef& table, Operand operand) {
    if (!table || !table->raster()) return false;
    const std::string& path = table->raster()->filePath;
    return (operand != Operand::ClassifiedGrid && platform::hasExtension(path, ".grd")) ||
           (operand != Operand::ContinuousGrid && platform::hasExtension(path, ".grc"));
}

const char* nameOf(Operand operand) {
    return operand == Operand::ContinuousGrid   ? "a continuous grid (.grd)"
           : operand == Operand::ClassifiedGrid ? "a classified grid (.grc)"
                                                : "a grid";
}

}  // namespace

DeskCommands::DeskCommands(Session& session, ToolSystem& tools) : session_(session), tools_(tools) {
    // Looked up at each command, not once here, because the session's dialogOwner can change in
    // between. The handlers copy this local function but refer to the session's styles, so that an
    // edit reaches the styles in use.
    const auto owner = [&session] {
        return session.dialogOwner == session.mainWindow ? nullptr : platform::ui::windowOfToken(session.dialogOwner);
    };
    CurrentStyles& styles = session.styles;
    Controls& controls = session.controls;
    controls.offerCommand(command::openTable, [this] { chooseAndOpen(); });
    controls.offerCommand(command::lineStyle, [&styles, owner] { editLineStyle(styles.linePen, owner()); });
    controls.offerCommand(command::regionStyle,
                          [&styles, owner] { editRegionStyle(styles.borderPen, styles.brush, owner()); });
    controls.offerCommand(command::textStyle, [&styles, owner] { editTextStyle(styles.font, owner()); });
}

// What can't be shown on a map opens in a browser window. The wait cursor lasts until the window
// call returns or something throws.
void DeskCommands::openAndShow(const std::string& path) {
    const platform::ui::WaitCursor waiting;
    const TableRef table = session_.tables.open(path);
    table->isMappable() ? session_.windows.openMap(table) : session_.windows.openBrowser(table);
}

void DeskCommands::chooseAndOpen() {
    const platform::ui::FileDialog dialog{
        .title = "Open Table or Grid",
        .filter = "Tables and grids (*.tab)|*.tab|Grid files (*.grd, *.grc)|*.grd;*.grc|All Files (*.*)|*.*",
        .folder = startFolder()};
    for (const std::string& path : platform::ui::chooseFilesToOpen(dialog)) {
        // Each chosen file gets a call of its own, which keeps the outcome of one apart from the
        // next.
        platform::ui::runReported([&] { openAndShow(path); });
    }
}

void DeskCommands::saveCopy(const TableRef& table) {
    const auto path = platform::ui::chooseFileToSave({.title = "Save Copy of Table",
                                                      .filter = "Tables (*.tab)|*.tab",
                                                      .defaultExtension = "tab",
                                                      .folder = platform::folderOf(table->path()),
                                                      .name = table->name() + "_copy.tab",
                                                      .askBeforeOverwriting = true});
    // Cancelling the dialog leaves everything as it was. The wait cursor comes after it, so that
    // the user doesn't choose a file under it.
    if (!path) return;
    const platform::ui::WaitCursor waiting;
    session_.tables.saveCopy(table, *path, {});
}

void DeskCommands::savePicture() {
    // Twice the pixels of the screen, to stay sharp in print.
    constexpr int fineness = 2;
    const auto path = platform::ui::chooseFileToSave({.title = "Save Map as Picture",
                                                      .filter = "Pictures (*.png, *.jpg, *.bmp)|*.png;*.jpg;*.bmp",
                                                      .defaultExtension = "png",
                                                      .folder = startFolder(),
                                                      .name = session_.map().layer(1).table()->name() + ".png",
                                                      .askBeforeOverwriting = true});
    // A page of 800 by 600 becomes a picture of 1600 by 1200. Nothing is written when the dialog
    // is cancelled.
    if (path) saveMapPicture(session_.map(), *path, fineness * session_.map().page().size);
}

bool DeskCommands::closeAll() {
    // Runs over a copy of the list, so that closing a table inside the loop can't upset the
    // iteration. The first refusal ends it before the call below that closes the remaining tables.
    for (const TableRef& table : std::vector(session_.tables.all())) {
        if (table->hasUnsavedEdits() && !session_.closeAsking(table)) return false;
    }
    session_.tables.closeAll();
    return true;
}

void DeskCommands::addToMap(const TableRef& table) {
    Map& map = session_.map();
    // A table that already has a layer is made visible again instead of getting a second one.
    const auto shown = std::ranges::find(map.layers, table, &Layer::table);
    if (shown == map.layers.end()) {
        map.addLayer(table);
    } else {
        shown->isVisible = true;
    }
    if (table->raster()) {
        // Puts the layers without a raster before those with one and keeps the order within both
        // groups: grid A, roads, grid B becomes roads, grid A, grid B.
        std::ranges::stable_partition(map.layers, [](const Layer& layer) { return !layer.table()->raster(); });
    }
    session_.windows.raise(session_.windows.frontMap());
    Q_EMIT session_.windows.changed();
}

void DeskCommands::zoom(double factor) {
    Map& map = session_.map();
    // The pixel to zoom about is that of the viewport's own centre.
    map.zoom(factor, map.viewport().toPixel(map.viewport().centre));
    Q_EMIT session_.windows.changed();
}

// The order of the candidates is the order of preference: the chosen table, the layers of the
// front map, the tools' current grid, then all open tables from the last to the first. A chosen
// table of the wrong kind is passed over: if a classified grid is needed and a .grd is chosen, a
// .grc in the front map is taken. Duplicates and nulls do no harm, as the search stops at the
// first that suits.
TableRef DeskCommands::gridFor(Operand operand, const TableRef& chosen) const {
    std::vector<TableRef> candidates{chosen};
    if (const DocumentRef front = session_.windows.frontMap()) {
        for (const Layer& layer : front->map->layers) candidates.push_back(layer.table());
    }
    candidates.push_back(session_.tables.findByPath(tablePathFor(gridfile::rasterTablePath(tools_.currentGridPath()))));
    candidates.insert(candidates.end(), session_.tables.all().rbegin(), session_.tables.all().rend());
    const auto found = std::ranges::find_if(candidates, [&](const TableRef& table) { return suits(table, operand); });
    return found == candidates.end() ? nullptr : *found;
}

void DeskCommands::run(const MenuTool& tool, const TableRef& chosen) {
    // The first two kinds of tool need no open grid, so they return before one is looked for and
    // can't fail for lack of it.
    if (tool.operand == Operand::None) return tools_.call(tool.entry);
    if (tool.operand == Operand::IgnoredPath) return tools_.call(tool.entry, "");
    const TableRef grid = gridFor(tool.operand, chosen);
    if (!grid)
        throw HostError(std::string("This tool works on ") + nameOf(tool.operand) + ". Open or create one first.");

    // A tool that is given a path works on the file, past the open grid. So that grid first writes what it still
    // holds, and afterwards reads what the tool has changed.
    if (tool.changesGrid) session_.tables.reopenGrid(grid);
    tools_.call(tool.entry, grid->raster()->filePath);
    if (tool.changesGrid) session_.tables.reopenGrid(grid);
}

std::string DeskCommands::startFolder() const {
    // Number 0 exists only when a table is open, hence the test first. With none open the folder
    // is left empty.
    return session_.tables.all().empty() ? "" : platform::folderOf(session_.tables.byNumber(0)->path());
}

}  // namespace desk
