/*
 * Calls engine functions with output names that would hit the files of their own source, handing
 * each call as a function of the output name to one shared check.
 */
#include "engines/geometry/tests/source_guard.h"
#include "engines/tin/tests/engine_fixture.h"

namespace tin {
namespace {

using Source = EngineFixture;

TEST_F(Source, NoOutputTakesThePlaceOfItsFiles) {
    const double diagonal = writePoints(numbered(geometry::samples::lattice(4, 4)));
    nameSource(folder, pointPath);
    const auto expect = [&](const std::function<LuErrorCode(const char*)>& run, const std::vector<std::string>& outputs,
                            const std::string& neighbour) {
        // The calls share one folder, so a link.tab from the call before must be gone.
        platform::removeFile(folder.path("link.tab"));
        expectSourceToStay(folder, [&](const std::string& output) { return run(output.c_str()); }, outputs, neighbour);
    };
    // The calls that take tinPath read points.tri, and no other line here writes it, so this one
    // has to come first.
    expect(
        [&](const char* output) {
            return luGetTriangles(pointPath.c_str(), output, diagonal, 0, AggregationMethod::Average, nullptr);
        },
        {"wells.TAB", "wells.dat", "wells.MAP", "link.tab"}, "points.tri");
    expect([&](const char* output) { return luCellTriLinearRun(tinPath.c_str(), output, 0.5, 0, "", nullptr); },
           spellingsOfSource, "linear.tab");
    expect([&](const char* output) { return luCellTriAkimaRun(tinPath.c_str(), output, 0.5, 2, 2, 0, "", nullptr); },
           spellingsOfSource, "wells_1.tab");
    // Here the name under test is the fifth argument, and the main output stays at outputPath.
    expect(
        [&](const char* output) {
            return luCellTriLinearRun(tinPath.c_str(), outputPath.c_str(), 0.5, 1, output, nullptr);
        },
        {"wells.MAP"}, "wells.kvf");
    const RegionStyle style{};
    expect(
        [&](const char* output) {
            return luVoronoi(tinPath.c_str(), output, "", WidthMode::Distance, 1, 0, 0, 8, &style, "", 0, nullptr);
        },
        spellingsOfSource, "regions.tab");
    expect(
        [&](const char* output) {
            // The function wants a writable buffer, so each run gets its own copy.
            std::string name = output;
            return luSimpleAggregation(pointPath.c_str(), name.data(), 1, AggregationMethod::Average, 0, nullptr);
        },
        spellingsOfSource, "merged.tab");
}

}  // namespace
}  // namespace tin
