#include "engines/estimators/kernel/net_grid.h"

#include "engines/estimators/net_output.h"
#include "engines/estimators/status.h"
#include "platform/path.h"

namespace kernel {

void requireEstimates(T_net_parm& net) {
    net.minZmax();
    gridfile::require(net.zmin <= net.zmax, estimators::status::nothingEstimated);
}

gridfile::GridCreation WriteNetGrid(const std::string& path, T_net_parm net, const spatial::PointFileHeader& points) {
    gridfile::GridCreation grid = estimators::beginGridOf(net, path, points, "Kernel Smoothing Grid");
    net.XReflect();
    grid.writeRows(0, net.heights.cells());
    return grid;
}

std::string AddNameSuffix(std::string_view path, std::string_view suffix) {
    const platform::PathParts parts = platform::splitPath(path);
    return parts.folder + parts.stem + std::string(suffix) + parts.extension;
}

}  // namespace kernel
