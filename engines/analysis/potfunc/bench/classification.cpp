// Four classes, each taught by a square of a twentieth of the side, over six grids of SIZE x SIZE cells; from their
// files to the finished grid.
#include "engines/analysis/potfunc/luPotFunc.h"
#include "engines/analysis/tests/shifted_heights.h"
#include "tables/tests/sample_tables.h"

namespace potfunc {
namespace {

using namespace tabrix::samples;

void measure(harness::Run& run, WeightingMode mode) {
    const analysis::ShiftedHeights input(run);
    constexpr int classCount = 4;
    std::vector<ShapeRow> squares;
    for (int number = 1; number <= classCount; ++number) {
        const double from = harness::benchExtent * number / 5, to = from + harness::benchExtent / 20;
        squares.push_back({Shape::region({rectangleRing(from, from, to, to)}), double(number)});
    }
    const std::string teaching = writeShapeTable(run.folder().path("teaching.tab"), squares);

    int round = 0;
    run.measure([&] {
        const std::string output = run.folder().path("classes" + std::to_string(++round) + ".tab");
        std::vector<double> weights(input.count, 1), errors(classCount + 1);
        gridfile::throwIfFailed(luPotentialFunctionsGRD(input.count, input.grids(), teaching.c_str(), 1, weights.data(),
                                                        2, nullptr, 0, int(mode), output.c_str(), errors.data(),
                                                        nullptr));
        return errors.back();
    });
}

const harness::Workload combined("classifier", {"4000"}, "200",
                                 [](harness::Run& run) { measure(run, WeightingMode::Statistical); });
const harness::Workload separate("classifier-unweighted", {"4000"}, "200",
                                 [](harness::Run& run) { measure(run, WeightingMode::None); });

}  // namespace
}  // namespace potfunc
