#pragma once

#include "engines/natneigh/gridding/boundary.h"
#include "engines/natneigh/gridding/surface.h"
#include "gridfile/grid_spool.h"

namespace natneigh {

/// Computes the nodes inside a boundary on all cores, as real values. False after a cancel.
bool RunNodeStage(const Surface& surface, const Boundary& boundary, const AggPointFileHeader& header,
                  const gridfile::Lattice& lattice, gridfile::GridSpool& spool, platform::Progress& progress);

}  // namespace natneigh
