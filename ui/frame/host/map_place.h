#pragma once

#include <optional>
#include <string>
#include <vector>

#include "platform/door.h"
#include "ui/frame/host/host_window.h"

namespace gridman LU_DOOR {

/// The places of a table on all maps that show it. A table that is closed leaves its maps, and isn't put back by
/// opening it.
///
///     const MapPlace place(path);
///     ... // close the table, have an engine write to it, open it again
///     place.putBack();
class MapPlace {
public:
    explicit MapPlace(const std::string& tablePath);

    /// Puts the table, by default the one that was opened last, back among the layers of each map, and on a new map for
    /// each that went with its only layer. The window that was in front comes to the front again, if it is still there.
    void putBack(const HostTable& table = HostTable::newest()) const;

private:
    struct Place {
        HostWindow map;
        int layer;
    };

    std::optional<HostWindow> front_;
    std::vector<Place> places_;  ///< that on the window in front last
};

}  // namespace gridman
