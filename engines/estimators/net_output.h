#pragma once

#include <string>

#include "gridfile/grid_creation.h"
#include "spatial/point_file.h"

namespace estimators {

/// The header of points for a grid of another quantity than their values, which holds no directions.
inline spatial::PointFileHeader forOtherQuantity(spatial::PointFileHeader points) {
    const bool comeRound = gridfile::GridUnitCode{points.valueKind} == gridfile::GridUnitCode::Degrees;
    if (comeRound) points.valueKind = static_cast<std::uint8_t>(gridfile::GridUnitCode::UserDefined);
    return points;
}

/// Begins a grid with the geometry and range of a `T_net_parm` or `TNet`, and the coordinate system and value units of
/// the points it was made from. The caller writes the rows and finishes it.
template <class Net>
gridfile::GridCreation beginGridOf(const Net& net, const std::string& path, const spatial::PointFileHeader& points,
                                   const std::string& description) {
    gridfile::GridCreation grid({.tablePath = path,
                                 .coordSys = points.coordSys,
                                 .lattice = gridfile::Lattice::fromCorner(net.xmin, net.ymin, net.dx, net.nx, net.ny),
                                 .description = description});
    grid.setRange(net.zmin, net.zmax, static_cast<gridfile::GridUnitCode>(points.valueKind), points.valueUnits);
    return grid;
}

}  // namespace estimators
