#pragma once

#include "engines/natneigh/agg_point_file.h"
#include "engines/natneigh/luNatNeigh.h"
#include "gridfile/grid_creation.h"

namespace natneigh {

/// Refuses null paths and numbers that are not finite, whether or not the run would use them.
void requireComplete(const NatNeighParams& params);

/// The parameters with plain values in place of those that their method or boundary leaves unused. Throws
/// status::outOfRange or badCellSize.
NatNeighParameterBlock checkedSettings(const NatNeighParams& params, const geometry::Box& extent);

/// Tells in a grid's metadata how it was made. The header holds the checked settings.
void addHistory(gridfile::GridCreation& grid, const AggPointFileHeader& header, const NatNeighParams& params);

}  // namespace natneigh
