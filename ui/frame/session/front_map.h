#pragma once

#include <string>

#include "ui/frame/session/host_tables.h"
#include "ui/frame/session/session.h"

namespace gridman {

/// Whether the host has a window, and the one in front is a map.
inline bool isMapInFront() {
    constexpr int mapWindow = 1;
    return HostDispatch.evalInteger("FrontWindow()") != 0 &&
           HostDispatch.evalInteger("WindowInfo(FrontWindow(), 3)") == mapWindow;
}

/// Whether the map in front shows the table of that file.
inline bool isLayerOfFrontMap(const std::string& tablePath) {
    const int layers = HostDispatch.evalInteger("mapperInfo (frontWindow(), 9)");
    for (int layer = 1; layer <= layers; ++layer) {
        const std::string asked = "LayerInfo (FrontWindow(), " + std::to_string(layer);
        const bool hasFile = HostDispatch.eval(asked + ",24)") != "3";
        if (hasFile && namesSameFile(HostDispatch.eval(asked + ",8)"), tablePath)) return true;
    }
    return false;
}

}  // namespace gridman
