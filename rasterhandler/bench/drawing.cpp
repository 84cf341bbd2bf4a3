// A whole grid of SIZE x SIZE cells into a map of 1600 x 1000 pixels, with the file in the cache.
#include <cmath>

#include "gridfile/VKGridApi.h"
#include "gridfile/grid_creation.h"
#include "gridfile/open_grid.h"
#include "harness/workload.h"
#include "rasterhandler/tests/shown_layer.h"

namespace rasterhandler {
namespace {

std::string makeRidges(const harness::Run& run, bool shaded) {
    const int side = int(run.size());
    const std::string path = run.folder().path("ridges.grd");
    gridfile::GridCreation grid(
        {path, "CoordSys NonEarth Units \"m\"", gridfile::Lattice::fromCorner(0, 0, 5, side, side)});
    grid.setRange(-200, 200);
    grid.setInflections(
        std::vector{gridfile::makeInflection(-200, {0, 90, 0}), gridfile::makeInflection(200, {250, 240, 200})});
    std::vector<float> wave(side), heights(side);
    for (int i = 0; i < side; ++i) wave[i] = float(100 * std::sin(i / 170.0));
    for (int row = 0; row < side; ++row) {
        for (int column = 0; column < side; ++column) heights[column] = wave[column] + wave[row];
        grid.writeRows(row, heights);
    }
    grid.finish();
    if (shaded)
        gridfile::throwIfFailed(gridfile::luHillShadeGRD(gridfile::OpenGrid(path).get(), 315, 45, 127, 30, nullptr));
    return path;
}

void measureDrawing(harness::Run& run, bool shaded) {
    ShownLayer layer(makeRidges(run, shaded));
    gridfile::require(layer.opened, gridfile::status::cannotOpen);
    run.measure([&] { return layer.draw(1600, 1000, {0, 0, layer.host.width, layer.host.height}).at(1000).red; });
}

const harness::Workload plain("draw", {"20000"}, "300", [](harness::Run& run) { measureDrawing(run, false); });
const harness::Workload shaded("draw-shaded", {"20000"}, "300", [](harness::Run& run) { measureDrawing(run, true); });

}  // namespace
}  // namespace rasterhandler
