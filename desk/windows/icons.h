#pragma once

#include <QIcon>

#include "desk/data/open_table.h"

namespace desk {

enum class Sign {
    Open,
    Picture,
    ZoomIn,
    ZoomOut,
    ShowAll,
    Map,
    AddLayer,
    Rows,
    Points,
    Lines,
    Regions,
    Grid,
    Interpolate,
    List,
    Up,
    Down,
    Remove,
    Close,
    CloseTable
};

/// The icon of a sign. Icons are line drawings, so that they are sharp at every scale.
QIcon iconOf(Sign sign);
QIcon iconOfMapTool(int toolId);
QIcon iconOf(OpenTable& table);

}  // namespace desk
