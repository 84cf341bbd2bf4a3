/*
 * Checks how grids are read back: blocks and rows of cells, raw class codes, the extent of what is
 * not null, and values at points between nodes. A test makes a small grid with the fixture, opens
 * it and compares cells and result codes exactly. The first row of a grid is its northern one, so
 * in a grid of two rows with ymin 0 and cells of 1, row 0 lies at y = 1. OpenGrid closes its grid
 * by itself, whereas a header from openGridHeader has to be closed by hand.
 */
#include "gridfile/format/storage_tolerance.h"
#include "gridfile/point_sampler.h"
#include "gridfile/tests/grid_test.h"
#include "platform/parallel.h"

namespace gridfile {
namespace {

using Reading = GridTest;

TEST_F(Reading, DeliversBlocksRowAfterRowAndBareMessageNumbers) {
    const OpenGrid grid(values({{1, 2, 3}, {4, null, 6}, {7, 8, 9}}));
    float cells[4] = {};
    EXPECT_EQ(luReadGRDBlock(grid.get(), 1, 1, 2, 2, cells), 0U);
    EXPECT_THAT(cells, ElementsAre(-2e37F, 6, 8, 9));
    // An empty block at the far corner is allowed, although row 3 and column 3 do not exist.
    EXPECT_EQ(luReadGRDBlock(grid.get(), 3, 3, 0, 0, cells), 0U);
    // Columns 1 to 3 are asked for, but the last is 2. The row and block readers return the bare
    // message number 10B, and the full code is left as the last error.
    EXPECT_EQ(luReadGRDRow(grid.get(), 0, 1, 3, cells), 0x10BU);
    EXPECT_EQ(platform::lastError(), 0x2800010BU);
    // In 16 bits 65535 + 2 would wrap to 1 and look valid, so the range check needs a wider sum.
    EXPECT_EQ(luReadGRDRow(grid.get(), 0, 65535, 2, cells), 0x10BU);
    EXPECT_EQ(luReadGRDRow(nullptr, 0, 0, 1, cells), 0x10BU);
    // The block fits the grid but has 9 cells, more than the 4 that the buffer holds.
    EXPECT_EQ(thrownBy([&] { grid.readBlock({0, 0, 3, 3}, cells); }), status::outOfRange);
    EXPECT_EQ(thrownBy([&] { grid.readAllClasses(); }), status::wrongGridType);
}

TEST_F(Reading, ReportsAFileThatIsCutOrGone) {
    const std::string path = values({{1, 2}, {3, 4}});
    GridHeader* grid = openGridHeader(path.c_str());
    float cells[2];
    PointStatus found{};
    double value = 0;
    std::uint16_t corner = 0;

    // The file is cut after its header was read, so the damage shows only when cells are fetched.
    // Some entry points return the bare 103 and others the full code.
    platform::File(path, platform::OpenMode::Update).setSize(1029);
    EXPECT_EQ(luReadGRDRow(grid, 1, 0, 2, cells), 0x103U);
    EXPECT_EQ(platform::lastError(), 0x28000103U);
    EXPECT_EQ(luGetGridValue(0, 0, grid, &found, &value, nullptr), 0x20000103U);
    EXPECT_EQ(luGetNonNullCorners(grid, &corner, &corner, &corner, &corner), 0x103U);
    EXPECT_EQ(LoadHistogram(grid, 16), 0x20000103U);

    // The open header does not keep the file open, so from here on reads find no file and give 102
    // where the cut file gave 103.
    platform::removeFile(path);
    std::uint32_t colour = 0;
    EXPECT_EQ(luReadGRDRow(grid, 1, 0, 2, cells), 0x102U);
    EXPECT_EQ(luFastAccess(grid, 1), 0x102U);
    EXPECT_EQ(luGetGridValue(0, 0, grid, &found, &value, nullptr), 0x20000102U);
    EXPECT_EQ(luReadGridRGBRow(grid, 0, 0, 1, RowDisplay::Plain, &colour), 0x20000106U);
    luCloseGrid(grid);
}

TEST_F(Reading, RawReadersHoldTheFileAndStayInside) {
    const OpenGrid grid(classes({{1, 200}, {3, 4}}, {"a"}, StorageKind::Classes8));
    std::uint32_t codes[2] = {9, 9};
    // A single node cannot be read before a row has been; the call fails and sets the code to 0.
    // After the row read below, nodes of other rows can be read too.
    EXPECT_EQ(luGetRawNode(grid.get(), 0, 0, codes), 0x103U);
    EXPECT_EQ(codes[0], 0U);
    EXPECT_EQ(luGetRawNodeRow(grid.get(), 0, codes), 0U);
    EXPECT_THAT(codes, ElementsAre(1, 200));
    EXPECT_EQ(luGetRawNode(grid.get(), 1, 1, codes), 0U);
    EXPECT_EQ(codes[0], 4U);
    EXPECT_EQ(luGetRawNode(grid.get(), 2, 0, codes), 0x103U);
    // The raw readers report through their result alone, even for a node outside the grid.
    EXPECT_EQ(platform::lastError(), 0U);

    std::uint8_t bytes[4];
    EXPECT_EQ(luGetRawNodeRows8(grid.get(), 0, 2, bytes), 0U);
    EXPECT_THAT(bytes, ElementsAre(1, 200, 3, 4));
    // Rows 1 and 2 are asked for, but the grid ends with row 1.
    EXPECT_EQ(luGetRawNodeRows8(grid.get(), 1, 2, bytes), 0x20000185U);
    EXPECT_EQ(luGetRawNodeRows32(grid.get(), 0, 1, codes), 0x20000174U);

    // The file is held for reading only, and writers must get on all the same.
    const std::uint16_t row[] = {0, 1};
    EXPECT_EQ(luWriteGRCRow(grid.get(), 1, 0, 2, row), 0U);
    // The raw readers gave 200 for the second cell, but the dictionary has one class, so here the
    // code reads as 0.
    EXPECT_THAT(grid.readAllClasses(), ElementsAre(1, 0, 0, 1));
}

TEST_F(Reading, FindsTheCornersOfWhatIsNotNull) {
    std::uint16_t top, bottom, left, right;
    const auto search = [&](const ValueRows& rows) {
        return luGetNonNullCorners(OpenGrid(values(rows)).get(), &top, &bottom, &left, &right);
    };
    // The two values lie at (1,2) and (2,1), so the box runs over rows 1 to 2 and columns 1 to 2,
    // though its own first corner is null.
    ASSERT_EQ(search({{null, null, null}, {null, null, 1}, {null, 1, null}, {null, null, null}}), 0U);
    EXPECT_EQ(std::tuple(top, bottom, left, right), std::tuple(1, 2, 1, 2));
    EXPECT_EQ(search({{null, null}, {null, null}}), 0x20000158U);
}

TEST_F(Reading, LargeBlocksAndManyThreadsReadWhatWasWritten) {
    // The whole grid has 480,000 cells. Heights are whole numbers up to 39999 + 11000 = 50999,
    // which a float holds exactly, so the cells can be compared without a tolerance.
    const Lattice lattice = Lattice::fromCorner(0, 0, 1, 40000, 12);
    const auto height = [](double x, double y) { return x + 1000 * y; };
    const OpenGrid grid(testgrids::makeGrid(table, lattice, height, exact()));
    const auto expectRight = [&](const CellBlock& block) {
        std::vector<float> cells(block.cellCount());
        grid.readBlock(block, cells);
        for (std::size_t i = 0; i < cells.size(); ++i) {
            const int row = block.firstRow + static_cast<int>(i / block.columns);
            ASSERT_EQ(cells[i], height(block.firstColumn + static_cast<int>(i % block.columns), lattice.y(row)));
        }
    };
    expectRight(lattice.allCells());
    expectRight({1, 3, 10, 39000});
    // The blocks overlap nothing and stay inside: the last starts at column 999 * 39 = 38961 and
    // ends before 39011.
    platform::parallelFor(
        40, 1, [&](platform::Share share) { expectRight({0, 999 * static_cast<int>(share.begin), 12, 50}); });

    PointSampler sampler(grid, 3);
    // The height is linear in x and y, so interpolation must hit it exactly: at x = 0.25 and y =
    // 7.5 it is 7500.25.
    for (double x = 0.25; x < 3000; x += 127.9) EXPECT_NEAR(sampler.at(x, 7.5).value, height(x, 7.5), 1e-9);
}

/// A tool has made the grid of one whose steps were nearly 1.
TEST_F(Reading, RestoresWholeNumbersThatWereRestoredBefore) {
    // A single value that is not whole, 64999.1, must keep the grid from being treated as one of
    // whole numbers.
    for (const float code : {64999.F, 64999.1F}) {
        values({{1, 1286}, {code, 65535}}, {.storage = StorageKind::Codes32});
        ASSERT_EQ(luAddMetaData(table.c_str(), std::string(earlierRoundingKey).c_str(), "0.5036"), 0U);
        OpenGrid grid(table);
        grid.restoreWholeNumbers();
        EXPECT_EQ(grid.wholeNumbers() != nullptr, code == 64999);
    }
}

TEST_F(Reading, TurnsPlacesIntoNodesAndBack) {
    const OpenGrid grid(values({{1, 2, 3}, {4, 5, 6}}, {.xmin = 10, .ymin = 20, .cellSize = 2}));
    // Nodes lie at x = 10, 12, 14 and y = 22, 20, and each reaches half a cell further, so places
    // from 9 to 15 and 19 to 23 are inside, edges included. A place midway between nodes goes to
    // the east and north: (11,21) gives row 0, column 1.
    const std::tuple<double, double, LuErrorCode, int, int> cases[] = {{9, 19, 0, 1, 0},
                                                                       {10, 22, 0, 0, 0},
                                                                       {15, 23, 0, 0, 2},
                                                                       {11, 21, 0, 0, 1},
                                                                       {8.999, 20, 0x2817E000, -1, -1},
                                                                       {10, 23.001, 0x2817E000, -1, -1},
                                                                       {std::nan(""), 20, 0x2817E000, -1, -1}};
    for (const auto& [x, y, result, expectedRow, expectedColumn] : cases) {
        int row = -1;
        int column = -1;
        EXPECT_EQ(luWorldToGrid(grid.get(), x, y, &row, &column), result);
        EXPECT_EQ(std::pair(row, column), std::pair(expectedRow, expectedColumn)) << x << ' ' << y;
    }
    double x = 0;
    double y = 0;
    EXPECT_EQ(luGridToWorld(grid.get(), 0, 2, &x, &y), 0U);
    EXPECT_EQ(std::pair(x, y), std::pair(14.0, 22.0));
    EXPECT_EQ(luGridToWorld(grid.get(), 2, 0, &x, &y), 0x2817E000U);
}

class PointValues : public GridTest {
protected:
    static PointValue at(const OpenGrid& grid, double x, double y) {
        // The text starts with a marker so that a test can tell whether the call wrote to it.
        PointValue point{.text = "untouched"};
        EXPECT_EQ(luGetGridValue(x, y, grid.get(), &point.status, &point.value, &point.text), 0U);
        return point;
    }
};

TEST_F(PointValues, AreInterpolatedAsTheCornersAndFlagsAllow) {
    const float n = null;
    const ValueRows full{{10, 20}, {30, 70}};
    // Each case gives rows, flags, x, y and the expected value. In the full grid, (0.25,0) gives
    // 30 + 0.25 * 40 = 40. With one corner null, a plane through the other three is used: without
    // the 20, (0.25,0.25) gives 30 + 10 - 5 = 35. Past the diagonal the nearest corner counts, so
    // (0.9,0.3) gives 70 and (0.9,0.9) null. The tiny offsets check that rounding does not push a
    // point off a diagonal or a grid line.
    const std::tuple<ValueRows, int, double, double, double> cases[] = {
        {full, 0, 1, 1, 20},
        {full, 0, 0.5, 0.5, 32.5},
        {full, 0, 0.25, 0, 40},
        {full, 0, -0.4, 1, 10},
        {full, 0, 1.5, 0.5, 45},
        {full, 0, 0.5, 1.5, 15},
        {full, 0, -0.5, -0.5, 30},
        {full, 1, 0.4, 0.3, 30},
        {full, 1, 0.5, 0.9, 20},
        {full, 2, 0.5, 0.4, 70},
        {{{10, n}, {30, 70}}, 0, 0.5, 0.5, 40},
        {{{10, n}, {30, 70}}, 0, 0.25, 0.25, 35},
        {{{10, n}, {30, 70}}, 0, 0.9, 0.9, n},
        {{{10, n}, {30, 70}}, 0, 0.75, 0.25 + 1e-11, 55},
        {{{10, n}, {30, 70}}, 0, 0.25 + 1e-11, 0.75, 25},
        {{{n, 20}, {30, 70}}, 0, 0.75, 0.75 + 1e-11, 22.5},
        {{{10, n}, {30, 70}}, 0, 0.9, 0.3, 70},
        {{{n, 20}, {30, 70}}, 0, 0.75, 0.25, 47.5},
        {{{10, 20}, {n, 70}}, 0, 0.75, 0.75, 30},
        {{{10, 20}, {30, n}}, 0, 0.25, 0.75, 17.5},
        {{{10, 20}, {30, n}}, 0, 0, 0, 30},
        {{{10, n}, {n, 70}}, 0, 0.3, 0.8, 10},
        {{{10, n}, {n, 70}}, 0, 0.2, 0.2, n},
        {{{n, 10, n}, {n, 30, n}}, 0, 1, 0.25, 25},
        {{{n, 10, n}, {n, 30, n}}, 0, 1 - 1e-9, 0.25, 25},
        {{{n, n}, {10, 30}, {n, n}}, 0, 0.25, 1 + 1e-9, 15},
    };
    for (const auto& [rows, flags, x, y, expected] : cases) {
        const OpenGrid grid(values(rows));
        grid->flags = static_cast<std::uint8_t>(flags);
        const PointValue point = at(grid, x, y);
        EXPECT_EQ(point.status, isNull(expected) ? PointStatus::Null : PointStatus::Value) << x << ' ' << y;
        EXPECT_NEAR(point.value, isNull(expected) ? 0 : expected, 1e-9) << x << ' ' << y;
        EXPECT_STREQ(point.text, isNull(expected) ? nullptr : "metres");
    }
    const OpenGrid grid(values(full));
    // Half a cell beyond the last node, 1.5, is the limit. Outside it the call still succeeds, but
    // the text is left alone.
    for (const double x : {1.51, std::nan("")}) {
        EXPECT_EQ(at(grid, x, 0).status, PointStatus::Outside);
        EXPECT_STREQ(at(grid, x, 0).text, "untouched");
    }
}

TEST_F(PointValues, OfTheNearestCornerAreTheNumbersThatWereWritten) {
    const auto numberAt = [](double x, double) { return 1001 + 556 * std::round(10 * x); };  // in steps of 0.84
    const auto lattice = Lattice::fromCorner(0, 0, 0.1, 100, 2);
    OpenGrid grid(testgrids::makeGrid(table, lattice, numberAt, {}));
    grid->flags = gridFlag::nearestCorner;
    // With steps of 0.84 a stored value may miss the written one by up to 0.42; restoring brings
    // back the exact number.
    grid.restoreWholeNumbers();
    PointSampler sampler(grid);
    for (int column = 0; column < 99; ++column) {
        const double halfway = (column + 0.5) * 0.1;
        const double west = 1001 + 556 * column;
        // Rounding of x decides which neighbour is nearer, so both are accepted, but nothing
        // between them: for column 0 that is 1001 or 1557.
        EXPECT_THAT(sampler.at(halfway, 0).value, testing::AnyOf(west, west + 556)) << halfway;
    }
}

TEST_F(PointValues, GoTheShortWayRoundACircle) {
    for (const ValueRows& rows : {ValueRows{{64999, 64999}, {599, 599}}, ValueRows{{64999, 599}, {64999, 599}}}) {
        const OpenGrid grid(values(rows));
        grid->surface->valueKind = GridUnitCode::Degrees;
        EXPECT_NEAR(at(grid, 0.5, 0.5).value, 32, 1e-9);
    }
    for (const StorageKind storage : {StorageKind::Codes16, StorageKind::Codes32}) {
        const OpenGrid grid(values({{357, 3}, {357, null}}, {.storage = storage, .valueKind = GridUnitCode::Degrees}));
        // From 357 to 3 the short way is 6 degrees: 357 + 0.75 * 6 = 361.5, which is 1.5 after a
        // full turn.
        EXPECT_NEAR(at(grid, 0.75, 1).value, 1.5, 0.01);
        EXPECT_NEAR(at(grid, 0.25, 1).value, 358.5, 0.01);
        EXPECT_EQ(at(grid, 0.9, 0.6).status, PointStatus::Null);
        // Near x = 0.5 the value passes north, where a rounding error could give a little less
        // than 0 or more than 360.
        for (double x = 0.499; x < 0.501; x += 1e-4)
            EXPECT_THAT(at(grid, x, 1).value, testing::AllOf(testing::Ge(0), testing::Le(360)));
    }
}

TEST_F(PointValues, OfClassesComeWithTheirTextsOrValues) {
    // These are pairs of x and y. They meet class 2, the code 9 that has no entry, the null code
    // 0, and a place outside.
    const double points[] = {0, 1, 1, 1, 0, 0, 5, 5};
    PointStatus found[4];
    double numbers[4];
    const char* texts[4] = {};
    using enum PointStatus;
    {
        const OpenGrid grid(classes({{2, 9}, {0, 1}}, {"wood", "field"}));
        ASSERT_EQ(luGetGridMultipleValues(4, points, grid.get(), found, numbers, texts), 0U);
        EXPECT_THAT(found, ElementsAre(Class, UnknownClass, Null, Outside));
        EXPECT_THAT(numbers, ElementsAre(2, 9, 0, 0));
        EXPECT_STREQ(texts[0], "field");
        EXPECT_STREQ(texts[1], "Invalid Dictionary Index");
    }
    // A numeric class comes back as a plain value without a text.
    const PointValue point = at(OpenGrid(classes({{2, 9}, {0, 1}}, {"", ""}, StorageKind::NumericClasses8)), 0, 1);
    EXPECT_EQ(std::tuple(point.status, point.value, point.text), std::tuple(Value, 20, nullptr));
}

}  // namespace
}  // namespace gridfile
