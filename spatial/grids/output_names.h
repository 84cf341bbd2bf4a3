// No operation writes over what it reads: these throw status::outOfRange for an output that would.
#pragma once

#include <string>
#include <vector>

#include "gridfile/format/grid_header.h"
#include "gridfile/input_guard.h"

namespace spatial {

using SourceGrids = std::vector<const gridfile::GridHeader*>;

using gridfile::refuseToReplace;
void refuseToReplace(const std::string& output, const gridfile::GridHeader& input);

/// The raster table of a new grid that a caller names `output`.
std::string outputTablePath(const char* output, gridfile::GridType type, const SourceGrids& sources);

}  // namespace spatial
