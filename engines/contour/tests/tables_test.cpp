/*
 * Runs the contour functions on small generated grids, reads the tables they write back through
 * tabrix, and compares labels, areas, styles and status codes with expected figures. A test takes
 * its output path and level records from the fixture, calls a function directly or through lines()
 * or bands(), and then inspects the result, often with readRows(). The progress callback is a
 * plain function, so it shares two globals with the tests: one collects the percentages, the other
 * sets where it asks for a stop. The fixture's constructor resets both before a test begins.
 */
#include <gmock/gmock.h>

#include <random>

#include "engines/contour/band_file.h"
#include "engines/contour/luContour.h"
#include "engines/contour/status.h"
#include "gridfile/tests/test_grids.h"
#include "harness/scratch.h"
#include "platform/bytes.h"
#include "platform/host_link.h"
#include "platform/module.h"
#include "platform/path.h"
#include "platform/registry.h"
#include "platform/system.h"
#include "tables/tests/sample_tables.h"

namespace contour {
namespace {

using gridfile::OpenGrid;
using tabrix::samples::rowTexts;
using testing::ElementsAre;

// One table record as read back. A region fills the pen, the brush and one ring per section;
// another object fills the pen, the flags and a single ring.
struct Row {
    std::string text;
    tabrix::TbxlPen pen{};
    tabrix::TbxlBrush brush{};
    int flags = 0;
    std::vector<geometry::Ring> rings;

    // The outer ring less its holes, taking rings[0] as the outer one. The loop subtracts the
    // outer ring too, hence the doubling: an outer ring of 1600 with a hole of 50 gives 3200 -
    // 1600 - 50 = 1550. Absolute values make the direction of the rings irrelevant. There must be
    // at least one ring.
    double area() const {
        double area = 2 * std::abs(geometry::clockwiseArea(rings[0]));
        for (const geometry::Ring& ring : rings) area -= std::abs(geometry::clockwiseArea(ring));
        return area;
    }
};

// Records count from 1. A fetch that fails ends the loop early, so a test that needs the full
// number of rows has to check the size itself.
std::vector<Row> readRows(const std::string& path) {
    tabrix::Table table = tabrix::Table::open(path);
    std::vector<Row> rows;
    for (int number = 1; number <= table.rowCount() && table.fetch(number); ++number) {
        // Two columns are joined to a band's label, 100 and 120 to "100..120"; a table of one
        // column gives its text alone. The reference stays valid for the whole pass because rows
        // grows only here.
        Row& row = rows.emplace_back(Row{table.text(1) + (table.fieldCount() > 1 ? ".." + table.text(2) : "")});
        const auto add = [&](std::span<const tabrix::TbxlPoint> points) {
            row.rings.emplace_back();
            for (const tabrix::TbxlPoint point : points) row.rings.back().push_back({point.x, point.y});
        };
        const tabrix::TbxlObject object = table.object();
        if (object.type == tabrix::TbxlObjectType::Region) {
            row.pen = object.region.pen;
            row.brush = object.region.brush;
            for (int ring = 0; ring < object.region.sectionCount; ++ring) add(object.region.sections[ring].span());
        } else {
            row.pen = object.polyline.pen;
            row.flags = object.polyline.flags;
            // The braces make a span of the polyline's points, so a line is reached through
            // rings[0] just like a region's outer ring.
            add({object.polyline.points, std::size_t(object.polyline.pointCount)});
        }
    }
    return rows;
}

// Holds the reports without immediate repeats. A test that checks the list after a second run has
// to clear it in between.
std::vector<int> percents;
// 101 lies above the final percentage of 100, so by default the callback does not ask for a stop.
int cancelFrom = 101;

// Returns nonzero to go on and zero to cancel. With cancelFrom at 75 a report of 50 goes on and
// one of 75 stops.
int listen(int percent) {
    if (percents.empty() || percents.back() != percent) percents.push_back(percent);
    return percent < cancelFrom;
}

struct Contours : testing::Test {
    Contours() {
        percents.clear();
        cancelFrom = 101;
        // Each record's colours tell its level.
        for (int level = 0; level <= 200; level += 20)
            levels.push_back({double(level), 1, 2, level, 2, level, ContourLevel::transparent});
    }

