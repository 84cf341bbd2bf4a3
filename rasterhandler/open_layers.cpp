#include "rasterhandler/open_layers.h"

#include <utility>

#include "gridfile/format/status.h"
#include "platform/module.h"

namespace rasterhandler {
namespace {

std::vector<std::unique_ptr<RhlLayer>> OpenLayerList;

struct ApiShellLink {
    ApiShellLink() {
        if (!shell) return;
        luOpenGrid = shell.proc<std::intptr_t(const char*, gridfile::DisplayHandle)>("luOpenGrid");
        luCloseGrid = shell.proc<gridfile::LuErrorCode(std::intptr_t)>("luCloseGrid");
    }
    explicit operator bool() const { return luOpenGrid && luCloseGrid; }

    platform::Module shell = platform::findModule("luApi.dll");
    std::intptr_t (*luOpenGrid)(const char*, gridfile::DisplayHandle) = nullptr;
    gridfile::LuErrorCode (*luCloseGrid)(std::intptr_t) = nullptr;
};

}  // namespace

RhlLayer& addLayer(std::unique_ptr<RhlLayer> layer) {
    return *OpenLayerList.emplace_back(std::move(layer));
}

void removeLayer(gridfile::DisplayHandle handle) {
    unlinkGrid(handle);
    std::erase_if(OpenLayerList, [&](const auto& layer) { return layer->handle() == handle; });
}

std::vector<gridfile::DisplayHandle> openLayerHandles() {
    std::vector<gridfile::DisplayHandle> handles;
    handles.reserve(OpenLayerList.size());
    for (const auto& layer : OpenLayerList) handles.push_back(layer->handle());
    return handles;
}

RhlLayer* findLayer(gridfile::DisplayHandle handle) {
    for (const auto& layer : OpenLayerList)
        if (layer->handle() == handle) return layer.get();
    return nullptr;
}

bool isApiShellLoaded() {
    return bool(ApiShellLink());
}

void linkGrid(gridfile::DisplayHandle handle) {
    const ApiShellLink link;
    const RhlLayer* layer = findLayer(handle);
    if (!link || !layer || layer->gridId != 0) return;
    const std::intptr_t id = link.luOpenGrid(std::string(layer->path()).c_str(), handle);
    if (RhlLayer* stillOpen = findLayer(handle))
        stillOpen->gridId = id;
    else if (id != 0)
        link.luCloseGrid(id);
}

void unlinkGrid(gridfile::DisplayHandle handle) {
    RhlLayer* layer = findLayer(handle);
    const std::intptr_t id = layer ? std::exchange(layer->gridId, 0) : 0;
    if (const ApiShellLink link; link && id != 0) link.luCloseGrid(id);
}

}  // namespace rasterhandler
