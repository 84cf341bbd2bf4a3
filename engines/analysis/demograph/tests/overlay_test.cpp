/*
 * Tests the three operations on region tables: moving values from one set of regions to another,
 * spreading them over a grid, and listing slivers and small polygons. Tests write small tables
 * into the fixture's folder, call an operation through a helper and read the file back. The
 * expected numbers follow from the areas of simple shapes. Failure tests also compare the files
 * before and after, since a refused or cancelled run must leave them alone.
 */
#include <chrono>
#include <numeric>
#include <random>

#include "engines/analysis/demograph/luDemograph.h"
#include "engines/analysis/tests/engine_test.h"
#include "spatial/operation.h"
#include "spatial/vkSpatial.h"

namespace demograph {
namespace {

using namespace tabrix::samples;
using testgrids::GridContent;
using testing::DoubleNear;
using testing::ElementsAre;
using testing::Pointwise;

// The default of -1 differs from the 0 of a target that nothing reaches, so a row that was not
// written shows up.
ShapeRow box(double xmin, double ymin, double xmax, double ymax, double value = -1, const char* name = "") {
    return {Shape::region({rectangleRing(xmin, ymin, xmax, ymax)}), value, name};
}

/// Squares around (50, 50).
Shape nested(std::initializer_list<double> sides, std::vector<Path> rings = {}) {
    // These rings follow the given ones in the order of the sides, which need not run from outside
    // to inside.
    for (const double side : sides)
        rings.push_back(rectangleRing(50 - side / 2, 50 - side / 2, 50 + side / 2, 50 + side / 2));
    return Shape::region(rings);
}

class Overlay : public analysis::EngineTest {
protected:
    Overlay() : EngineTest("luDemoGraph.dll") {}

    // Reads column 1 of the data table and writes column 1 of the update table, which is changed
    // in place.
    LuErrorCode overlay(double cellSize, ProgressCallback progress = nullptr) {
        return EXPORTED(demograph, luPolygonOverlay)(update.c_str(), data.c_str(), 1, 1, extent.xMin, extent.yMin,
                                                     extent.xMax, extent.yMax, cellSize, progress);
    }

    // Writes both tables afresh, so a test can call it repeatedly without results of an earlier
    // call in the targets. The values come back in row order, including rows that are not regions.
    std::vector<double> moved(const std::vector<ShapeRow>& from, const std::vector<ShapeRow>& to, double cellSize) {
        writeShapeTable(data, from);
        writeShapeTable(update, to);
        EXPECT_EQ(overlay(cellSize), 0u);
        std::vector<double> values;
        tabrix::Table table = tabrix::Table::open(update);
        for (int row = 1; row <= table.rowCount() && table.fetch(row); ++row) values.push_back(table.number(1).value());
        return values;
    }

    LuErrorCode makeGrid(double cellSize, const char* clause = planeClause, ProgressCallback progress = nullptr) {
        return EXPORTED(demograph, luPolygonsGrid)({data.c_str(), output.c_str(), clause, 1, extent.xMin, extent.yMin,
                                                    extent.xMax, extent.yMax, cellSize, 0.0001, progress});
    }

    /// The grid of some regions, with -1 for null.
    testgrids::ValueRows cellsOf(const std::vector<ShapeRow>& regions, double cellSize) {
        writeShapeTable(data, regions);
        EXPECT_EQ(makeGrid(cellSize), 0u);
        testgrids::ValueRows rows = testgrids::readGrid(output).valueRows();
        // The -1 lets expected rows be written as plain numbers.
        for (auto& row : rows) std::ranges::replace(row, testgrids::null, -1.0F);
        return rows;
    }

