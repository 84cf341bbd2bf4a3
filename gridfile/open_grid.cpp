#include "gridfile/open_grid.h"

#include "gridfile/VKGridApi.h"
#include "platform/module.h"

namespace gridfile {
namespace {

GridHeader* opened(const std::string& path) {
    GridHeader* grid = openGridHeader(path.c_str());
    if (grid == nullptr) {
        const LuErrorCode code = platform::lastError();
        throw StatusError(code, path + ": " + errorText(code));
    }
    return grid;
}

}  // namespace

OpenGrid::OpenGrid(const std::string& path) : OpenGrid(Handle(opened(path))) {}

OpenGrid::OpenGrid(Handle handle) : GridReader(*handle), handle_(std::move(handle)) {}

void OpenGrid::Closer::operator()(GridHeader* grid) const {
    luCloseGrid(grid);
}

}  // namespace gridfile
