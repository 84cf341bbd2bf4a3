#pragma once

#include <optional>

#include "platform/door.h"
#include "platform/host_link.h"
#include "ui/frame/session/open_grids.h"

namespace gridman LU_DOOR {

/// A grid whose tables are closed in the host while a tool replaces or deletes its files. Tables that still exist are
/// open again at the end of this, and the grid is in its row of the Grid Manager.
class ClosedGrid {
public:
    explicit ClosedGrid(const GridHeader& grid);
    ClosedGrid(const ClosedGrid&) = delete;
    ClosedGrid& operator=(const ClosedGrid&) = delete;
    ~ClosedGrid();

private:
    std::optional<platform::HostSession> session_;  ///< none when no table was open
    int row_;
    int gridCount_;
    bool wasCurrent_;
    bool wasActive_;
};

}  // namespace gridman
