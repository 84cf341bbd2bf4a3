#include "engines/geometry/tests/source_guard.h"
#include "engines/natneigh/tests/gridding_fixture.h"

namespace natneigh {
namespace {

using Source = GriddingFixture;

/// The point table has the base name of all outputs, which is likely to be that of the source.
TEST_F(Source, NoOutputTakesThePlaceOfItsFiles) {
    writePoints(sampled(scattered(40), rough));
    nameSource(folder, pointPath);
    const auto aggregateInto = [&](const std::string& output) {
        return luComplexAggregationVarA(
            {.pointFile = pointPath.c_str(), .outputName = output.c_str(), .writePointTable = 1});
    };
    expectSourceToStay(folder, aggregateInto, {"wells.BAG", "WELLS", "link.BAG"}, "merged.BAG");

    platform::removeFile(folder.path("link.tab"));
    const auto interpolateInto = [&](const std::string& output) {
        return luNatNeigh(
            {.projectFile = projectPath.c_str(), .gridFile = output.c_str(), .hullMargin = 0.1, .cellSize = 0.1});
    };
    expectSourceToStay(folder, interpolateInto, spellingsOfSource, "depth.tab");
}

}  // namespace
}  // namespace natneigh
