// The start and end of the library, and of the grids that the host shows.
#include "spatial/operation.h"
#include "spatial/system/loaded_modules.h"
#include "tables/Tabrix.h"

namespace spatial {
namespace {

namespace handlerLink = gridfile::handlerLink;
namespace managerLink = gridfile::managerLink;

struct Session {
    int users = 0;
    std::int32_t startValue = 0;
    platform::Module gridManager;
};

Session session;

GridHeader* findOpenGrid(std::intptr_t idOrHeader) {
    auto* header = reinterpret_cast<GridHeader*>(idOrHeader);  // NOLINT(performance-no-int-to-ptr)
    if (gridfile::IsOpenGridHeader(header)) return header;
    const auto id = static_cast<gridfile::GridId>(idOrHeader);
    return id == idOrHeader ? gridfile::luGetGridHeaderFromID(id) : nullptr;
}

}  // namespace

LuErrorCode luInit(const char* charSetName, std::int32_t value) {
    return runOperation([&] {
        if (session.users > 0) {
            ++session.users;
            return;
        }
        require(tabrix::TbxlInitialize(tabrix::agreedStartValue) != 0, status::plainStartRefused);
        session = {1, value, platform::findModule(managerLink::module)};
        gridfile::luSetCharSetName(charSetName != nullptr ? charSetName : "WindowsLatin1");
        callRasterHandler<handlerLink::RelinkLayers>(handlerLink::relinkLayers);
    });
}

LuErrorCode luTerm() {
    if (session.users == 0 || --session.users > 0) return status::ok;
    gridfile::guarded([] { callRasterHandler<handlerLink::UnlinkLayers>(handlerLink::unlinkLayers); });
    session = {};
    return tabrix::TbxlTerminate();
}

std::intptr_t luOpenGrid(const char* path, std::uintptr_t displayHandle) {
    return gridfile::guardedOr(0, [&]() -> std::intptr_t {
        const std::intptr_t opened = gridfile::luOpenGrid(path, displayHandle);
        GridHeader* grid = opened != 0 ? findOpenGrid(opened) : nullptr;
        if (grid == nullptr) return 0;
        luGetCoordSysName(grid->coordSys, grid->coordSysName);
        if (displayHandle != 0) callGridManager<managerLink::addGrid>("addGrid", grid);
        return opened;
    });
}

LuErrorCode luCloseGrid(std::intptr_t idOrHeader) {
    return runOperation([&] {
        GridHeader* grid = findOpenGrid(idOrHeader);
        if (grid == nullptr) return status::invalidGrid;
        if (grid->displayHandle != 0) callGridManager<managerLink::removeGrid>("removeGrid", grid);
        return gridfile::luCloseGrid(grid);
    });
}

const char* GetCharSetName() {
    return gridfile::luGetCharSetName();
}

int luGetTmpFileName(char* path) {
    return gridfile::luGetTmpFileName(path);
}

int luCheckForDiskSpace(const char* path, std::uint64_t bytes) {
    return gridfile::luCheckForDiskSpace(path, bytes);
}

}  // namespace spatial
