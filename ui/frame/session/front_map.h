#pragma once

#include <algorithm>
#include <string>
#include <vector>

#include "ui/frame/session/host_tables.h"
#include "ui/frame/session/session.h"

namespace gridman {

/// Whether the host has a window, and the one in front is a map.
inline bool isMapInFront() {
    constexpr int mapWindow = 1;
    return HostDispatch.evalInteger("FrontWindow()") != 0 &&
           HostDispatch.evalInteger("WindowInfo(FrontWindow(), 3)") == mapWindow;
}

/// The tables that the map in front shows, the topmost first; layers without a file are left out.
inline std::vector<std::string> tablesOnFrontMap() {
    std::vector<std::string> paths;
    const int layers = HostDispatch.evalInteger("mapperInfo (frontWindow(), 9)");
    for (int layer = 1; layer <= layers; ++layer) {
        const std::string asked = "LayerInfo (FrontWindow(), " + std::to_string(layer);
        const bool hasFile = HostDispatch.eval(asked + ",24)") != "3";
        if (hasFile) paths.push_back(HostDispatch.eval(asked + ",8)"));
    }
    return paths;
}

/// The table whose rows the window in front shows; none where the host doesn't tell.
inline std::vector<std::string> tablesInFrontBrowser() {
    try {
        if (HostDispatch.evalInteger("FrontWindow()") != 0) return {HostDispatch.eval("WindowInfo(FrontWindow(), 8)")};
    } catch (const platform::DispatchError&) {
        // Not every host has an answer.
    }
    return {};
}

/// Whether the map in front shows the table of that file.
inline bool isLayerOfFrontMap(const std::string& tablePath) {
    return std::ranges::any_of(tablesOnFrontMap(),
                               [&](const std::string& path) { return namesSameFile(path, tablePath); });
}

}  // namespace gridman
