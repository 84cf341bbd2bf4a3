#include <chrono>
#include <random>

#include "engines/analysis/potfunc/luPotFunc.h"
#include "engines/analysis/tests/engine_test.h"
#include "platform/parallel.h"
#include "spatial/vkSpatial.h"

namespace potfunc {
namespace {

using gridfile::messageNumber;
using namespace tabrix::samples;
using testgrids::GridContent;
using testgrids::null;
using testing::ElementsAre;
using testing::SizeIs;

ShapeRow square(double x, double y, double side, double classValue) {
    return {Shape::region({rectangleRing(x, y, x + side, y + side)}), classValue};
}

/// Three bands of land, each 20 cells wide, with their own levels in two noisy grids.
class GridRuns : public analysis::EngineTest {
protected:
    GridRuns() : EngineTest("luPotFunc.dll") {}

    void addBands(testgrids::GridOptions options = {}) {
        const auto bands = [&](std::array<double, 3> levels) {
            return [=, this](double x, double) {
                return levels.at(std::lround((x - options.xmin) / options.cellSize) / 20) +
                       double(random() % 100) / 100;
            };
        };
        addGrid("heights", 60, 30, bands({100, 110, 120}), options);
        addGrid("rain", 60, 30, bands({8, 20, 16}), options);
    }

    LuErrorCode classify(const CommonExtent* window = nullptr, ProgressCallback progress = nullptr) {
        return EXPORTED(potfunc, luPotentialFunctionsGRD)(gridCount(), grids.data(), teaching.c_str(), 1,
                                                          weights.data(), 2, window, 0, int(mode), output.c_str(),
                                                          errors.data(), progress);
    }
    LuErrorCode learn() {
        return EXPORTED(potfunc, luPotFuncCalcCoeff)(gridCount(), grids.data(), teaching.c_str(), 1, weights.data(), 2,
                                                     nullptr, 0, int(mode), coefficients.c_str(), nullptr);
    }
    LuErrorCode apply(int classCount) {
        const std::uint8_t colours[15] = {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12};
        return EXPORTED(potfunc, luPotFuncMakeClass)(gridCount(), grids.data(), coefficients.c_str(), 0, weights.data(),
                                                     2, nullptr, 0, int(mode), classCount, colours, output.c_str(),
                                                     nullptr);
    }

    void expectClasses(const std::function<int(int x, int y)>& expected) const {
        const GridContent grid = testgrids::readGrid(output);
        for (int row = 0; row < grid.lattice.nrows; ++row)
            for (int x = 0; x < grid.lattice.ncols; ++x)
                ASSERT_EQ(grid.classAt(row, x), expected(x, grid.lattice.nrows - 1 - row)) << x << ", row " << row;
    }

    std::vector<std::string> classTexts() const {
        std::vector<std::string> texts;
        for (const gridfile::ClassEntry& entry : testgrids::readGrid(output).entries) texts.push_back(entry.text);
        return texts;
    }

