#pragma once

#include <string>
#include <vector>

#include "platform/door.h"
#include "ui/frame/host/map_place.h"
#include "ui/frame/session/open_grids.h"

namespace gridman LU_DOOR {

/// A grid whose tables are closed in the host while a tool replaces or deletes its files. Tables that still exist are
/// open again at the end of this: on their maps, and the grid in its row of the Grid Manager.
class ClosedGrid {
public:
    explicit ClosedGrid(const GridHeader& grid);
    ClosedGrid(const ClosedGrid&) = delete;
    ClosedGrid& operator=(const ClosedGrid&) = delete;
    ~ClosedGrid();

private:
    struct Table {
        std::string path;
        MapPlace place;
    };

    void reopenLast();

    std::vector<Table> tables_;  ///< in the order of their closing
    int row_;
    int gridCount_;
    bool wasCurrent_;
};

}  // namespace gridman
