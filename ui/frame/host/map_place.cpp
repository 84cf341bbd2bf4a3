#include "ui/frame/host/map_place.h"

#include <algorithm>

#include "ui/frame/host/host_dispatch.h"
#include "ui/frame/host/host_table.h"

namespace gridman {
namespace {

/// False also for a window that isn't there.
bool isMapWith(const HostWindow& window, const std::string& tablePath) {
    try {
        return window.isMap() && window.shows(tablePath);
    } catch (const platform::DispatchError&) {
        return false;
    }
}

}  // namespace

MapPlace::MapPlace(const std::string& tablePath) {
    const std::optional<HostWindow> front = HostWindow::inFront();
    if (!front) return;
    if (isMapWith(*front, tablePath)) {
        map_ = front;
        return;
    }
    // The host has no list of its windows, but numbers them as they open.
    constexpr int mostTried = 100;
    const int last = std::max(front->number() - mostTried, 0);
    for (int number = front->number() + mostTried; number > last && !map_; --number) {
        if (isMapWith(HostWindow(number), tablePath)) map_ = HostWindow(number);
    }
}

void MapPlace::putBack() const {
    if (!map_) return;
    const HostTable table = HostTable::newest();
    try {
        if (HostWindow::inFront() != map_) map_->bringToFront();
        map_->addLayer(table);
    } catch (const platform::DispatchError&) {
        // The map went with its only layer.
        table.map();
    }
}

}  // namespace gridman
