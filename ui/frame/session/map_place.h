#pragma once

#include <algorithm>
#include <string>

#include "ui/frame/session/front_map.h"

namespace gridman {

/// The place of a table on a map: on the one in front, else on the newest that shows it behind browsers and other maps.
/// A table that is closed leaves its maps, and isn't put back by opening it.
///
///     const MapPlace place(path);
///     ... // close the table, have an engine write to it, open it again
///     place.putBack();
class MapPlace {
public:
    explicit MapPlace(const std::string& tablePath) {
        const int front = HostDispatch.evalInteger("FrontWindow()");
        if (front == 0) return;
        if (isMapInFront() && isLayerOfFrontMap(tablePath)) {
            window_ = front;
            return;
        }
        // The host has no list of its windows, but numbers them as they open.
        constexpr int mostTried = 100;
        for (int window = front + mostTried; window > std::max(front - mostTried, 0) && window_ == 0; --window)
            if (window != front && isMapWith(window, tablePath)) window_ = window;
    }

    /// Puts the table that was opened last on that map, or on a new one if the map went with its only layer.
    void putBack() const {
        if (window_ == 0) return;
        const bool isStillThere = HostDispatch.evalInteger("FrontWindow()") == window_ ||
                                  HostDispatch.tryRun("Set Window " + std::to_string(window_) + " Front");
        HostDispatch.tryRun(isStillThere ? "Add Map Layer TableInfo(0,1)" : "Map From TableInfo(0,1)");
    }

private:
    static bool isMapWith(int window, const std::string& tablePath) {
        const std::string id = std::to_string(window);
        try {
            if (HostDispatch.evalInteger("WindowInfo(" + id + ", 3)") != 1) return false;
            for (int layer = HostDispatch.evalInteger("MapperInfo(" + id + ", 9)"); layer > 0; --layer) {
                const std::string asked = "LayerInfo(" + id + ", " + std::to_string(layer);
                if (HostDispatch.eval(asked + ", 24)") != "3" &&
                    namesSameFile(HostDispatch.eval(asked + ", 8)"), tablePath))
                    return true;
            }
        } catch (const platform::DispatchError&) {
            // There is no such window any more.
        }
        return false;
    }

    int window_ = 0;
};

}  // namespace gridman
