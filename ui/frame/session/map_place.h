#pragma once

#include <string>

#include "ui/frame/session/front_map.h"

namespace gridman {

/// The place of a table on the map in front. A table that is closed leaves its maps, and isn't put back by opening it.
///
///     const MapPlace place(path);
///     ... // close the table, have an engine write to it, open it again
///     place.putBack();
class MapPlace {
public:
    explicit MapPlace(const std::string& tablePath)
        : window_(isMapInFront() && isLayerOfFrontMap(tablePath) ? HostDispatch.evalInteger("FrontWindow()") : 0) {}

    /// Puts the table that was opened last on that map, or on a new one if the map went with its only layer.
    void putBack() const {
        if (window_ == 0) return;
        const bool isStillThere = HostDispatch.evalInteger("FrontWindow()") == window_;
        HostDispatch.tryRun(isStillThere ? "Add Map Layer TableInfo(0,1)" : "Map From TableInfo(0,1)");
    }

private:
    int window_;
};

}  // namespace gridman
