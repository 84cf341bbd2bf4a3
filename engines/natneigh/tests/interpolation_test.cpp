#include "engines/natneigh/exports.h"
#include "engines/natneigh/tests/gridding_fixture.h"

namespace natneigh {
namespace {

using testing::ElementsAre;
using testing::StartsWith;

class Interpolation : public GriddingFixture {
protected:
    /// 40 by 30, so with a diagonal of 50.
    const Records triangle{{0, 0, 1}, {40, 0, 2}, {0, 30, 3}};
};

int cancelAtOnce(int) {
    return 0;
}

TEST_F(Interpolation, TellsHowTheGridWasMade) {
    ASSERT_EQ(aggregate(triangle, {.technique = 1, .aggregationDistance = 0.5, .statistics = 518}), 0U);
    const platform::Module engine = platform::loadModule("luNatNeigh.dll");
    ASSERT_EQ(engine.proc<decltype(::luNatNeigh)>("luNatNeighStdCall")({.projectFile = projectPath.c_str(),
                                                                        .gridFile = outputPath.c_str(),
                                                                        .maxTriangleSide = 51,
                                                                        .hullMargin = 3,
                                                                        .cellSize = 2,
                                                                        .solutionMethod = 2,
                                                                        .hermitianSmoothing = 1,
                                                                        .slopeWeight = 3,
                                                                        .restrictOvershoot = 1}),
              0U);
    EXPECT_THAT(folder.names(), ElementsAre("output.grd", "output.tab", "points.pnt"));
    std::vector<std::string> lines;
    for (const auto& entry : testgrids::readGrid(outputPath).metadata) {
        if (entry.key.starts_with("\\Lu\\")) lines.push_back(entry.key.substr(4) + "=" + entry.value);
    }
    EXPECT_THAT(lines, ElementsAre("Grid=Numeric", "Creation Method=Natural Neighbour Interpolator (3.5)",
                                   "Source File=/data/wells.tab", "Z_Column=Depth", "Aggregation Type=Cluster Regions",
                                   "Aggregation Distance=0.5", "Aggregation Value=Expected Value", "Cell Size=2",
                                   "Max Triangle Side Length=50", "Hull Margin=3", "Corner Increment=15",
                                   "Solution Method=Slope", "Slope Weight Factor=3", "Slope Exponent=2",
                                   "Skewness Factor=1", "Hermitian Smoothing=Yes", "Allow Overshoot / Undershoot=No",
                                   StartsWith("Date="), StartsWith("Created By=")));
}

TEST_F(Interpolation, NotesItsSettingsInTheProject) {
    ASSERT_EQ(aggregate(triangle), 0U);
    const std::string before = folder.read("merged.BAG");
    ASSERT_EQ(interpolate({.hullMargin = 1000,
                           .cornerIncrement = 30,
                           .writeHullTable = 1,
                           .cellSize = 30,
                           .solutionMethod = 2,
                           .skewness = 4,
                           .hermitianSmoothing = 1,
                           .slopeWeight = 5,
                           .slopeExponent = 6,
                           .restrictOvershoot = 1,
                           .progress = cancelAtOnce}),
              cancelled);
    std::string expected = before;
    const std::pair<int, double> reals[] = {{296, 50}, {304, 1000}, {312, 30}, {320, 30},
                                            {332, 4},  {340, 6},    {348, 5},  {360, -1}};
    for (const auto& [offset, value] : reals) platform::putF64(&expected[offset], value);
    expected[328] = 2;
    expected[330] = expected[356] = expected[372] = 1;
    EXPECT_EQ(folder.read("merged.BAG"), expected);

    ASSERT_EQ(interpolate({.boundaryMode = 2,
                           .maxTriangleSide = 9,
                           .hullMargin = 7,
                           .cellSize = 1,
                           .solutionMethod = 0,
                           .hermitianSmoothing = 1,
                           .slopeWeight = 50,
                           .restrictOvershoot = 1,
                           .progress = cancelAtOnce}),
              cancelled);
    EXPECT_EQ(readAggHeader(projectPath).gridding, (NatNeighParameterBlock{9, 0, 1, 10, 0, 0, 0, 2, 2, 0, -1, 0, 0}));
}

TEST_F(Interpolation, RefusesBadSettingsAndLeavesTheProjectAlone) {
    ASSERT_EQ(aggregate(triangle), 0U);
    const auto before = files();
    const std::pair<NatNeighParams, LuErrorCode> cases[] = {
        {{.hullMargin = 0, .cellSize = 0}, outOfRange},
        {{.hullMargin = 1001, .cellSize = 1}, outOfRange},
        {{.hullMargin = 1, .cornerIncrement = 30.5, .cellSize = 1}, outOfRange},
        {{.hullMargin = 1, .cornerIncrement = 0.9, .cellSize = 1}, outOfRange},
        {{.hullMargin = 1, .boundaryTable = nullptr, .cellSize = 1}, outOfRange},
        {{.hullMargin = 1, .cellSize = 0, .solutionMethod = 3}, status::badCellSize},
        {{.hullMargin = 1, .cellSize = 30.01}, status::badCellSize},
        {{.hullMargin = 1, .cellSize = NAN}, outOfRange},
        {{.hullMargin = 1, .cellSize = 1, .solutionMethod = 3}, outOfRange},
        {{.hullMargin = 1, .cellSize = 1, .skewness = 0.0009}, outOfRange},
        {{.hullMargin = 1, .cellSize = 1, .solutionMethod = 2, .slopeWeight = 10}, outOfRange},
        {{.hullMargin = 1, .cellSize = 1, .solutionMethod = 2, .slopeExponent = -1}, outOfRange},
    };
    for (const auto& [params, code] : cases) {
        EXPECT_EQ(interpolate(params), code);
        EXPECT_EQ(platform::lastError(), code);
    }
    EXPECT_TRUE(files() == before);
}

TEST_F(Interpolation, RefusesPointsThatGiveNoGrid) {
    const NatNeighParams params{.hullMargin = 1, .writeHullTable = 1, .cellSize = 0.0005};
    const std::pair<Records, LuErrorCode> cases[] = {
        {numbered({{0, 0}, {5, 5}}), status::fewerThanThreePoints},
        {numbered({{0, 0}, {5, 5}, {5, 5}}), status::pointsOnOneLine},
        {numbered({{0.1, 0.3}, {0.2, 0.6}, {0.7, 2.1}, {1.3, 3.9}}), status::pointsOnOneLine},
        {triangle, status::gridTooLarge},
    };
    for (const auto& [records, code] : cases) {
        ASSERT_EQ(aggregate(records), 0U);
        EXPECT_EQ(interpolate(params), code);
        EXPECT_THAT(folder.names(), ElementsAre("merged.BAG", "points.pnt"));
    }
}

TEST_F(Interpolation, NeverTouchesAFileThatIsNoProject) {
    const NatNeighParams params{.hullMargin = 1, .cellSize = 1};
    EXPECT_EQ(interpolate(params), status::cannotOpenProject);
    ASSERT_EQ(aggregate(triangle), 0U);
    const std::string sound = folder.read("merged.BAG");
    const auto spoilt = [&](std::size_t offset) { return std::string(sound).replace(offset, 4, "\xFF\xFF\xFF\xFF"); };
    for (const std::string& bytes : {sound.substr(0, 500), sound.substr(0, sound.size() - 1), spoilt(0), spoilt(9),
                                     spoilt(41), spoilt(256), spoilt(268), spoilt(1028), spoilt(1024 + 48)}) {
        folder.write("merged.BAG", bytes);
        EXPECT_EQ(interpolate(params), status::wrongFileKind);
        EXPECT_EQ(folder.read("merged.BAG"), bytes);
    }
}

TEST_F(Interpolation, NeedsThePublicLibrary) {
    ASSERT_EQ(aggregate(triangle), 0U);
    platform::freeModule(api);
    EXPECT_EQ(interpolate({.hullMargin = 1, .cellSize = 1}), status::apiNotLoaded);
}

TEST_F(Interpolation, MayEndAtTheBoundary) {
    ASSERT_EQ(aggregate(triangle), 0U);
    ASSERT_EQ(interpolate({.hullMargin = 1, .writeHullTable = 1, .keepWorkFiles = 1, .cellSize = 1}), 0U);
    EXPECT_THAT(folder.names(), testing::Contains("mergedB.TAB"));
    EXPECT_THAT(folder.names(), testing::Each(testing::Not(StartsWith("output"))));
}

TEST_F(Interpolation, LeavesAnOlderGridAfterACancelOrOnAFullDisk) {
    gridOf(triangle, {.hullMargin = 1, .cellSize = 1});
    ASSERT_EQ(aggregate(sampled(scattered(2000), rough)), 0U);
    const auto run = [&](ProgressCallback progress) {
        return interpolate(
            {.hullMargin = 0.1, .writeHullTable = 1, .cellSize = 0.01, .solutionMethod = 2, .progress = progress});
    };
    ASSERT_EQ(run(cancelAtOnce), cancelled);
    expectCleanCancels(run, 99);
    expectCleanFailuresOnFullDisk([&] { return run(nullptr); });
}

}  // namespace
}  // namespace natneigh
