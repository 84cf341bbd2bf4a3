/*
 * Tests the summing of a value grid by the classes of a second grid, both as a plain table with a
 * row for each class and as a table of region objects. The fixture holds the two grids that run
 * passes on, so a test sets values and classes before it calls run or rows. Most value grids are
 * constant, which makes the expected sums a matter of counting nodes.
 */
#include <random>

#include "engines/analysis/demograph/luDemograph.h"
#include "engines/analysis/region_table.h"
#include "engines/analysis/tests/engine_test.h"

namespace demograph {
namespace {

using gridfile::GridHeader;
using tabrix::samples::rowTexts;
using testing::ElementsAre;
using testing::IsEmpty;

class ClassSums : public analysis::EngineTest {
protected:
    ClassSums() : EngineTest("luDemograph.dll") {}

    void setClasses(const testgrids::ClassRows& rows, const std::vector<std::string>& texts,
                    const testgrids::GridOptions& options = {}) {
        // The number of grids so far goes into the file name, so a second call within a test does
        // not write over the grid of the first.
        classes = addGrid(testgrids::makeClassGrid(folder.path("classes" + std::to_string(gridCount())) + ".tab", rows,
                                                   texts, options));
    }
    LuErrorCode run(bool objects, bool density = false, ProgressCallback progress = nullptr) {
        return EXPORTED(demograph, luDemographicAnalysis)(values, classes, output.c_str(), objects, density, progress);
    }
    std::vector<std::string> rows(bool objects, bool density = false) {
        EXPECT_EQ(run(objects, density), 0u);
        return rowTexts(output);
    }

