#pragma once

#include "engines/estimators/value_units.h"
#include "gridfile/grid_creation.h"

namespace estimators {

/// Gives a grid the range and the heights of a `T_net_parm`, whose northern row comes first.
template <class Net>
void writeNet(const Net& net, const ValueUnits& units, gridfile::GridCreation& grid) {
    grid.setRange(net.zmin, net.zmax, units.kind, units.name);
    grid.writeRows(0, net.heights.cells());
}

}  // namespace estimators
