#pragma once

#include <string>

#include "platform/door.h"
#include "ui/interpolation/regions/voronoi_run.h"

namespace gridman LU_DOOR {

/// A new column for the areas of the Voronoi regions of a table's points.
struct AreaColumn {
    std::string table;
    std::string name;
    Hull hull;
};

/// Adds the column, has it filled while the host has the table closed, and browses the table. The table is open
/// afterwards in every case, and has the column only when all is done. The user is asked before it is touched; their
/// refusal counts as a failure of which they know.
RunOutcome addAreaColumn(const AreaColumn& column, const PointInput& points, const RegionFile& boundary = {});

}  // namespace gridman