    /// A hill from 95 to 155, its top at (500200, 4000200).
    OpenGrid hill(gridfile::StorageKind storage = {}) {
        // The slope is 1 in 3, so level L is a circle of radius 3 * (155 - L): 165 for 100, 105
        // for 120 and 45 for 140. The grid reaches 200 to each side of the top, so these lines
        // close. Beyond a radius of 180 the floor of 95 holds.
        const auto height = [](double x, double y) {
            return std::max(95.0, 155 - std::hypot(x - 500200, y - 4000200) / 3);
        };
        return OpenGrid(testgrids::makeGrid(folder.path("hill.tab"),
                                            gridfile::Lattice::fromCorner(500000, 4000000, 10, 41, 41), height,
                                            {.storage = storage}));
    }
    LuErrorCode lines(const OpenGrid& grid) {
        return luPlineContour(grid.get(), table.c_str(), std::uint16_t(levels.size()), levels.data(), listen);
    }
    // With large at 0 an oversized region is refused with regionTooLargeForOldHost; the default of
    // -1 lets the same region through.
    LuErrorCode bands(const OpenGrid& grid, int large = -1) {
        return luRegionContour(grid.get(), table.c_str(), std::uint16_t(levels.size()), levels.data(), large, listen);
    }

    // Must stand before table, whose initializer asks it for a path: members are built in the
    // order of their declaration.
    harness::ScratchFolder folder;
    std::string table = folder.path("contours.tab");
    // Eleven records, where index i has the level 20 * i: levels[5] is 100 and levels[6] is 120.
    // The literal 11 passed to luSortRegions is this count.
    std::vector<ContourLevel> levels;
};

TEST_F(Contours, LinesLieInTheWorldWithTheirLevelsAndPens) {
    auto settings = platform::RegKey::create(platform::RegRoot::User, platform::lumatraKey);
    for (const int smooth : {1, 0}) {
        settings.setNumber("smooth plines", smooth);
        percents.clear();
        // Heights run from 95 to 155, so of the eleven levels just 100, 120 and 140 give lines.
        // The storage kind changes along with the smoothing, so that one loop covers two kinds.
        ASSERT_EQ(lines(hill(smooth ? gridfile::StorageKind::Codes32 : gridfile::StorageKind::Codes16)), 0u);
        EXPECT_THAT(percents, ElementsAre(25, 50, 75, 100));
        ASSERT_THAT(rowTexts(table), ElementsAre("100", "120", "140"));
        for (const Row& row : readRows(table)) {
            EXPECT_EQ(std::to_string(row.pen.colour), row.text);
            EXPECT_EQ(row.flags, smooth);
            // The pen's colour equals the level and so gives the radius the point must have. The
            // 0.4 is a small part of the cell size of 10 and leaves room for interpolating a cone
            // between nodes.
            for (const geometry::Point2 point : row.rings[0])
                EXPECT_NEAR(std::hypot(point.x - 500200, point.y - 4000200), 3 * (155.0 - row.pen.colour), 0.4);
        }
    }
}

TEST_F(Contours, BandsCoverTheGridInTheirRecordsStyles) {
    // A back colour other than transparent must make the brush of the band 100..120 opaque, while
    // the other bands keep their transparent ones.
    levels[5].brushBackColour = 7;
    ASSERT_EQ(bands(hill()), 0u);
    EXPECT_THAT(percents, ElementsAre(12, 25, 37, 50, 60, 70, 80, 100));
    std::vector<std::tuple<std::string, std::size_t, int, bool>> found;
    double area = 0;
    for (const Row& row : readRows(table)) {
        found.emplace_back(row.text, row.rings.size(), row.brush.foreground, row.brush.transparent);
        area += row.area();
    }
    using testing::FieldsAre;
    // The lowest band starts just under the ground's minimum of 95 yet wears the style of the
    // record for 80, the nearest level below. The highest ends at the maximum of 155. The lower
    // three have a hole where the next band begins; the hilltop has none.
    EXPECT_THAT(found, ElementsAre(FieldsAre("94.9994..100", 2, 80, true), FieldsAre("100..120", 2, 100, false),
                                   FieldsAre("120..140", 2, 120, true), FieldsAre("140..155", 1, 140, true)));
    // Bands reach a quarter of a cell, 2.5, past the outermost nodes, so the 400 by 400 grid gives
    // a square of 405. Its four corners are cut off by triangles of 2.5 * 2.5 / 2, together 2 *
    // 2.5 * 2.5 = 12.5.
    EXPECT_NEAR(area / (405 * 405 - 2 * 2.5 * 2.5), 1, 1e-8) << "as exact as the table stores coordinates";

    // Drops the band that begins at 120 and leaves its neighbours as they are, so three of the
    // four rows remain.
    levels[6].penWidth = ContourLevel::leaveBandOut;
    ASSERT_EQ(bands(hill()), 0u);
    EXPECT_EQ(readRows(table).size(), 3u);
    EXPECT_THAT(platform::findFiles(platform::tempFolder() + "~lu*"), ElementsAre());
}

TEST_F(Contours, ACancelKeepsTheRowsSoFarButNeverCostsAnOlderTable) {
    // The report of 75 stops the run when the line for 100 is already in the table, and that row
    // stays.
    cancelFrom = 75;
    EXPECT_EQ(lines(hill()), status::cancelled);
    EXPECT_THAT(rowTexts(table), ElementsAre("100"));
    // Going by the steps listed in the band test above, the eight limits stop the run at 12, 25,
    // 37, 50, 50, 60, 70 and 80 percent. At each of these stages the table from the cancelled line
    // run must still be there.
    for (cancelFrom = 10; cancelFrom <= 80; cancelFrom += 10) {
        EXPECT_EQ(bands(hill()), status::cancelled);
        EXPECT_THAT(rowTexts(table), ElementsAre("100"));
    }
}

TEST_F(Contours, FailuresHaveTheirCodes) {
    const OpenGrid grid = hill();
    const OpenGrid classes(
        testgrids::makeClassGrid(folder.path("soil.tab"), {{1, 1}, {1, 1}}, {std::string(256, 'c')}));
    const OpenGrid numbers(testgrids::makeClassGrid(folder.path("ages.tab"), {{1, 1}, {1, 1}}, {""},
                                                    {.storage = gridfile::StorageKind::NumericClasses8}));
    // Taken after the three grids are written, so the comparison at the end shows any file that a
    // failed call adds.
    const std::vector<std::string> before = folder.names();
    EXPECT_EQ(luPlineContour(nullptr, table.c_str(), 2, levels.data(), nullptr), status::noGrid);
    EXPECT_EQ(lines(classes), status::linesNeedContinuousGrid);
    EXPECT_EQ(bands(classes), status::bandsNeedContinuousGrid);
    // The first four levels are 0, 20, 40 and 60, all below the grid's minimum of 95.
    EXPECT_EQ(luRegionContour(grid.get(), table.c_str(), 4, levels.data(), 0, nullptr), status::levelsMissGrid);
    EXPECT_EQ(luGRCContour(grid.get(), table.c_str(), nullptr), status::wrongGridType);
    EXPECT_EQ(luGRCContour(classes.get(), table.c_str(), nullptr), status::classTextTooLong);
    EXPECT_EQ(luGRCContour(numbers.get(), table.c_str(), nullptr), status::numericClasses);
    // Just the message numbers are compared, so the 0 given to tableFailure need not match the
    // actual cause.
    EXPECT_EQ(gridfile::messageNumber(
                  luPlineContour(grid.get(), folder.path("none/a.tab").c_str(), 2, levels.data(), nullptr)),
              gridfile::messageNumber(status::tableFailure(0)));

    // Cuts the file while the grid is open: opening has already succeeded, and the failure comes
    // from reading the heights. This has to come last, since the calls above need the grid whole.
    platform::File(grid->gridPath, platform::OpenMode::Update).setSize(2000);
    EXPECT_EQ(lines(grid), status::readFailed);
    EXPECT_EQ(platform::lastError(), status::readFailed);
    EXPECT_EQ(folder.names(), before);
}

TEST_F(Contours, AGridKeepsItsOwnTable) {
    const OpenGrid grid = hill();
    const OpenGrid classes(testgrids::makeClassGrid(folder.path("soil.tab"), {{1, 1}, {1, 1}}, {"sand"}));
    const std::string before = folder.read("hill.tab") + folder.read("soil.tab");
    // The same file under another spelling, so comparing the path texts would not be enough to
    // notice it. The class grid's table is named without its extension further down and must be
    // refused as well.
    table = folder.path("./hill.tab");
    EXPECT_EQ(lines(grid), status::outOfRange);
    EXPECT_EQ(bands(grid), status::outOfRange);
    EXPECT_EQ(luGRCContour(classes.get(), folder.path("soil").c_str(), nullptr), status::outOfRange);
    EXPECT_EQ(folder.read("hill.tab") + folder.read("soil.tab"), before);
}

TEST_F(Contours, AFullDiskOrAnOversizedRegionIsNoSuccess) {
    std::mt19937 random(3);
    // Ignores the place and draws the next random number, so the ground depends on the seed and on
    // the order in which nodes are asked for. About one node in four is a pit of 10 in ground of
    // 30, which riddles the band above 20 with holes.
    const auto pitted = [&](double, double) { return random() % 4 ? 30 : 10; };
    const OpenGrid grid(
        testgrids::makeGrid(folder.path("pits.tab"), gridfile::Lattice::fromCorner(0, 0, 1, 240, 240), pitted));
    const std::vector<std::string> before = folder.names();
    EXPECT_EQ(bands(grid, 0), status::regionTooLargeForOldHost);
    EXPECT_EQ(folder.names(), before) << "a part of the regions would pass for all";
    EXPECT_EQ(bands(grid, -1), 0u);
    // Holds to the end of the scope. It is set after the grid is made and a full run has
    // succeeded, so it strikes just the two calls below.
    const harness::FileSizeLimit limit(20000);
    EXPECT_EQ(gridfile::messageNumber(lines(grid)), gridfile::messageNumber(status::tableFailure(0)));
    EXPECT_EQ(bands(grid), status::writeFailed);
}

TEST_F(Contours, WorkFilesLieBesideTheTableAndGo) {
    const std::string temporary = platform::tempFolder();
    // Points the temporary folder at a place that does not exist, so a run that needed it for work
    // files would fail.
    setenv("TMPDIR", folder.path("missing").c_str(), 1);
    // A leftover whose name looks like a work file's. It must not hinder the new run, and it must
    // be gone at the end.
    folder.write("contours.~new.bands", "left by a crash");
    const OpenGrid grid = hill();
    // These checks use EXPECT because a failing ASSERT would leave the function before TMPDIR is
    // restored, and the variable belongs to the whole process, later tests included.
    EXPECT_EQ(bands(grid), 0u);
    cancelFrom = 50;
    EXPECT_EQ(bands(grid), status::cancelled);
    setenv("TMPDIR", temporary.c_str(), 1);
    EXPECT_THAT(folder.names(), testing::Each(testing::Not(testing::HasSubstr("~new"))));
}

TEST_F(Contours, TheHostTidiesTheTableAndIsLeftAsItWas) {
    // Plays the host application: Eval answers whatever it is asked with the table's name, and Do
    // records the command and throws if it is the refused one.
    struct Host : platform::Dispatch {
        Host() {
            offer("Eval", platform::HostLink::evalId, 1, [](platform::Arguments) { return "contours"; });
            offer("Do", platform::HostLink::doId, 1, [this](platform::Arguments arguments) {
                // Recorded before the refusal is decided, so a refused command appears in the list
                // too.
                heard.push_back(arguments[0].toText());
                if (heard.back() == refused) throw platform::DispatchError("No.");
                return platform::Value();
            });
            platform::registerObject("Kestova.Application", *this);
        }
        std::vector<std::string> heard;
        std::string refused;
    } host;
    const auto on = testing::StrCaseEq("Set ProgressBars On"), off = testing::StrCaseEq("Set ProgressBars Off");
    const std::string open = "Open Table \"" + table + "\"";
    ASSERT_EQ(bands(hill()), 0u);
    // The progress bars go off before anything else and come on again last, which leaves the host
    // as it was. The commands in between use the name that Eval answered.
    EXPECT_THAT(host.heard,
                ElementsAre(off, open, "Select * From contours", "Objects Snap From Selection", "Commit Table contours",
                            "Pack Table contours Data Graphic", "Close Table contours", on));
    host.heard.clear();
    // A failure in the middle: the steps that build on the selection are skipped, but the table is
    // still closed, the bars come on again and the call still returns 0.
    host.refused = "Select * From contours";
    ASSERT_EQ(bands(hill()), 0u);
    EXPECT_THAT(host.heard, ElementsAre(off, open, host.refused, "Close Table contours", on));
}

TEST_F(Contours, ABandFileHasItsBytesAndIsRefusedWhenCut) {
    const std::string path = folder.path("bands.tmp");
    // Clockwise and anticlockwise: the reader may not rely on either.
    const TracedLevel traced[] = {
        {{20}, {{{0, 0}, {0, 4}, {4, 4}, {4, 0}, {0, 0}}}}, {{40}, {{{1, 1}, {2, 1}, {1, 2}, {1, 1}}}}, {{60}, {}}};
    // Origin (100, 200), cell size 10, 65537 columns by 6 rows, heights from 20 to 50, three
    // levels. The column count is chosen not to fit into 16 bits.
    BandFileWriter writer(path, {{{100, 200}, 10, 65537, 6}, 20, 50, 3}, "CoordSys");
    for (const TracedLevel& level : traced) writer.add(level);
    writer.finish();
    const std::string bytes = folder.read("bands.tmp");
    // The header takes 1024 bytes, each of the two rings 12, each of the 5 + 4 points 16, and the
    // end 4, which makes 1196. The level 60 has no lines and adds nothing.
    ASSERT_EQ(bytes.size(), 1024 + 2 * 12 + 9 * 16 + 4u);
    // Little-endian: 65537 cut to 16 bits leaves 1, then come 6 rows and 3 levels, and in 32 bits
    // 2 rings, 9 points and 5, which matches the longer ring. The reader must still return the
    // full 65537.
    EXPECT_EQ(bytes.substr(36, 18), std::string("\1\0\6\0\3\0\2\0\0\0\x09\0\0\0\5\0\0\0", 18));
    // The y of the first ring's second point, after 12 bytes of ring header, 16 of the first point
    // and 8 of its own x. The place 4 is stored as 4 * 10 = 40, without the origin's 200.
    EXPECT_EQ(platform::getF64(&bytes[1024 + 12 + 24]), 40);
    EXPECT_EQ(platform::getF32(&bytes[bytes.size() - 4]), 9.999e-28f);
    EXPECT_EQ(BandFileReader(path).header().frame.columns, 65537);

    const auto sort = [&] {
        return luSortRegions(path.c_str(), table.c_str(), 11, levels.data(), testgrids::planeInMetres, 0, nullptr);
    };
    ASSERT_EQ(sort(), 0u);
    const std::vector<Row> rows = readRows(table);
    ASSERT_EQ(rows.size(), 2u);
    // The square of 4 by 4 cells has 1600 and the triangle in it 50. The second row is that
    // triangle, up to the top height of 50; the empty level 60 gives no row.
    EXPECT_NEAR(rows[0].area(), 1550, 0.2);
    EXPECT_EQ(rows[1].text, "40..50");
    // The cuts run from 1020 bytes, short of the header, to 1192, which lacks just the last four.
    // Even that one must be refused, since the end mark is what shows the file to be complete.
    for (std::size_t length = 1020; length < bytes.size(); length += 4) {
        folder.write("bands.tmp", bytes.substr(0, length));
        EXPECT_EQ(sort(), status::readFailed) << length;
    }
    // The end mark directly after the header. The header still counts two rings, yet the result
    // must be noRings and not a read failure.
    folder.write("bands.tmp", bytes.substr(0, 1024) + bytes.substr(bytes.size() - 4));
    EXPECT_EQ(sort(), status::noRings);
}

/// On rough ground one level has more points than are sorted together.
TEST_F(Contours, ALevelOfAnyLengthHasItsBands) {
    const std::string path = folder.path("bands.tmp");
    TracedLevel rough{{20}, {{{10, 10}}}};
    // A zigzag between x = 10 and x = 11 that climbs from y = 11 to almost 15. With the start and
    // the closing point the ring has 4,000,002 points.
    for (int i = 0; i < 4'000'000; ++i) rough.lines[0].push_back({10.0 + i % 2, 11 + i * 1e-6});
    rough.lines[0].push_back({10, 10});
    BandFileWriter writer(path, {{{100, 200}, 10, 60, 60}, 20, 50, 2}, "CoordSys");
    writer.add(rough);
    writer.add({{40}, {{{0, 0}, {0, 4}, {4, 4}, {4, 0}, {0, 0}}}});
    writer.finish();
    // Leaves out the band from 20, so the check is on the level that follows the huge one. The tab
    // in the expected text separates the two columns.
    levels[1].penWidth = ContourLevel::leaveBandOut;
    ASSERT_EQ(luSortRegions(path.c_str(), table.c_str(), 11, levels.data(), testgrids::planeInMetres, 0, nullptr), 0u);
    EXPECT_THAT(rowTexts(table), ElementsAre("40\t50"));
}

TEST_F(Contours, ClassAreasNestAsHolesAndIslands) {
    // Rows run from the north; 1 is the quoted sand, 2 is clay and 0 is no data.
    const OpenGrid grid(testgrids::makeClassGrid(folder.path("soil.tab"),
                                                 {{2, 2, 2, 2, 2, 2, 2, 1},
                                                  {2, 1, 1, 1, 2, 0, 2, 2},
                                                  {2, 1, 2, 1, 2, 2, 2, 1},
                                                  {2, 1, 1, 1, 2, 2, 1, 0},
                                                  {2, 2, 2, 2, 2, 2, 2, 2}},
                                                 {" \"sand\"\tdry", "clay", "unused"},
                                                 {.xmin = 100, .ymin = 200, .cellSize = 10}));
    ASSERT_EQ(luGRCContour(grid.get(), table.c_str(), listen), 0u);
    EXPECT_EQ(percents.back(), 100);
    std::vector<std::tuple<std::string, std::size_t, long>> found;
    const std::vector<Row> rows = readRows(table);
    for (const Row& row : rows) found.emplace_back(row.text, row.rings.size(), std::lround(row.area() / 100));
    using testing::FieldsAre;
    const std::string sand = " \"sand\"\tdry";
    // Rows come class by class. The sand block has a hole, hence 2 rings and 8 cells, and the clay
    // cell inside it is a row of its own. Two sand cells that touch at a corner stay separate. The
    // large clay area has two holes, the sand block and a cell without data. The unused class
    // gives no row.
    EXPECT_THAT(found, ElementsAre(FieldsAre(sand, 1, 1), FieldsAre(sand, 2, 8), FieldsAre(sand, 1, 1),
                                   FieldsAre(sand, 1, 1), FieldsAre("clay", 3, 26), FieldsAre("clay", 1, 1)));
    // The north-eastern cell, centred on (100 + 7 * 10, 200 + 4 * 10) = (170, 240) and reaching
    // half a cell each way. The ring runs clockwise and does not repeat its first point.
    EXPECT_THAT(rows[0].rings[0], ElementsAre(geometry::Point2{165, 245}, geometry::Point2{175, 245},
                                              geometry::Point2{175, 235}, geometry::Point2{165, 235}));
    EXPECT_EQ(rows[0].brush.foreground, 0x0102FEu);
}

TEST_F(Contours, ClassRegionsHoldAsManyCellsAsTheirClassesHave) {
    std::mt19937 random(5);
    for (int round = 0; round < 40; round += 3) {
        testgrids::ClassRows cells(40, std::vector<std::uint16_t>(50));
        std::map<std::string, long> counted, drawn;
        for (auto& row : cells) {
            for (std::uint16_t& cell : row) {
                // Between 30 and 69 percent of the cells become 1 outright and the rest are drawn
                // from 0 to 3, so class 1 holds about 48 percent in the first round and 77 in the
                // last.
                cell = int(random() % 100) < 30 + round ? 1 : std::uint16_t(random() % 4);
                // Zero is no data and gets no region. The classes are named by their numbers, so
                // the two maps can be compared key by key.
                if (cell != 0) ++counted[std::to_string(cell)];
            }
        }
        const OpenGrid grid(testgrids::makeClassGrid(folder.path("noise.tab"), cells, {"1", "2", "3"}));
        ASSERT_EQ(luGRCContour(grid.get(), table.c_str(), nullptr), 0u);
        // A region's area can stand for its number of cells because the default cells measure 1 by
        // 1.
        for (const Row& row : readRows(table)) drawn[row.text] += std::lround(row.area());
        ASSERT_EQ(drawn, counted) << round;
    }
}

TEST_F(Contours, ClassRegionsKeepTheirAreaHoweverSmallOrFarTheCells) {
    // Three strains on the stored coordinates: cells of 2e-7 units, cells of 2 millimetres at
    // large coordinates, and ordinary cells at an easting of 32,500,000.
    const testgrids::GridOptions cases[] = {
        {.xmin = 9, .ymin = 48, .cellSize = 2e-7, .coordSys = "CoordSys Earth Projection 1, 104"},
        {.xmin = 500000,
         .ymin = 5400000,
         .cellSize = 0.002,
         .coordSys = R"(CoordSys Earth Projection 8, 104, "m", 9, 0, 0.9996, 500000, 0)"},
        {.xmin = 32500000,
         .ymin = 5400000,
         .cellSize = 10,
         .coordSys = R"(CoordSys Earth Projection 8, 104, "m", 9, 0, 0.9996, 500000, 0)"}};
    for (const testgrids::GridOptions& options : cases) {
        const OpenGrid grid(testgrids::makeClassGrid(folder.path("fine.tab"), {{1, 2}, {2, 2}}, {"a", "b"}, options));
        ASSERT_EQ(luGRCContour(grid.get(), table.c_str(), nullptr), 0u) << options.cellSize;
        const std::vector<Row> rows = readRows(table);
        // Dividing by the area of a cell turns the region into a count, 1 for the first class and
        // 3 for the second, whatever the scale. A region that vanished would make at() throw.
        EXPECT_NEAR(rows.at(0).area() / std::pow(options.cellSize, 2), 1, 0.01) << options.cellSize;
        EXPECT_NEAR(rows.at(1).area() / std::pow(options.cellSize, 2), 3, 0.01) << options.cellSize;
    }
}

// Callers compare with the bare numbers, so changing a constant breaks them even if this library
// still agrees with itself. The same trouble may have several codes by operation: out of memory is
// 0x2032B105 for lines and 0x202C7105 for bands.
TEST(Status, CallersKnowTheCodesByTheseNumbers) {
    const std::pair<LuErrorCode, LuErrorCode> codes[] = {{status::noGrid, 0x2016E16E},
                                                         {status::linesNeedContinuousGrid, 0x20174174},
                                                         {status::linesCannotOpenGrid, 0x20323102},
                                                         {status::linesOutOfMemory, 0x2032B105},
                                                         {status::levelsMissGrid, 0x203B13B1},
                                                         {status::bandsNeedContinuousGrid, 0x202D4104},
                                                         {status::bandsCannotOpenGrid, 0x202BF102},
                                                         {status::cannotCreateBandFile, 0x202BD102},
                                                         {status::bandsOutOfMemory, 0x202C7105},
                                                         {status::cannotOpenBandFile, 0x20A2A102},
                                                         {status::noRings, 0x20A471DF},
                                                         {status::regionsOutOfMemory, 0x20A32105},
                                                         {status::regionTooLargeForOldHost, 0x2002814A},
                                                         {status::regionTooLarge, 0x2002D14A},
                                                         {status::numericClasses, 0x20A8D175},
                                                         {status::classTextTooLong, 0x20A8E176},
                                                         {status::areasOutOfMemory, 0x20A9F105},
                                                         {status::reclassNeedsContinuousGrid, 0x201741DF},
                                                         {status::reclassBadArgument, 0x2010B1DF},
                                                         {status::reclassNoSpace, 0x201091DF},
                                                         {status::reclassOutOfMemory, 0x201051DF},
                                                         {status::reclassReadFailed, 0x201031DF},
                                                         {status::reclassWriteFailed, 0x201061DF},
                                                         {status::plainCancel, 256}};
    for (const auto& [code, number] : codes) EXPECT_EQ(code, number);
}

}  // namespace
}  // namespace contour