    const Surface ones = [](double, double) { return 1; };
    const GridHeader* values = nullptr;
    const GridHeader* classes = nullptr;
};

TEST_F(ClassSums, EachValueGoesToTheCellThatHoldsIt) {
    // Nodes from -75 to 175 by 10; the cells of the classes meet at 50 and end at -50 and 150.
    values = addGrid("people", 26, 26, [](double x, double y) { return x == 5 && y == 5 ? testgrids::null : 2; },
                     {.xmin = -75, .ymin = -75, .cellSize = 10, .description = "People"});
    // Rows are given from the north. Each cell takes 10 by 10 nodes of value 2, which is 200:
    // class 1 has two cells and so 400, class 2 has one with a null node and so 198.
    setClasses({{1, 0}, {2, 1}}, {"a \"b\"\tc", " wood", "unused"}, {.cellSize = 100});
    EXPECT_THAT(rows(false), ElementsAre("\"a \"\"b\"\"\tc\"\t400", "\" wood\"\t198", "\"unused\"\t0"));
    EXPECT_THAT(fieldNames(output), ElementsAre("Class", "People"));
    ASSERT_EQ(run(false, true), 0u);
    // Sums divided by the area of the class: 400 / 20,000 and 198 / 10,000. The unused class has
    // no area and gets 0.
    EXPECT_THAT(numbersOf(output, 2), ElementsAre(ElementsAre(0.02), ElementsAre(0.0198), ElementsAre(0)));

    setClasses({{1, 1}, {1, 1}}, {"far"}, {.xmin = 1e6, .cellSize = 100});
    // Without common ground the class is still listed with 0, but no object is made.
    EXPECT_THAT(rows(false), ElementsAre("\"far\"\t0"));
    EXPECT_THAT(rows(true), IsEmpty());
}

TEST_F(ClassSums, ManySmallValuesAndHighClassNumbersAddUp) {
    values = addGrid("people", 1000, 500, [](double, double) { return 0.01; }, {.xmin = -499, .ymin = -499});
    // All 500,000 nodes lie in the south-western cell, whose class 40000 is beyond a signed 16-bit
    // number. Their sum is 500,000 * 0.01 = 5000.
    setClasses({{1, 1}, {40000, 1}}, std::vector<std::string>(40000, "c"), {.cellSize = 2000});
    ASSERT_EQ(run(false), 0u);
    EXPECT_NEAR(numbersOf(output, 2).at(39999).at(0), 5000, 0.001);
}

TEST_F(ClassSums, EnclosedAreasComeFirstAndAreHoles) {
    values = addGrid("people", 7, 6, ones);
    setClasses({{1, 1, 1, 1, 1, 1, 0},
                {1, 2, 2, 2, 1, 1, 0},
                {1, 2, 1, 2, 1, 1, 2},
                {1, 2, 2, 2, 1, 1, 0},
                {1, 1, 1, 1, 1, 1, 0},
                {0, 0, 0, 0, 0, 0, 1}},
               {"a", "b"});
    // The lone cell in the last row touches the big area only at a corner and stays a region of
    // its own. The frame of class 1 has 30 cells less the 9 inside it, so 21.
    EXPECT_THAT(rows(true), ElementsAre("\"a\"\t1", "\"a\"\t1", "\"b\"\t8", "\"a\"\t21", "\"b\"\t1"));
    analysis::RegionTable regions(output, testgrids::planeInMetres);
    // In any order, because the corner at which a ring starts is left open.
    EXPECT_THAT(regions.readRings(1).at(0),
                testing::UnorderedElementsAre(geometry::Point2{5.5, -0.5}, geometry::Point2{6.5, -0.5},
                                              geometry::Point2{6.5, 0.5}, geometry::Point2{5.5, 0.5}));
    // The outline and one hole; what lies inside the hole has rows of its own.
    EXPECT_EQ(regions.readRings(4).size(), 2u);
}

TEST_F(ClassSums, EachRegionOfARandomMapHoldsAsMuchAsItsArea) {
    std::mt19937 random(9);
    testgrids::ClassRows cells(40, std::vector<std::uint16_t>(50));
    double covered = 0;
    // Four of six random numbers become class 2, which gives large regions with many holes. Cells
    // of class 0 belong to no region and are not counted.
    for (auto& row : cells)
        for (auto& cell : row) covered += (cell = std::min<int>(random() % 6, 2)) != 0;
    setClasses(cells, {"a", "b"});
    values = addGrid("people", 50, 40, ones);
    ASSERT_EQ(run(true), 0u);
    analysis::RegionTable regions(output, testgrids::planeInMetres);
    for (int row = 1; row <= regions.table().rowCount(); ++row) {
        const std::vector<geometry::Ring> rings = regions.readRings(row);
        // The first ring is the outline. It is taken twice because the loop subtracts every ring,
        // itself included: an outline of 9 with a hole of 1 gives 18 - 9 - 1 = 8.
        double area = 2 * std::abs(geometry::clockwiseArea(rings.at(0)));
        for (const geometry::Ring& ring : rings) area -= std::abs(geometry::clockwiseArea(ring));
        ASSERT_NEAR(regions.numberIn(2), area, 1e-6) << row;
        covered -= regions.numberIn(2);
    }
    // Exact, since all sums are whole numbers: no cell is lost or counted twice.
    EXPECT_EQ(covered, 0);
}

TEST_F(ClassSums, FailuresLeaveTheOlderTable) {
    const GridHeader* good = values = addGrid("people", 30, 30, ones);
    const GridHeader* projected = addGrid("projected", 30, 30, ones, {.coordSys = analysis::utm32});
    const GridHeader* cut = addGrid("cut", 30, 30, ones);
    cutShort(*cut);
    testgrids::ClassRows chessboard(30, std::vector<std::uint16_t>(30));
    // Classes alternate along rows and columns, so no cell joins a neighbour and the objects
    // number 900.
    for (int cell = 0; cell < 900; ++cell) chessboard[cell / 30][cell % 30] = 1 + (cell + cell / 30) % 2;
    setClasses(chessboard, {"a", "b"});
    // This success writes the table that the failures below must leave as it is.
    ASSERT_EQ(run(false), 0u);
    const auto before = files();

    EXPECT_EQ(run(true, false, analysis::cancelFrom<80>), status::cancelled);
    EXPECT_EQ(luDemographicAnalysis(values, classes, classes->gridPath, 0, 0, nullptr), status::outOfRange);
    for (const auto& [grid, code] : {std::pair(projected, status::ERR_COORDSYS_MISMATCH),
                                     {cut, status::readFailed},
                                     {classes, status::wrongGridType}}) {
        values = grid;
        EXPECT_EQ(run(false), code);
    }
    // The loop left the class grid here, which would fail for its type before the disk limit
    // matters.
    values = good;
    const harness::FileSizeLimit fullDisk(6000);
    // Only the message number is compared, as the rest of the code tells the cause.
    EXPECT_EQ(gridfile::messageNumber(run(true)), gridfile::messageNumber(status::tableFailure(0)));
    EXPECT_EQ(files(), before);
}

}  // namespace
}  // namespace demograph