    const std::string data = folder.path("data.tab"), update = folder.path("update.tab");
    // Wide enough for the shapes of most tests; it is counted in the units of the coordinate
    // system, so tests in degrees replace it.
    tabrix::TbxlRect extent{-500, -500, 1000, 1000};
};

TEST_F(Overlay, RectanglesGetTheShareOfTheAreaThatTheyCover) {
    const ShapeRow road{Shape::polyline({{{0, 0}, {90, 90}}}), 77};
    // The second target covers 750 of the first source's 6000, so 75 of its 600, and 1000 of the
    // other's 4000, a quarter of its value. The line keeps its 77, and the box at 200 meets no
    // source and gets 0.
    EXPECT_THAT(moved({box(0, 0, 60, 100, 600), road, box(60, 0, 100, 100, 123456789.125)},
                      {box(0, 0, 30, 100), box(30, 0, 100, 25), road, box(30, 25, 100, 100), box(200, 0, 300, 9)}, 5),
                Pointwise(DoubleNear(1e-6), {300.0, 75 + 30864197.28125, 77.0, 225 + 92592591.84375, 0.0}));
}

TEST_F(Overlay, TrianglesComeCloseAndKeepTheTotalAtAnyCellSize) {
    const auto triangle = [](Path corners, double value = 0) { return ShapeRow{Shape::region({corners}), value}; };
    // The diagonal parts a square into halves with 0.2 and 0.04 to the unit of area.
    const std::vector from{triangle({{0, 0}, {100, 0}, {100, 100}}, 1000),
                           triangle({{0, 0}, {100, 100}, {0, 100}}, 200)};
    // The first target has 833.3 of its 2500 below the diagonal and 1666.7 above: 166.7 + 66.7 =
    // 700 / 3. The second lies wholly below and gets 2500 * 0.2 = 500.
    const std::vector to{triangle({{0, 0}, {50, 0}, {0, 100}}), triangle({{50, 0}, {100, 0}, {100, 100}}),
                         triangle({{50, 0}, {100, 100}, {0, 100}})};
    for (const double cellSize : {0.1, 1.0, 3.7, 10.0}) {
        const std::vector<double> shares = moved(from, to, cellSize);
        // Single shares may be off by more as cells grow, 0.8 at 0.1 and 80 at 10, because cells
        // only follow the slanting sides roughly.
        EXPECT_THAT(shares, Pointwise(DoubleNear(8 * cellSize), {700.0 / 3, 500.0, 1400.0 / 3})) << cellSize;
        // The targets tile the whole square, so the total must hold however coarse the cells are.
        EXPECT_NEAR(std::accumulate(shares.begin(), shares.end(), 0.0), 1200, 1e-9) << cellSize;
    }
}

TEST_F(Overlay, LakesAreEmptyAndTheirIslandsAreLand) {
    // 100² - 90² + 80² = 8300, and two islands of 1000 and 700 with a common shore.
    const Shape land = nested({90, 100, 80}, {rectangleRing(200, 0, 210, 100), rectangleRing(210, 0, 220, 70)});
    // The area equals the value of 10,000, so each unit of area carries 1 and the results are
    // areas. The second target fills just the lake and gets 0.
    EXPECT_THAT(
        moved({{land, 10000}},
              {{nested({100, 90})}, {nested({90, 80})}, {nested({80})}, box(150, 0, 210, 100), box(210, 0, 300, 99)},
              1),
        Pointwise(DoubleNear(1e-9), {1900, 0, 6400, 1000, 700}));
}

TEST_F(Overlay, AnArchipelagoTakesNoLongerThanItsSizeAsks) {
    // Islands with a lake each, in two halves. Their number squared would take most of a minute.
    constexpr int side = 320;
    std::vector<Path> rings;
    // There are 102,400 islands of 64 - 8 = 56 each, so 204,800 rings in one object.
    for (int i = 0; i < side * side; ++i) {
        const double x = i % side * 10, y = i / side * 10;
        rings.push_back(rectangleRing(x, y, x + 8, y + 8));
        rings.push_back(rectangleRing(x + 2, y + 2, x + 6, y + 4));
    }
    extent = {0, 0, side * 10, side * 10};
    const auto start = std::chrono::steady_clock::now();
    // The border at x = 800 runs between two columns of islands and leaves 80 of the 320 columns
    // to the west, a quarter of 56 million.
    EXPECT_THAT(
        moved({{Shape::region(rings), 56e6}}, {box(0, 0, side * 2.5, side * 10), box(side * 2.5, 0, 4000, 4000)}, 1),
        Pointwise(DoubleNear(1e-3), {14e6, 42e6}));
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(25));
}

TEST_F(Overlay, ATownIsUpdatedFromTheDistrictsOfItsNation) {
    // 400 districts of 50 km, and three school areas of 3 km where four of them meet.
    constexpr double district = 50000;
    std::vector<ShapeRow> districts;
    for (int i = 0; i < 400; ++i) {
        const double x = i % 20 * district, y = i / 20 * district;
        districts.push_back(box(x, y, x + district, y + district, 1000 + i * i));
    }
    // Here the districts in rows 9 and 10 and columns 9 and 10 meet.
    const double corner = 10 * district;
    const std::vector schools{box(corner - 2000, corner - 1000, corner, corner),
                              box(corner, corner - 1000, corner + 500, corner + 1000),
                              box(corner - 2000, corner, corner, corner + 2000)};
    extent = {0, 0, 20 * district, 20 * district};
    const double perArea = 1 / (district * district);
    const auto peopleOf = [](int row, int column) { return 1000.0 + (row * 20 + column) * (row * 20 + column); };
    // The second school area reaches over the border between two districts and takes 500 by 1000
    // from each. The first has 2,000,000 of the 2,500,000,000 of its district with 36,721 people,
    // which makes 29.3768.
    const std::vector<double> expected{2e6 * peopleOf(9, 9) * perArea,
                                       5e5 * (peopleOf(9, 10) + peopleOf(10, 10)) * perArea,
                                       4e6 * peopleOf(10, 9) * perArea};
    const std::vector<double> fine = moved(districts, schools, 10);
    EXPECT_THAT(fine, Pointwise(DoubleNear(1e-9), expected));

    // Now the districts are cut by the extent. Equal results show that a share is measured against
    // the whole area of a district, not against its part within the extent.
    extent = {corner - 3000, corner - 3000, corner + 3000, corner + 3000};
    EXPECT_EQ(moved(districts, schools, 10), fine) << "as for the surroundings alone";
}

TEST_F(Overlay, SumsThatTheColumnCannotHoldAreRefused) {
    using tabrix::FieldType;
    // One value that fits every column below and one that does not, so a refusal shows that
    // nothing was written for the first row either.
    writeShapeTable(data, {box(0, 0, 10, 10, 12.4), box(10, 0, 20, 10, -100000.6)});
    const struct {
        tabrix::TbxlFieldInfo column;
        std::vector<std::string> rows;  ///< None when it has no room.
    } cases[] = {
        {tabrix::makeFieldInfo("N", FieldType::Smallint), {}},
        {tabrix::makeFieldInfo("N", FieldType::Integer), {"12", "-100001"}},
        {tabrix::makeFieldInfo("N", FieldType::Decimal, 6, 2), {}},
        {tabrix::makeFieldInfo("N", FieldType::Decimal, 9, 1), {"12.4", "-100000.6"}},
    };
    for (const int kind : {tabrix::nativeKind, tabrix::dbaseKind}) {
        for (const auto& [column, rows] : cases) {
            tabrix::RowWriter writer(update, {{column}, tabrix::samples::coordSysOf(), kind});
            // The 7 is only there to be replaced, and would show up in a row that was passed over.
            for (const double x : {0, 10}) writer.add({7}, Shape::region({rectangleRing(x, 0, x + 10, 10)}).object());
            writer.finish();
            const auto before = files();
            EXPECT_EQ(overlay(1), rows.empty() ? status::sumTooLarge : 0u) << int(column.type);
            if (rows.empty())
                EXPECT_EQ(files(), before);
            else
                EXPECT_EQ(rowTexts(update), rows);
        }
    }
}

TEST_F(Overlay, OverlappingRegionsCountEachCellOnce) {
    std::mt19937 random(5);
    // The first target lies under all the sources, so each of their cells has somewhere to go.
    std::vector<ShapeRow> from, to{box(-10, -10, 300, 300)};
    for (int i = 0; i < 200; ++i) {
        const double x = random() % 1000 / 7.0, y = random() % 1000 / 7.0, size = 0.1 + random() % 400 / 10.0;
        (i % 2 ? from : to).push_back(box(x, y, x + size, y + size / 2, 10));
    }
    const std::vector<double> shares = moved(from, to, 1.3);
    EXPECT_NEAR(std::accumulate(shares.begin(), shares.end(), 0.0), 1000, 1e-9);
    // The later target takes the cells that both cover: 3 of 10 columns, so 30, and the earlier
    // keeps 70.
    EXPECT_THAT(moved({box(0, 0, 10, 10, 100)}, {box(0, 0, 10, 10), box(0, 0, 3, 10)}, 1), ElementsAre(70, 30));
}

TEST_F(Overlay, RefusalsLeaveTheUpdateTable) {
    const std::vector regions{box(0, 0, 10, 10, 5), box(10, 0, 20, 10, 6)};
    const std::vector<ShapeRow> lines{{Shape::polyline({{{0, 0}, {9, 9}}})}};
    const struct {
        LuErrorCode status;
        std::vector<ShapeRow> from, to;
        const char *fromClause = planeClause, *toClause = planeClause;
        double cellSize = 1;
        ProgressCallback progress = nullptr;
    } cases[] = {
        {status::ERR_LATLONG, regions, regions, longLatClause, longLatClause},
        {status::ERR_COORDSYS_MISMATCH, regions, regions, analysis::utm32, analysis::utm33},
        {status::nothingInExtent, lines, regions},
        {status::nothingInExtent, {box(2000, 0, 2010, 10)}, regions},
        {spatial::status::noRegion, regions, lines},
        {status::gridTooLarge, regions, regions, planeClause, planeClause, 0.0001},
        {status::badCellSize, regions, regions, planeClause, planeClause, 0},
        {status::cancelled, regions, regions, planeClause, planeClause, 1, analysis::cancelFrom<20>},
        {status::cancelled, regions, regions, planeClause, planeClause, 1, analysis::cancelFrom<100>},
    };
    for (const auto& refusal : cases) {
        writeShapeTable(data, refusal.from, refusal.fromClause);
        writeShapeTable(update, refusal.to, refusal.toClause);
        const auto before = files();
        EXPECT_EQ(overlay(refusal.cellSize, refusal.progress), refusal.status);
        EXPECT_EQ(files(), before);
    }
    // Works on the tables of the last case, which the cancelled run left whole. They have two
    // columns, a number and a name, hence the codes for 3 and for 2.
    const auto withColumns = [&](const std::string& from, int valueColumn, int targetColumn) {
        return luPolygonOverlay(update.c_str(), from.c_str(), valueColumn, targetColumn, 0, 0, 20, 10, 1, nullptr);
    };
    EXPECT_EQ(withColumns(data, 3, 1), status::fieldMissing);
    EXPECT_EQ(withColumns(data, 1, 3), status::fieldMissing);
    EXPECT_EQ(withColumns(data, 1, 2), spatial::status::columnNotNumeric);
    // The same table as source and target is refused.
    EXPECT_EQ(withColumns(update, 1, 1), status::outOfRange);
    EXPECT_EQ(gridfile::messageNumber(withColumns(folder.path("none.tab"), 1, 1)),
              gridfile::messageNumber(status::tableFailure(0)));
}

/// The sums belong to rows and a column that may have other numbers by now.
TEST_F(Overlay, LeavesATableThatHasBeenChangedMeanwhile) {
    // Static because the callback is a plain function pointer, whose lambda cannot capture
    // anything.
    static std::function<void()> neighbour;
    const std::vector regions{box(0, 0, 10, 10, 5), box(10, 0, 20, 10, 6)};
    const auto expected = [&](const std::vector<ShapeRow>& rows) {
        writeShapeTable(update, rows);
        return rowTexts(update);
    };
    // The same rows the other way round: number of rows and columns stay equal, and only the order
    // tells that the table is another.
    const std::vector<ShapeRow> theirs{regions[1], regions[0]};
    const auto saved = expected(theirs);
    // Puts the first order back, since finding the expected texts has already written the other
    // one.
    writeShapeTable(update, regions);
    writeShapeTable(data, regions);
    neighbour = [&] { writeShapeTable(update, theirs); };
    const ProgressCallback meanwhile = [](int) {
        // The exchange empties the function before it runs, so the table is rewritten at the first
        // report only.
        if (const auto work = std::exchange(neighbour, nullptr)) work();
        return 1;
    };
    EXPECT_EQ(overlay(1, meanwhile), status::tableFailure(tabrix::error::changedMeanwhile));
    // Proves that the callback was reached, without which the test would say nothing.
    EXPECT_FALSE(neighbour);
    EXPECT_EQ(rowTexts(update), saved);
}

TEST_F(Overlay, GridHoldsTheShareOfEachCell) {
    using Rows = testgrids::ValueRows;
    // The later square takes in the 1 that the earlier left in its corner.
    EXPECT_EQ(cellsOf({box(0, 0, 20, 20, 4), box(10, 10, 29, 29, 19)}, 10), (Rows{{-1, 5, 5}, {1, 5, 5}, {1, 1, -1}}));
    const GridContent grid = testgrids::readGrid(output);
    EXPECT_EQ(grid.lattice, gridfile::Lattice::fromCorner(5, 5, 10, 3, 3));
    EXPECT_EQ(grid.header.description, "Regions Grid");
    EXPECT_TRUE(grid.header.flags & gridfile::gridFlag::cellValue);
    // Values run from 1 to 5, and the fourth of six colours begins halfway, at 3.
    EXPECT_EQ(grid.header.stops()[3], (gridfile::ColourInflection{3, 223, 240, 10}));

    // A speck, a strip between two rows, and one between two columns.
    EXPECT_EQ(cellsOf({box(0, 0, 1, 1, 1), box(1, 17, 29, 19, 3), box(28, 0, 29, 9, 7)}, 10),
              (Rows{{1, 1, 1}, {1, -1, 7}}));
    // A region within one cell still gives a grid of two by two.
    EXPECT_EQ(cellsOf({box(0, 0, 9, 9, 2e10)}, 10), (Rows{{-1, -1}, {2e10, -1}}));
    extent = {12, 12, 28, 28};
    // Each cell holds 100 of the 1600 of area, so 2 of the 32; what lies outside the extent is not
    // pressed into the grid.
    EXPECT_EQ(cellsOf({box(0, 0, 40, 40, 32)}, 10), (Rows{{2, 2}, {2, 2}}));
    // Together the two regions span the extent, but neither reaches into it, so all cells are
    // null.
    EXPECT_EQ(cellsOf({box(0, 0, 100000, 1, 5), box(0, 39, 1, 40)}, 10), (Rows{{-1, -1}, {-1, -1}}));
}

TEST_F(Overlay, GridOfAReadOnlyTableInAnotherSystemKeepsTheTotal) {
    writeShapeTable(data, {box(9, 47, 9.1, 47.1, 5000)}, longLatClause);
    // Reading must manage without write access to any file of the table.
    for (const std::string& name : folder.names()) platform::setReadOnly(folder.path(name), true);
    for (const auto& [clause, cellSize] : {std::pair(longLatClause, 1.0 / 1200), {analysis::utm32, 100.0}}) {
        // The extent belongs to the grid's system, not the table's: degrees for the first, metres
        // for the second.
        extent = cellSize < 1 ? tabrix::TbxlRect{8, 46, 10, 48} : tabrix::TbxlRect{4e5, 51e5, 6e5, 53e5};
        ASSERT_EQ(makeGrid(cellSize, clause), 0u);
        const GridContent grid = testgrids::readGrid(output);
        double total = 0;
        // Null is negative, so the maximum leaves empty cells out of the total.
        for (const float value : grid.values) total += std::max(value, 0.0F);
        EXPECT_NEAR(total, 5000, 0.01);
        // Longitude 9 is the central meridian of zone 32, where x is 500,000. The lattice starts
        // at the centre of its first cell, hence the half cell.
        EXPECT_NEAR(grid.lattice.xmin, (cellSize < 1 ? 9 : 500000) + cellSize / 2, cellSize / 100);
    }
    EXPECT_TRUE(platform::isReadOnly(data));

    const auto before = files();
    // The extent in metres is still set from the last round of the loop. The grid made there must
    // outlast both failures.
    EXPECT_EQ(makeGrid(100, analysis::utm32, analysis::cancelFrom<100>), status::cancelled);
    const harness::FileSizeLimit fullDisk(5000);
    EXPECT_NE(makeGrid(100, analysis::utm32), 0u);
    EXPECT_EQ(files(), before);
}

TEST_F(Overlay, ExceptionsAreTheSliversAndTheSmall) {
    // The islet has 12.345 * 10 = 123.45, below the 20 * 20 = 400 of a cell, while the square
    // beside it is large. Only the islet is listed.
    const Shape withIslet = nested({100}, {rectangleRing(200, 0, 212.345, 10)});
    writeShapeTable(data, {box(0, 0, 100, 100, 1, "Large"),
                           box(0, 0, 0.5, 1, 1, "Upper \"Town\" of a rather long name"),
                           {withIslet, 1, "Coast"},
                           box(0, 0, 493826.9, 2.5, 1, "Canal"),
                           box(0, 0, 999, 0.01, 1, "Gap")});
    const auto list = [&](int nameColumn, const std::string& path, ProgressCallback progress = nullptr) {
        return EXPORTED(demograph, luPolygonsException)(data.c_str(), path.c_str(), planeClause, 1, nameColumn, 20,
                                                        0.0001, progress);
    };
    // The 3 stands for the second column, which holds the names.
    ASSERT_EQ(list(3, output), 0u);
    // "Large" misses no limit and has no row. The long name is cut to 32 characters, and the
    // canal's 1234567.25 to 1234567.2. The gap is both thin and, with 9.99, small.
    EXPECT_THAT(fieldNames(output), ElementsAre("ID", "Area", "Sliver", "Small"));
    EXPECT_THAT(rowTexts(output), ElementsAre("\"Upper \"\"Town\"\" of a rather long na\"\t0.5\t\"\"\t\"1\"",
                                              "\"Coast\"\t123.45\t\"\"\t\"1\"", "\"Canal\"\t1234567.2\t\"1\"\t\"\"",
                                              "\"Gap\"\t9.99\t\"1\"\t\"1\""));
    const auto before = files();
    EXPECT_EQ(list(1, output, analysis::cancelFrom<50>), status::cancelled);
    EXPECT_EQ(list(4, output), status::fieldMissing);
    EXPECT_EQ(list(1, data), status::outOfRange);
    EXPECT_EQ(files(), before);
}

TEST(Status, CallersKnowTheCodesByTheseNumbers) {
    // Written out as numbers, so that a change to a constant or to errorCode fails here.
    const std::pair<LuErrorCode, LuErrorCode> codes[] = {{status::cancelled, 0x20000100},
                                                         {status::fieldMissing, 0x20000118},
                                                         {status::nothingInExtent, 0x2000015F},
                                                         {status::ERR_LATLONG, 0x20000188},
                                                         {status::ERR_COORDSYS_MISMATCH, 0x20000189}};
    for (const auto& [code, number] : codes) EXPECT_EQ(code, number);
}

}  // namespace
}  // namespace demograph
