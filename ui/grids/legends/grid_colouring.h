#pragma once

#include "platform/door.h"
#include "ui/frame/session/open_grids.h"

namespace gridman LU_DOOR {

/// Lets the user edit the colours and the shading of a continuous grid; file, map and all views follow.
void colourGradient(GridHeader& grid);

/// Has the host draw its maps anew. The answer is the host's, or 0 when it refused.
int luRefreshKv() noexcept;

}  // namespace gridman
