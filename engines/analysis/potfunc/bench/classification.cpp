// Four classes over six grids of SIZE x SIZE cells; from their files to the finished grid. Each is taught by a square
// of a twentieth of the side, or by fifty long, slanting fields.
#include "engines/analysis/potfunc/luPotFunc.h"
#include "engines/analysis/tests/shifted_heights.h"
#include "tables/tests/sample_tables.h"

namespace potfunc {
namespace {

using namespace tabrix::samples;

constexpr int classCount = 4;

std::vector<ShapeRow> squares() {
    std::vector<ShapeRow> regions;
    for (int number = 1; number <= classCount; ++number) {
        // Square 1 runs from 0.2 to 0.25 of the extent in both directions and square 4 from 0.8 to
        // 0.85, so they lie apart on the diagonal.
        const double from = harness::benchExtent * number / 5, to = from + harness::benchExtent / 20;
        regions.push_back({Shape::region({rectangleRing(from, from, to, to)}), double(number)});
    }
    return regions;
}

std::vector<ShapeRow> slantingFields() {
    std::vector<ShapeRow> regions;
    for (int field = 0; field < 200; ++field) {
        // Fields are 0.002 wide and begin 0.0035 apart, which leaves a gap between neighbours. The
        // last begins at 0.6965 and its slant carries it to 0.9985 of the extent, still inside.
        const double west = 0.0035 * field;
        Path ring{{west, 0.01}, {west + 0.002, 0.01}, {west + 0.302, 0.99}, {west + 0.3, 0.99}};
        for (tabrix::TbxlPoint& corner : ring)
            corner = {corner.x * harness::benchExtent, corner.y * harness::benchExtent};
        // Neighbouring fields take the classes 1, 2, 3 and 4 in turn, which gives 200 / 4 = 50
        // fields to each.
        regions.push_back({Shape::region({ring}), 1.0 + field % classCount});
    }
    return regions;
}

void measure(harness::Run& run, WeightingMode mode, const std::vector<ShapeRow>& regions) {
    const analysis::ShiftedHeights input(run);
    const std::string teaching = writeShapeTable(run.folder().path("teaching.tab"), regions);

    int round = 0;
    run.measure([&] {
        const std::string output = run.folder().path("classes" + std::to_string(++round) + ".tab");
        // The call overwrites the weights with normalised ones, so each round starts with fresh
        // ones. The errors need one entry more than there are classes, for the total that is
        // returned below.
        std::vector<double> weights(input.count, 1), errors(classCount + 1);
        gridfile::throwIfFailed(luPotentialFunctionsGRD(input.count, input.grids(), teaching.c_str(), 1, weights.data(),
                                                        2, nullptr, 0, int(mode), output.c_str(), errors.data(),
                                                        nullptr));
        return errors.back();
    });
}

const harness::Workload combined("classifier", {"4000"}, "200",
                                 [](harness::Run& run) { measure(run, WeightingMode::Statistical, squares()); });
// Without combining, each grid is a feature: at 2 degrees, six grids give 2^6 = 64 terms, against
// 2^3 = 8 for the three combined features.
const harness::Workload separate("classifier-unweighted", {"4000"}, "200",
                                 [](harness::Run& run) { measure(run, WeightingMode::None, squares()); });
const harness::Workload fields("classifier-fields", {"2000"}, "200",
                               [](harness::Run& run) { measure(run, WeightingMode::Statistical, slantingFields()); });

}  // namespace
}  // namespace potfunc
