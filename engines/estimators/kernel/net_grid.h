#pragma once

#include <string>
#include <string_view>

#include "engines/estimators/kernel/luKernel.h"
#include "gridfile/grid_creation.h"
#include "spatial/point_file.h"

namespace kernel {

/// Computes the range of a net; throws status::nothingEstimated when all its cells are null.
void requireEstimates(T_net_parm& net);

/// A grid that holds the net and only waits to be finished.
gridfile::GridCreation WriteNetGrid(const std::string& path, T_net_parm net, const spatial::PointFileHeader& points);

/// The path with a suffix before its extension.
std::string AddNameSuffix(std::string_view path, std::string_view suffix);

}  // namespace kernel
