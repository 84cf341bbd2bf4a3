// The mean over 9 x 9 cells of a grid of SIZE x SIZE, from its file to the finished result.
#include "engines/analysis/smooth/luSmooth.h"
#include "gridfile/tests/test_grids.h"
#include "harness/workload.h"

namespace smooth {
namespace {

const harness::Workload smoothing("smooth", {"4000"}, "200", [](harness::Run& run) {
    const int side = int(run.size());
    const std::string input = run.folder().path("heights.tab");
    testgrids::makeGrid(input, gridfile::Lattice::fromCorner(0, 0, harness::benchExtent / side, side, side),
                        run.heights(), {.stops = {{0, 0, 0, 0}}});
    int round = 0;
    run.measure([&] {
        const std::string output = run.folder().path("smooth" + std::to_string(++round) + ".tab");
        char reason[errorTextSize];
        if (luSmoothing(input.c_str(), output.c_str(), 9, 1, 0, reason, nullptr) == 0) throw std::runtime_error(reason);
        return gridfile::OpenGrid(output)->surface->zmax;
    });
});

}  // namespace
}  // namespace smooth
