// The entries that belong to no dialog: start and end, open grids, progress, texts.
#include <algorithm>

#include "platform/door.h"
#include "platform/module.h"
#include "platform/progress.h"
#include "platform/text.h"
#include "ui/frame/session/gate_grid.h"
#include "ui/frame/session/picks.h"
#include "ui/frame/session/progress_window.h"
#include "ui/frame/session/session.h"
#include "ui/frame/session/string_table.h"
#include "ui/grids/legends/grid_colouring.h"
#include "ui/manager/startup.h"
#include "ui/manager/tool_pad.h"

using gridfile::GridHeader;
using gridman::openGrids;

LU_MODULE{};

LU_EXPORT std::int32_t initDll(std::int32_t, std::int8_t haveHost, platform::Dispatch* host) {
    return gridman::initDll(haveHost != 0, host);
}

LU_EXPORT void clearDll() {
    gridman::clearDll();
}

LU_EXPORT std::int32_t initFenView(platform::Dispatch* host) {
    return gridman::initFenView(host);
}

LU_EXPORT void clearFenView() {
    gridman::clearFenView();
}

LU_EXPORT void callInitToolPad() {
    gridman::runEntry("Error Initializing Toolpad\n", gridman::restoreToolPad);
}

LU_EXPORT int addGrid(GridHeader* grid) {
    // Before the start there is no list; the start itself announces the grids that are open by then.
    if (!gridman::isStarted()) return 0;
    return gridman::runGuarded("Error in Add Grid: ", [grid] { openGrids().add(grid); }) ? 0 : 1;
}

LU_EXPORT int removeGrid(GridHeader* grid) {
    return gridman::runGuarded("Error in Remove Grid: ", [grid] { openGrids().remove(grid); }) ? 0 : 1;
}

LU_EXPORT int luRefreshKv() {
    return gridman::luRefreshKv();
}

LU_EXPORT GridHeader* luGetCurrentGrid() {
    return gridman::CurrentGrid();
}

LU_EXPORT int luSetCurrentGrid(std::uint32_t number) {
    constexpr int noSuchGrid = 256;
    if (number == 0 || number > static_cast<std::uint32_t>(openGrids().count())) return noSuchGrid;
    gridman::runGuarded({}, [number] { openGrids().setCurrent(static_cast<int>(number) - 1); });
    return 0;
}

/// `name` has room for `longest` bytes and a terminator. It goes into a grid's record, whose texts are ANSI.
LU_EXPORT int luGetCoordinateSystemName(const char* clause, char* name, std::int32_t longest) {
    const std::size_t room = static_cast<std::size_t>(std::max(longest, 0)) + 1;
    const std::string found = gridman::coordinateSystemName(clause ? clause : "");
    if (name) platform::copyText(name, room, platform::CodePage::ansi().fromUtf8(found));
    return 1;
}

LU_EXPORT void callLUPickTool() {
    gridman::runEntry("Error in Region Select Tool: ", [] { gridman::PickPending.serve(); });
}

/// For a host that lets the user give up a pick.
LU_EXPORT void callLUEndPick() {
    gridman::runEntry("Error in Region Select Tool: ", [] {
        gridman::PickPending.clearAll();
        gridman::PickPending.serve();
    });
}

LU_EXPORT int luInitProgress(const char* text, int kind) {
    return gridman::luInitProgress(text, kind);
}

LU_EXPORT int luUpdateProgress(int percent) {
    return gridman::luUpdateProgress(percent);
}

LU_EXPORT int luUpdateProgressText(const char* text) {
    return gridman::luUpdateProgressText(text);
}

LU_EXPORT platform::ProgressCallback luGetProgressCallback() {
    return luUpdateProgress;
}

LU_EXPORT platform::ProgressTextCallback luGetProgressTextCallback() {
    return luUpdateProgressText;
}

LU_EXPORT int luDestroyProgress() {
    return gridman::luDestroyProgress();
}

LU_EXPORT const char* luStringTranslate(std::int32_t id) {
    return gridman::luStringTranslate(id);
}
