#pragma once

#include "engines/natneigh/tests/project_fixture.h"
#include "gridfile/tests/test_grids.h"

namespace natneigh {

using testgrids::GridContent;

class GriddingFixture : public ProjectFixture {
protected:
    LuErrorCode interpolate(NatNeighParams params) const {
        params.projectFile = projectPath.c_str();
        params.gridFile = outputPath.c_str();
        return luNatNeigh(params);
    }

    GridContent gridOf(const Records& records, const NatNeighParams& params) const {
        gridfile::throwIfFailed(aggregate(records));
        gridfile::throwIfFailed(interpolate(params));
        return testgrids::readGrid(outputPath);
    }

    /// Calls `visit(place, value)` for every node; a null one has no value.
    static void forEachNode(const GridContent& grid, auto visit) {
        for (int row = 0; row < grid.lattice.nrows; ++row) {
            for (int column = 0; column < grid.lattice.ncols; ++column) {
                const auto value =
                    grid.isNull(row, column) ? std::nullopt : std::optional<double>(grid.at(row, column));
                visit(Point2{grid.lattice.x(column), grid.lattice.y(row)}, value);
            }
        }
    }

    platform::Module api = platform::loadModule("luApi");
};

}  // namespace natneigh
