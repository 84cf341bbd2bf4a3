#pragma once

#include <optional>
#include <string>

#include "platform/door.h"
#include "ui/frame/host/host_window.h"

namespace gridman LU_DOOR {

/// The place of a table on a map: on the one in front, else on the newest that shows it behind browsers and other maps.
/// A table that is closed leaves its maps, and isn't put back by opening it.
///
///     const MapPlace place(path);
///     ... // close the table, have an engine write to it, open it again
///     place.putBack();
class MapPlace {
public:
    explicit MapPlace(const std::string& tablePath);

    /// Puts the table that was opened last on that map, or on a new one if the map went with its only layer.
    void putBack() const;

private:
    std::optional<HostWindow> map_;
};

}  // namespace gridman
