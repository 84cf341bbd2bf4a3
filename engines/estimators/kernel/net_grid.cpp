/*
 * Carries a finished net into a grid file: BeginNetGrid opens the output on the field's lattice,
 * requireEstimates refuses a net without values, and WriteNetGrid fills the grid.
 */
#include "engines/estimators/kernel/net_grid.h"

#include "engines/estimators/net_output.h"
#include "engines/estimators/status.h"
#include "platform/path.h"

namespace kernel {

void requireEstimates(T_net_parm& net) {
    net.minZmax();
    // A net of nulls alone leaves zmin above zmax.
    gridfile::require(net.zmin <= net.zmax, estimators::status::nothingEstimated);
}

gridfile::GridCreation BeginNetGrid(const std::string& path, const NeighbourField& field,
                                    const std::string& description) {
    return gridfile::GridCreation({.tablePath = path,
                                   .coordSys = field.header().coordSys,
                                   .lattice = field.lattice(),
                                   .description = description.empty() ? "Kernel Smoothing Grid" : description});
}

estimators::ValueUnits unitsOfPoints(const spatial::PointFileHeader& points) {
    return {.name = points.valueColumn.empty() ? points.valueUnits : ""};
}

void WriteNetGrid(T_net_parm net, const estimators::ValueUnits& units, gridfile::GridCreation& grid) {
    // The rows are reversed in this function's own copy, so the caller's net keeps its southern
    // row first.
    net.XReflect();
    estimators::writeNet(net, units, grid);
}

std::string AddNameSuffix(std::string_view path, std::string_view suffix) {
    const platform::PathParts parts = platform::splitPath(path);
    // For example, "a.grd" with "_Bias" becomes "a_Bias.grd" in the same folder.
    return parts.folder + parts.stem + std::string(suffix) + parts.extension;
}

}  // namespace kernel
