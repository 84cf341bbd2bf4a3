#pragma once

#include <string>
#include <string_view>

#include "engines/estimators/kernel/luKernel.h"
#include "engines/estimators/kernel/neighbour_field.h"
#include "engines/estimators/value_units.h"
#include "gridfile/grid_creation.h"

namespace kernel {

/// Computes the range of a net; throws status::nothingEstimated when all its cells are null.
void requireEstimates(T_net_parm& net);

/// Begins a grid on the nodes of a field, before the work on them. Without a description it gets the usual one.
gridfile::GridCreation BeginNetGrid(const std::string& path, const NeighbourField& field,
                                    const std::string& description);

/// What a number of points is counted in: the unit that the user gave them, unless it is that of a column.
estimators::ValueUnits unitsOfPoints(const spatial::PointFileHeader& points);

/// Writes a net, whose southern row comes first, into a grid that then only waits to be finished.
void WriteNetGrid(T_net_parm net, const estimators::ValueUnits& units, gridfile::GridCreation& grid);

/// The path with a suffix before its extension.
std::string AddNameSuffix(std::string_view path, std::string_view suffix);

}  // namespace kernel
