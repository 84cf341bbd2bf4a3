#include "ui/frame/host/map_place.h"

#include <algorithm>

#include "ui/frame/host/host_dispatch.h"
#include "ui/frame/host/host_table.h"

namespace gridman {
namespace {

/// 0 also for a window that isn't there or no map.
int layerOn(const HostWindow& window, const std::string& tablePath) {
    try {
        return window.isMap() ? window.layerOf(tablePath) : 0;
    } catch (const platform::DispatchError&) {
        return 0;
    }
}

}  // namespace

MapPlace::MapPlace(const std::string& tablePath) : front_(HostWindow::inFront()) {
    if (!front_) return;
    const auto note = [&](const HostWindow& window) {
        if (const int layer = layerOn(window, tablePath)) places_.push_back({window, layer});
    };
    // The host has no list of its windows, but numbers them as they open.
    constexpr int mostTried = 1000;
    const int last = front_->number() + mostTried;
    for (int number = std::max(front_->number() - mostTried, 1); number <= last; ++number) {
        if (number != front_->number()) note(HostWindow(number));
    }
    note(*front_);
}

void MapPlace::putBack(const HostTable& table) const {
    for (const auto& [map, layer] : places_) {
        try {
            map.bringToFront();
            map.addLayer(table);
        } catch (const platform::DispatchError&) {
            // The map went with its only layer.
            table.map();
            continue;
        }
        map.moveTopLayer(layer);
    }
    if (!places_.empty()) HostDispatch.tryRun("Set Window " + front_->token() + " Front");
}

}  // namespace gridman