    const std::string teaching = writeShapeTable(folder.path("teaching.tab"),
                                                 {square(2, 2, 12, 5), square(23, 9, 14, -2.9), square(44, 3, 9, 7)});
    const std::string coefficients = folder.path("coefficients.tab");
    WeightingMode mode = WeightingMode::Statistical;
    std::vector<double> weights{3, 1, 1}, errors = std::vector<double>(8, -1);
    std::mt19937 random{3};
};

TEST_F(GridRuns, LandComesBackAsTheClassThatItsRegionTaught) {
    addBands();
    for (const WeightingMode weighting : {WeightingMode::None, WeightingMode::User, WeightingMode::Statistical}) {
        mode = weighting;
        SCOPED_TRACE(int(mode));
        ASSERT_EQ(classify(), 0u);
        // One pass over the samples need not get the last of them right.
        const std::vector<std::uint16_t> cells = testgrids::readGrid(output).classes;
        int wrong = 0;
        for (std::size_t cell = 0; cell < cells.size(); ++cell) wrong += cells[cell] != 1 + cell % 60 / 20;
        EXPECT_LT(wrong, 18);
        EXPECT_LT(errors[3], 1);
        EXPECT_EQ(errors[4], -1);
        EXPECT_EQ(weights[0], mode == WeightingMode::Statistical ? 0.5 : 0.75);
    }
    EXPECT_THAT(classTexts(), ElementsAre("Class 5", "Class -2", "Class 7", "Background"));
    const GridContent grid = testgrids::readGrid(output);
    EXPECT_EQ(grid.lattice, grids[0]->lattice());
    EXPECT_EQ(grid.entries.back().colour, (gridfile::Rgb{237, 245, 211}));
    EXPECT_NE(grid.entries[0].colour, grid.entries[1].colour) << "though their regions have no colour";
}

TEST_F(GridRuns, LakesAreCutOutOfTheirShoreAndIslandsBelongToTheirRegion) {
    // A forest around a lake, and two patches of heath, of which the first is too small to teach.
    const auto isLake = [](double x, double y) { return x >= 10 && x <= 24 && y >= 6 && y <= 22; };
    const auto coverOf = [&](double x, double y) { return isLake(x, y) ? 1 : x > 38 ? 2 : 0; };
    addGrid("heights", 60, 30, [&](double x, double y) { return 50 * coverOf(x, y) + double(random() % 100) / 100; });
    addGrid("rain", 60, 30,
            [&](double x, double y) { return 9 * (coverOf(x, y) == 1) + double(random() % 100) / 100; });
    const Path shore = rectangleRing(10, 6, 24, 22);
    writeShapeTable(teaching,
                    {{Shape::region({rectangleRing(2, 2, 34, 28), shore}), 1},
                     {Shape::region({shore}), 2},
                     {Shape::region({rectangleRing(40.2, 1.2, 40.7, 1.7), rectangleRing(42, 3, 57, 27)}), 3}});
    mode = WeightingMode::None;
    ASSERT_EQ(classify(), 0u);
    EXPECT_EQ(errors[3], 0);
    expectClasses([&](int x, int y) { return 1 + coverOf(x, y); });
}

TEST_F(GridRuns, AClassWithOneUsableCellDelaysNothing) {
    static std::chrono::steady_clock::time_point deadline;
    deadline = std::chrono::steady_clock::now() + std::chrono::seconds(15);
    addGrid("heights", 600, 600, [&](double x, double) { return x / 300 + double(random() % 100) / 100; });
    addGrid("rain", 600, 600, [&](double x, double y) { return x > 300 && (x != 400 || y != 9) ? null : x + y; });
    writeShapeTable(teaching, {square(0, 0, 299.5, 1), square(300.5, 0, 299, 2)});
    EXPECT_EQ(classify(nullptr, [](int) { return int(std::chrono::steady_clock::now() < deadline); }), 0u);
}

TEST_F(GridRuns, NullCellsTeachNothingAndAreBackgroundLikeThoseOutsideTheWindow) {
    addBands({.xmin = 0, .cellSize = 0.1});
    // Coarser, shifted, and null under most of the first region.
    addGrid("slope", 40, 40, [](double x, double y) { return y > 0.3 && y < 1.1 && x < 1.5 ? null : x; },
            {.xmin = -1, .ymin = -1, .cellSize = 0.2});
    writeShapeTable(teaching, {square(0.05, 0.45, 1.2, 1), square(2.3, 0.9, 1.4, 2), square(4.4, 0.3, 1.2, 3)});
    mode = WeightingMode::None;
    weights = {1, 1, 0};
    const CommonExtent window{0.3, -7, 5.1, 2.3};
    ASSERT_EQ(classify(&window), 0u);
    const GridContent grid = testgrids::readGrid(output);
    ASSERT_EQ(grid.classes.size(), 60u * 30);
    expectClasses([&](int x, int y) -> int {
        const bool isAtRimOfGap = x <= 16 && y >= 2 && y <= 12, isInGap = x <= 14 && y >= 4 && y <= 10;
        if (x < 3 || x > 51 || y > 23 || isInGap) return 4;
        return isAtRimOfGap && grid.classAt(29 - y, x) == 4 ? 4 : 1 + x / 20;
    });
}

TEST_F(GridRuns, RegionsOfAnotherProjectionAreConverted) {
    addBands({.xmin = 700000, .ymin = 5200000, .cellSize = 100, .coordSys = analysis::utm32});
    std::vector<ShapeRow> regions;
    for (int band = 0; band < 3; ++band) {
        Path ring = rectangleRing(700250 + band * 2000, 5200250, 701650 + band * 2000, 5202000);
        const std::int32_t count = 4;
        ASSERT_EQ(spatial::luReProjectPoints(&count, &ring[0].x, analysis::utm32, analysis::utm33, nullptr, nullptr),
                  0u);
        regions.push_back({Shape::region({ring}), band + 1.0});
    }
    writeShapeTable(teaching, regions, analysis::utm33);
    ASSERT_EQ(classify(), 0u);
    expectClasses([](int x, int) { return 1 + x / 20; });
}

TEST_F(GridRuns, StoredCoefficientsClassifyAlikeOnAnyNumberOfThreads) {
    for (const char* name : {"a", "b", "c"})
        addGrid(name, 300, 400, [&](double x, double) { return x + random() % 90; });
    ASSERT_EQ(classify(), 0u);
    const GridContent direct = testgrids::readGrid(output);
    EXPECT_GT(errors[3], 1) << "the classes overlap in their values";

    const platform::WorkerLimit alone(1);
    ASSERT_EQ(learn(), 0u);
    EXPECT_THAT(fieldNames(coefficients),
                ElementsAre("Coeff#1", "Coeff#2", "Coeff#3", "Coeff#4", "Coeff#5", "Coeff#6", "Coeff#7", "Coeff#8"));
    EXPECT_THAT(rowTexts(coefficients), SizeIs(2));
    ASSERT_EQ(apply(3), 0u);
    EXPECT_EQ(testgrids::readGrid(output).classes, direct.classes);
    EXPECT_THAT(classTexts(), ElementsAre("Class 1", "Class 2", "Class 3", "Background"));
    EXPECT_EQ(testgrids::readGrid(output).entries[3].colour, (gridfile::Rgb{10, 11, 12}));

    EXPECT_EQ(apply(4), status::preparationFailed);
    EXPECT_EQ(apply(2), status::preparationFailed) << "the third class would take the last one's place";
    grids.pop_back();
    mode = WeightingMode::None;
    EXPECT_EQ(apply(3), status::preparationFailed);
}

TEST_F(GridRuns, FeaturesAreTheWeightedMomentsOfTheScores) {
    // Scores of -1 and 1 in all four combinations. A table with the single term 2 x feature, less a constant, shows
    // where that feature reaches a level.
    addGrid("first", 2, 2, [](double x, double) { return 1e6 + x; });
    addGrid("second", 2, 2, [](double, double y) { return 5 + 40 * y; });
    mode = WeightingMode::User;
    const struct {
        const char* coefficients;
        std::vector<std::uint16_t> classes;
    } cases[] = {
        {"-1.99\t1\t0\t0\t0\t0\t0\t0", {2, 2, 2, 1}},  // 0.75 z0 - 0.25 z1 is -1, 0.5, -0.5, 1
        {"-0.99\t1\t0\t0\t0\t0\t0\t0", {2, 1, 2, 1}},
        {"-0.99\t0\t1\t0\t0\t0\t0\t0", {1, 1, 1, 1}},  // 0.75 z0² - 0.25 z1² is 0.5
        {"-1.01\t0\t1\t0\t0\t0\t0\t0", {2, 2, 2, 2}},
        {"-1.99\t0\t0\t0\t1\t0\t0\t0", {2, 1, 1, 2}},  // z0 z1
        {"-2.01\t0\t0\t0\t1\t0\t0\t0", {2, 2, 2, 2}},
    };
    for (const auto& example : cases) {
        writePlainTable(coefficients, std::vector(8, tabrix::makeFieldInfo("Coeff", tabrix::FieldType::Float)),
                        {example.coefficients});
        weights = {3, -1};
        ASSERT_EQ(apply(2), 0u);
        EXPECT_EQ(testgrids::readGrid(output).classes, example.classes) << example.coefficients;
    }
}

TEST_F(GridRuns, TeachingTablesAreJudged) {
    addBands();
    const ShapeRow diamond{Shape::region({{{5, 15}, {15, 5}, {25, 15}, {15, 25}}}), 2};
    // Two fields whose common border passes through cells, one that reaches over it, and a wood around a clearing.
    const ShapeRow west{Shape::region({{{0, 0}, {20, 0}, {10, 20}, {0, 20}}}), 1};
    const ShapeRow east{Shape::region({{{20, 0}, {40, 0}, {40, 20}, {10, 20}}}), 2};
    const ShapeRow across{Shape::region({{{18, 0}, {40, 0}, {40, 20}, {8, 20}}}), 2};
    // A field that borders on two others. Their common corner was rounded, and now lies 0.03 inside it.
    const ShapeRow field{Shape::region({{{0, 0}, {20.01, 0}, {10.01, 20}, {0, 20}}}), 1};
    const ShapeRow southEast{Shape::region({{{20.01, 0}, {40, 0}, {40, 10.5}, {14.73, 10.5}}}), 2};
    const ShapeRow northEast{Shape::region({{{14.73, 10.5}, {40, 10.5}, {40, 20}, {10.01, 20}}}), 3};
    const ShapeRow withClearing{Shape::region({rectangleRing(0, 0, 28, 28), rectangleRing(5, 5, 20, 20)}), 1};
    const ShapeRow line{Shape::polyline({{{30, 5}, {40, 25}}}), 3};
    const std::pair<std::vector<ShapeRow>, LuErrorCode> cases[] = {
        {{square(0, 0, 9, 1), diamond}, 0},
        {{square(0, 0, 20, 1), square(20, 0, 20, 2), square(5, 5, 9, 1), line}, 0},
        {{square(0, 0, 12, 1), diamond}, status::regionsOverlap},
        {{west, east}, 0},
        {{west, across}, status::regionsOverlap},
        {{field, southEast, northEast}, 0},
        {{withClearing, square(5, 5, 15, 2)}, 0},
        {{withClearing, square(4, 5, 15, 2)}, 0},
        {{withClearing, square(3, 5, 15, 2)}, status::regionsOverlap},
        {{square(0, 0, 9, 1)}, status::tooFewClasses},
        {{square(0, 0, 9, 1), square(30, 0, 9, 1.5), square(45, 0, 9, 0), line}, status::tooFewClasses},
        {{square(0, 0, 9, 1), square(100, 0, 9, 2)}, status::tooFewClasses},
        {{square(0, 0, 9, 1), square(30, 0, 9, 2), square(100, 0, 9, 3)}, status::classWithoutCells},
        {{square(0, 0, 9, 1), square(29.6, 4.6, 0.9, 2)}, status::classWithoutCells},
        {std::vector(201, diamond), status::tooManyRegions},
    };
    for (const auto& [regions, status] : cases) {
        writeShapeTable(teaching, regions);
        EXPECT_EQ(classify(), status) << regions.size() << " rows";
        EXPECT_EQ(learn(), status);
    }
    for (const char* clause : {longLatClause, analysis::utm32}) {
        writeShapeTable(teaching, {square(0, 0, 9, 1), diamond}, clause);
        EXPECT_EQ(classify(), status::teachingUnitDiffers);
    }
    tabrix::Table::open(teaching, tabrix::updateMode).remove();
    EXPECT_EQ(classify(), status::teachingUnitDiffers);
}

TEST_F(GridRuns, FailuresLeaveTheOlderGrid) {
    addBands();
    ASSERT_EQ(classify(), 0u);
    const GridHeader *heights = grids[0], *rain = grids[1];
    const auto ramp = [](double x, double) { return x; };
    const GridHeader* cut = addGrid("cut", 60, 30, ramp);
    cutShort(*cut);
    const struct {
        std::vector<const GridHeader*> grids;
        LuErrorCode status;
        ProgressCallback progress = nullptr;
    } cases[] = {
        {{heights}, status::tooFewGrids},
        {{heights, addGrid("apart", 9, 9, ramp, {.xmin = 59.5})}, status::preparationFailed},
        {{heights, addGrid("projected", 9, 9, ramp, {.coordSys = analysis::utm32})}, status::preparationFailed},
        {{heights, addGrid("flat", 60, 30, [](double, double) { return 0.1; })}, status::standardisationFailed},
        {{heights, cut}, status::standardisationFailed},
        {{heights, rain}, status::preparationFailed, analysis::cancelFrom<1>},
        {{heights, rain}, messageNumber(status::cancelled), analysis::cancelFrom<50>},
        {{heights, rain}, messageNumber(status::cancelled), [](int percent) { return int(percent != 5); }},
    };
    const auto before = files();
    for (const auto& failure : cases) {
        grids = failure.grids;
        EXPECT_EQ(classify(nullptr, failure.progress), failure.status);
    }
    for (const std::string& input : {teaching, std::string(rain->tablePath)})
        EXPECT_EQ(luPotentialFunctionsGRD(2, grids.data(), teaching.c_str(), 1, weights.data(), 2, nullptr, 0, 0,
                                          input.c_str(), errors.data(), nullptr),
                  messageNumber(status::outOfRange));
    {
        const harness::FileSizeLimit fullDisk(2000);
        EXPECT_NE(classify(), 0u);
    }
    mode = WeightingMode::User;
    weights = {1, 0};
    EXPECT_EQ(classify(), status::weightingFailed);
    EXPECT_EQ(files(), before);
}

TEST_F(GridRuns, CommonRegionMayBeAnEdge) {
    const auto ramp = [](double x, double) { return x; };
    addGrid("west", 11, 11, ramp);
    addGrid("east", 11, 11, ramp, {.xmin = 10, .ymin = 4});
    CommonExtent shared{};
    ASSERT_EQ(EXPORTED(potfunc, luCommonRegion)(2, grids.data(), &shared), 0u);
    EXPECT_THAT((std::array{shared.xmin, shared.ymin, shared.xmax, shared.ymax}), ElementsAre(10, 4, 10, 10));
    addGrid("beyond", 11, 11, ramp, {.xmin = 10.5});
    EXPECT_EQ(luCommonRegion(3, grids.data(), &shared), status::nothingShared);
}

}  // namespace
}  // namespace potfunc
