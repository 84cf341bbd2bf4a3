#pragma once

#include "ui/host/session/session.h"

namespace gridman {

/// Whether the host has a window, and the one in front is a map.
inline bool isMapInFront() {
    constexpr int mapWindow = 1;
    return HostDispatch.evalInteger("FrontWindow()") != 0 &&
           HostDispatch.evalInteger("WindowInfo(FrontWindow(), 3)") == mapWindow;
}

}  // namespace gridman
