#include "gridfile/format/date_line.h"

#include <algorithm>
#include <cmath>

namespace gridfile {

bool areLongitudes(GridUnitCode unit, std::string_view clause, const ClauseBounds& extent) {
    constexpr double margin = 60;  // coarse grids reach some cells beyond their points
    // A grid of the whole earth may begin anywhere up to the date line, and count on from there.
    const double begin = extent.xmin <= fullCircle / 2 ? std::max(extent.xmin, 0.0) : 0;
    const double farthestEast = std::max(std::abs(extent.xmin), std::abs(extent.xmax));
    const double farthestNorth = std::max(std::abs(extent.ymin), std::abs(extent.ymax));
    return unit == GridUnitCode::Degrees && farthestEast <= begin + fullCircle + margin &&
           farthestNorth <= fullCircle / 4 + margin && !isNonEarth(clause);
}

bool hasLongitudes(const GridHeader& grid) {
    return areLongitudes(grid.coordinateUnit(), grid.coordSys, {grid.xmin, grid.ymin, grid.xmax, grid.ymax});
}

}  // namespace gridfile
