/*
 * Runs luVoronoi over small networks and checks the regions or areas it produces. prepare() makes
 * the network and a point table, writeBoundary() makes a boundary where one is needed, and run()
 * turns a Request into the call. With areaMode 0 the regions land in outputPath, where regionsIn()
 * reads them; with 1 the areas land in the point table, where areas() reads them. The paths are
 * shared within a test, so each new network, table or result replaces the one before.
 */
#include <numeric>

#include "engines/geometry/rings/indexed_ring.h"
#include "engines/tin/tests/engine_fixture.h"
#include "platform/numbers.h"
#include "spatial/vkSpatial.h"
#include "tables/Tabrix.h"
#include "tables/row_writer.h"

namespace tin {
namespace {

using namespace geometry::samples;
using geometry::Ring;
using std::numbers::pi;
using tabrix::FieldType;
using tabrix::makeFieldInfo;
using testing::DoubleNear;
using testing::ElementsAre;

constexpr const char* wideClause = R"(CoordSys NonEarth Units "m" Bounds (-2000, -2000) (2000, 2000))";

// Arguments of one call, with defaults for a plain run. Tests name the members that differ, and
// the language wants them in the order declared here.
struct Request {
    std::string pointTable = "";
    int widthMode = WidthMode::Distance;
    double width = 1;
    int areaMode = 0;
    int groupEqualValues = 0;
    // Degrees of one step around a rounded corner: 15 gives 90 / 15 = 6 steps to a quarter turn.
    double smoothness = 15;
    RegionStyle style{};
    // Rows count from 1; with 0 no boundary is used and its file need not exist.
    int boundaryRow = 0;
    ProgressCallback progress = nullptr;
};

struct StoredRegion {
    std::string text;
    tabrix::TbxlRegionObject object;
    // Copies of the corners, because object only points at its sections and the table closes when
    // regionsIn() returns.
    std::vector<Ring> rings;
};

class Voronoi : public EngineFixture {
protected:
    LuErrorCode run(const Request& r) const {
        return luVoronoi(tinPath.c_str(), outputPath.c_str(), r.pointTable.c_str(), r.widthMode, r.width, r.areaMode,
                         r.groupEqualValues, r.smoothness, &r.style, boundaryPath.c_str(), r.boundaryRow, r.progress);
    }

    /// The network of some points, and a table with a row for each.
    void prepare(const Points& places, const std::string& clause = wideClause) const {
        ASSERT_EQ(triangulate(numbered(places), 0, clause), 0);
        tabrix::RowWriter writer(
            tablePath, {{makeFieldInfo("Name", FieldType::Char, 12), makeFieldInfo("Area", FieldType::Float)}});
        // No area is -1, so a row that a run passed over differs from one that got 0. The quotes
        // and the tab test that names survive being copied.
        for (std::size_t i = 1; i <= places.size(); ++i) writer.add({"\"P\"\t" + std::to_string(i), -1});
        writer.finish();
    }

    /// Returns the ring as the table holds it.
    Ring writeBoundary(const Ring& ring, int copies = 1, const char* clause = wideClause) const {
        tabrix::TbxlCoordSys system;
        spatial::luCoordString2CoordStruct(clause, &system);
        std::vector<tabrix::TbxlPoint> points;
        for (const Point2 corner : ring) points.push_back({corner.x, corner.y});
        // The sections share one array of points, which has to outlive writer.add().
        const std::vector sections(copies, tabrix::TbxlSection{int(points.size()), points.data()});
        tabrix::TbxlObject object;
        object.type = tabrix::TbxlObjectType::Region;
        object.region = {.sectionCount = copies, .pen = {1, 2}, .sections = sections.data()};
        tabrix::RowWriter writer(boundaryPath, {{makeFieldInfo("Id", FieldType::Integer)}, system});
        writer.add({1}, &object);
        writer.add({2});
        writer.finish();
        return regionsIn(boundaryPath).front().rings.front();
    }

    static std::vector<StoredRegion> regionsIn(const std::string& path) {
        tabrix::Table table = tabrix::Table::open(path);
        std::vector<StoredRegion> regions;
        for (int row = 1; row <= table.rowCount() && table.fetch(row); ++row) {
            StoredRegion& region = regions.emplace_back(StoredRegion{table.text(1), table.object().region});
            for (const tabrix::TbxlSection& section : std::span(region.object.sections, region.object.sectionCount)) {
                region.rings.emplace_back();
                for (const auto [x, y] : section.span()) region.rings.back().push_back({x, y});
            }
        }
        return regions;
    }

    // Works on a copy of the request, since it sets the table and the mode itself, and needs a
    // table whose second column holds the areas, as prepare() makes it. ASSERT cannot be used in a
    // function that returns a value, hence EXPECT.
    std::vector<double> areas(Request request) const {
        request.pointTable = tablePath;
        request.areaMode = 1;
        EXPECT_EQ(run(request), 0);
        tabrix::Table table = tabrix::Table::open(tablePath);
        std::vector<double> result;
        for (int row = 1; row <= table.rowCount() && table.fetch(row); ++row) result.push_back(table.number(2).value());
        return result;
    }

    double totalArea(const Request& request) const {
        const std::vector<double> all = areas(request);
        return std::accumulate(all.begin(), all.end(), 0.0);
    }

    // Declared before the other members, so the library is in use before a test body opens its
    // first table and until that body has ended.
    const tabrix::LibraryUse library;
    const std::string tablePath = folder.path("points.tab");
    const std::string boundaryPath = folder.path("boundary.tab");
};

TEST_F(Voronoi, RegionsCarryTheirRowsAndHoldTheirPoints) {
    const Points places = placed(scattered(3000), 10);
    prepare(places, flatClause);
    ASSERT_EQ(run({.pointTable = tablePath, .width = 25, .style = {3, 4, 0x102030, 5, 0x405060, -1}}), 0);
    const std::vector<StoredRegion> regions = regionsIn(outputPath);
    ASSERT_EQ(regions.size(), places.size());
    double total = 0;
    for (std::size_t i = 0; i < places.size(); ++i) {
        ASSERT_EQ(regions[i].text, "\"P\"\t" + std::to_string(i + 1));
        ASSERT_EQ(regions[i].rings.size(), 1);
        ASSERT_TRUE(geometry::IndexedRing(regions[i].rings[0]).contains(places[i]));
        ASSERT_NEAR(regions[i].object.centre.x, places[i].x, 1e-6);
        total += std::abs(geometry::clockwiseArea(regions[i].rings[0]));
    }
    // Measures the same cells in two ways, from the stored corners and from the areas that the
    // engine writes.
    EXPECT_NEAR(total, totalArea({.width = 25}), 1e-4);
    EXPECT_EQ(regions[0].object.pen, (tabrix::TbxlPen{3, 4, 0, 0x102030}));
    EXPECT_EQ(regions[0].object.brush.foreground, 0x405060);
    EXPECT_TRUE(regions[0].object.brush.transparent);
}

/// Another tool may have added a column since, which is the last one and empty.
TEST_F(Voronoi, AreasGoIntoTheColumnOfThatName) {
    prepare({{0, 0}, {4, 0}, {0, 3}, {2, 2}});
    const double area = areas({}).front();
    const RegionStyle style{};
    // With areaMode 1 the second argument can name a column, whereas run() passes a path there.
    const auto fill = [&](const char* column) {
        return luVoronoi(tinPath.c_str(), column, tablePath.c_str(), WidthMode::Distance, 1, 1, 0, 15, &style, "", 0,
                         nullptr);
    };
    tabrix::RowWriter writer(tablePath,
                             {{makeFieldInfo("Mine", FieldType::Float), makeFieldInfo("Others", FieldType::Float)}});
    for (int row = 1; row <= 4; ++row) writer.add({-1, -2});
    writer.finish();
    // Case does not matter in the name, and the area goes to the first column although the last is
    // a Float too.
    EXPECT_EQ(fill("mine"), 0);
    EXPECT_NE(fill("Dropped"), 0);
    tabrix::Table table = tabrix::Table::open(tablePath);
    ASSERT_TRUE(table.fetch(1));
    EXPECT_EQ(table.number(1), area);
    EXPECT_EQ(table.number(2), -2);
}

TEST_F(Voronoi, RegionsTakeOverRowsOfAnyLength) {
    const Points places = placed(scattered(5), 10);
    ASSERT_EQ(triangulate(numbered(places), 0, wideClause), 0);
    // In full precision each number takes about 18 characters, so a row written as text exceeds
    // 4,000.
    constexpr int columns = 240;
    std::vector<tabrix::TbxlFieldInfo> fields;
    for (int column = 1; column <= columns; ++column)
        fields.push_back(makeFieldInfo("C" + std::to_string(column), FieldType::Float));
    tabrix::RowWriter writer(tablePath, {fields});
    for (std::size_t i = 1; i <= places.size(); ++i) writer.add(std::vector(columns, tabrix::Cell(-1000.0 / 7 * i)));
    writer.finish();

    ASSERT_EQ(run({.pointTable = tablePath, .width = 25}), 0);
    tabrix::Table regions = tabrix::Table::open(outputPath);
    ASSERT_TRUE(regions.rowCount() == 5 && regions.fetch(2));
    EXPECT_EQ(regions.number(columns), -1000.0 / 7 * 2);
}

TEST_F(Voronoi, RegionsKeepTheGapsOfAForeignTable) {
    ASSERT_EQ(triangulate(numbered(placed(scattered(5), 10)), 0, wideClause), 0);
    // Row 2 has nothing after its tab, and its region must keep that gap and not show 0.
    const std::string rows = folder.write("wells.txt", "1\t10\n2\t\n3\t30\n4\t40\n5\t50\n");
    const auto textKind = static_cast<int>(tabrix::TableDataType::Ascii);
    const tabrix::TbxlHandle table = tabrix::TbxlRegisterTable(tablePath.c_str(), rows.c_str(), textKind);
    ASSERT_TRUE(table && tabrix::TbxlCloseTable(table));

    ASSERT_EQ(run({.pointTable = tablePath, .width = 25}), 0);
    tabrix::Table regions = tabrix::Table::open(outputPath);
    ASSERT_TRUE(regions.fetch(2));
    EXPECT_EQ(regions.number(2), std::nullopt);
}

TEST_F(Voronoi, WithoutAPointTableRegionsAreNumberedByValue) {
    // Values are rounded to whole numbers, 16.6 to 17 and 16.4 to 16, and the regions come in
    // rising order. 16,777,215 is 2^24 - 1, close to the end of the range in which a float holds
    // every whole number.
    ASSERT_EQ(triangulate({{0, 0, 16.6F}, {4, 0, 16.4F}, {0, 3, 1}, {5, 5, 16'777'215}}), 0);
    ASSERT_EQ(run({}), 0);
    const std::vector<StoredRegion> regions = regionsIn(outputPath);
    const auto named = [](const char* text) { return testing::Field(&StoredRegion::text, text); };
    ASSERT_THAT(regions, ElementsAre(named("1"), named("16"), named("17"), named("16777215")));
    EXPECT_STREQ(tabrix::Table::open(outputPath).fields().at(0).name, "RegionID");
    EXPECT_EQ(regions[0].object.pen, (tabrix::TbxlPen{1, 2, 0, 0}));
    EXPECT_EQ(regions[0].object.brush.pattern, 1);

    ASSERT_EQ(run({.areaMode = 2}), 0);
    EXPECT_THAT(regionsIn(outputPath), testing::IsEmpty());
}

TEST_F(Voronoi, HullWidthsOfEveryMode) {
    prepare(placed(lattice(4, 3), 10));
    // The hull is 30 by 20, with an area of 600 and a perimeter of 100. Growing it adds a strip
    // along the sides and, at the corners, the pieces of one regular polygon. At 8 degrees a
    // quarter turn takes 90 / 8 = 11.25, rounded up to 12 steps, so 48 in all.
    const auto outlineArea = [](double width, double degrees) {
        const double steps = 4 * std::ceil(90 / degrees);
        return 600 + 100 * width + steps / 2 * width * width * std::sin(2 * pi / steps);
    };
    // A tiny width is raised to a millionth of the scale. The mean spacing is sqrt(600 / 12) =
    // sqrt(50). Nine edge lengths of 10 would be 90 but stop at the hull's diagonal, sqrt(1300),
    // while 500 given as a distance is not limited.
    const std::pair<Request, double> cases[] = {
        {{.width = 2, .smoothness = 2}, outlineArea(2, 2)},
        {{.width = 500, .smoothness = 8}, outlineArea(500, 8)},
        {{.width = 1e-30}, outlineArea(1e-6 * readTinHeader(tinPath).scale, 15)},
        {{.widthMode = WidthMode::MeanSpacings, .width = 2}, outlineArea(2 * std::sqrt(50), 15)},
        {{.widthMode = WidthMode::EdgeLengths, .width = 0.5}, outlineArea(5, 15)},
        {{.widthMode = WidthMode::EdgeLengths, .width = 9}, outlineArea(std::sqrt(1300), 15)},
    };
    for (const auto& [request, area] : cases) EXPECT_NEAR(totalArea(request) / area, 1, 1e-12) << area;
    // An inner point, whose cell is 10 by 10 whatever the width.
    EXPECT_NEAR(areas({.width = 2})[5], 100, 1e-10);
}

TEST_F(Voronoi, RegionsTileABoundary) {
    // A boundary of 30,000 corners is accepted, while the test of refusals below shows that 30,001
    // are too many.
    Ring coast = polar(30'000);
    const Points noise = scattered(30'000, 2);
    // The sine repeats after 1000 corners, which gives the coast 30 bays.
    for (std::size_t i = 0; i < coast.size(); ++i)
        coast[i] = (900 + 200 * std::sin(i * pi / 500) + 20 * noise[i].x) * coast[i];
    // Cells that tile a boundary add up to its area, so a gap or an overlap would show in the sum.
    const std::tuple<const char*, Points, Ring> cases[] = {
        {"three points in a corner",
         {{100, 100}, {110, 100}, {100, 110}},
         {{0, 0}, {1000, 0}, {1000, 1000}, {0, 1000}}},
        {"points on the boundary", placed(lattice(5, 5), 25), {{0, 0}, {0, 100}, {100, 100}, {100, 0}}},
        {"a coast around 20 stations", placed(scattered(20), 400), coast},
        {"survey lines", jittered(joined(lattice(1, 400), placed(lattice(1, 400), 1, {50, 0})), 0.001), coast},
        {"a survey up to the coast", placed(polar(200, 23), 29), coast},
        {"a boundary within one cell", {{0, 0}, {500, 0}, {0, 500}}, {{-10, -10}, {0, 20}, {20, -10}}},
    };
    for (const auto& [name, places, boundary] : cases) {
        prepare(places);
        const double area = std::abs(geometry::clockwiseArea(writeBoundary(boundary)));
        EXPECT_NEAR(totalArea({.boundaryRow = 1}) / area, 1, 1e-11) << name;
    }
}

TEST_F(Voronoi, ABaySplitsARegionAndPointsOutsideGetNone) {
    prepare({{1, 1}, {5, 9}, {9, 13}, {100, -100}});
    // A 10 by 14 rectangle with a slot from x = 3 to 4 up to y = 7, so 140 - 7 = 133 in area. The
    // border x + 2y = 13 between the first two points meets the slot at y = 5 and 4.5, so the
    // first region falls into 17.25 on the left and 18 on the right. The fourth point lies outside
    // and gets the area 0 but no region.
    writeBoundary({{0, 0}, {0, 14}, {10, 14}, {10, 0}, {4, 0}, {4, 7}, {3, 7}, {3, 0}});
    ASSERT_EQ(run({.boundaryRow = 1}), 0);
    const std::vector<StoredRegion> regions = regionsIn(outputPath);
    ASSERT_EQ(regions.size(), 3);
    EXPECT_EQ(regions[0].rings.size(), 2);
    EXPECT_THAT(areas({.boundaryRow = 1}),
                ElementsAre(DoubleNear(35.25, 1e-4), DoubleNear(79.75, 1e-4), DoubleNear(18, 1e-4), 0));
}

TEST_F(Voronoi, ABoundaryInAnotherSystemIsConverted) {
    prepare(placed(lattice(2, 2), 100, {100, 100}));
    writeBoundary({{0, 0}, {0, 1}, {1, 1}, {1, 0}}, 1, R"(CoordSys NonEarth Units "km" Bounds (-2, -2) (2, 2))");
    EXPECT_NEAR(totalArea({.boundaryRow = 1}), 1e6, 0.01);
}

TEST_F(Voronoi, RegionsMayReachBeyondTheBoundsOfAnEarthClause) {
    prepare(
        {{500000, 5400000}, {500100, 5400000}, {500100, 5400100}, {500000, 5400100}},
        R"(CoordSys Earth Projection 8, 104, "m", 9, 0, 0.9996, 500000, 0 Bounds (500000, 5400000) (500100, 5400100))");
    // The square of 100 fills the bounds exactly, so the strip of 50 around it lies wholly outside
    // them.
    ASSERT_EQ(run({.width = 50, .smoothness = 2}), 0U);
    double area = 0;
    for (const StoredRegion& region : regionsIn(outputPath))
        area += std::abs(geometry::clockwiseArea(region.rings.at(0)));
    EXPECT_NEAR(area, 100 * 100 + 400 * 50 + pi * 50 * 50, 50);
}

TEST_F(Voronoi, OfEqualPointsTheFirstGetsTheRegion) {
    prepare({{0, 0}, {4, 0}, {0, 3}, {2, 2}});
    Tin tin = readTin(tinPath);
    // luGetTriangles refuses coincident points, so the double is made in the finished network. The
    // old triangles would no longer fit it, and the run manages without them.
    tin.places[3] = tin.places[1];
    tin.triangles.clear();
    writeTin(tinPath, tin);
    EXPECT_THAT(areas({}), ElementsAre(testing::Gt(1), testing::Gt(1), testing::Gt(1), 0));
}

TEST_F(Voronoi, EqualValuesComeFromNeighbourToNeighbour) {
    ASSERT_EQ(triangulate({{7, 0, 2}, {3, 0, 2}, {9, 9, 1}, {1, 0, 2}, {4, 0, 2}, {0, 7, 1}, {1, 4, 2}}), 0);
    const auto eastings = [&](int groupEqualValues) {
        EXPECT_EQ(run({.groupEqualValues = groupEqualValues}), 0);
        std::vector<long> result;
        for (const StoredRegion& region : regionsIn(outputPath)) result.push_back(std::lround(region.object.centre.x));
        return result;
    };
    EXPECT_THAT(eastings(0), ElementsAre(9, 0, 7, 3, 1, 4, 1));
    // Among the points of value 2 the chain goes from (1, 0) to (3, 0), (4, 0) and (7, 0), in
    // steps of 2, 1 and 3, and ends at (1, 4).
    EXPECT_THAT(eastings(1), ElementsAre(0, 9, 1, 3, 4, 7, 1));
}

TEST_F(Voronoi, ReportsWhatIsWrongAndWritesNothing) {
    const auto expectCode = [&](LuErrorCode code, const Request& request) {
        const auto before = files();
        EXPECT_EQ(run(request), code);
        EXPECT_TRUE(files() == before) << std::hex << code;
    };
    // There is no network yet, so these show that settings are checked before the file is opened.
    for (const Request& request :
         {Request{.smoothness = 8.5}, {.width = 0}, {.width = NAN}, {.widthMode = 3}, {.boundaryRow = -1}}) {
        expectCode(outOfRange, request);
    }
    expectCode(status::regions::cannotOpenTin, {});
    folder.write("points.tri", "VIZO1");
    expectCode(status::regions::damagedTin, {});

    prepare(lattice(2, 2));
    // The code of a table failure carries a further detail, so only its message number is
    // compared.
    EXPECT_EQ(gridfile::messageNumber(run({.boundaryRow = 1})), gridfile::messageNumber(status::tableFailure(0)));
    // Makes outputPath a real table, so that the refusal below is due to its being the output as
    // well.
    ASSERT_EQ(run({}), 0);
    expectCode(outOfRange, {.pointTable = outputPath});
    writeBoundary(polar(5), 2);
    expectCode(status::boundaryNotOnePolygon, {.boundaryRow = 1});
    expectCode(status::boundaryNotOnePolygon, {.boundaryRow = 2});
    expectCode(status::unreadableRow(3), {.boundaryRow = 3});
    expectCode(status::unreadableRow(70'000), {.boundaryRow = 70'000});
    expectCode(status::areaColumnNotFloat, {.pointTable = boundaryPath, .areaMode = 1});
    writeBoundary(placed(polar(30'001), 1000));
    expectCode(status::boundaryTooLong, {.boundaryRow = 1});
    writeBoundary({{700, 700}, {700, 800}, {800, 800}});
    for (const int areaMode : {0, 1}) {
        expectCode(status::boundaryWithoutPoints, {.pointTable = tablePath, .areaMode = areaMode, .boundaryRow = 1});
    }

    // The network now has nine points, while the point table from prepare() still has four rows.
    ASSERT_EQ(triangulate(numbered(lattice(3, 3))), 0);
    const auto before = files();
    for (const int areaMode : {0, 1}) {
        EXPECT_EQ(gridfile::messageNumber(run({.pointTable = tablePath, .areaMode = areaMode})),
                  gridfile::messageNumber(status::tableFailure(0)))
            << "no row 5";
        EXPECT_TRUE(files() == before);
    }
}

TEST_F(Voronoi, LeavesNothingAfterACancelOrOnAFullDisk) {
    prepare(scattered(5000));
    for (const int areaMode : {0, 1}) {
        expectCleanCancels([&](ProgressCallback progress) {
            return run({.pointTable = tablePath, .areaMode = areaMode, .progress = progress});
        });
    }
    expectCleanFailuresOnFullDisk([&] { return run({.pointTable = tablePath}); });
    expectCleanFailuresOnFullDisk([&] { return run({.pointTable = tablePath, .areaMode = 1}); });
}

TEST_F(Voronoi, AreasReachTheTableAndItsIndexesOnlyAtTheEnd) {
    prepare({{0, 0}, {10, 0}, {0, 10}, {10, 10}});
    // The cell of the fourth point runs from 5 to 25 both ways: 20 * 20 = 400. The others get 100,
    // 200 and 200, so a search for its area has one answer.
    writeBoundary({{-5, -5}, {-5, 25}, {25, 25}, {25, -5}});
    // The second pass adds an index on Area and a boundary, so the areas change and an index left
    // as it was would fail the search below.
    for (const int field : {1, 2}) {
        tabrix::checkResult(
            tabrix::TbxlCreateFieldIndex(tabrix::Table::open(tablePath, tabrix::updateMode).handle(), field));
        // What a process that is killed at that moment would leave.
        static std::function<void()> lookAtDisk;
        // A progress callback is a plain function pointer and cannot capture, so it reaches this
        // closure through a static. New files may appear during the run, but the earlier ones must
        // all still be there.
        lookAtDisk = [this, before = files()] { EXPECT_TRUE(std::ranges::includes(files(), before)); };
        const ProgressCallback look = [](int) { return lookAtDisk(), 1; };
        ASSERT_EQ(run({.pointTable = tablePath, .areaMode = 1, .boundaryRow = field == 2 ? 1 : 0, .progress = look}),
                  0);
        // The static outlives the test, while the closure points to its fixture.
        lookAtDisk = {};
    }

    tabrix::Table table = tabrix::Table::open(tablePath);
    ASSERT_TRUE(table.fetch(4));
    EXPECT_NEAR(*table.number(2), 400, 0.01);
    EXPECT_EQ(table.value(1).text, "\"P\"\t4");
    // The stored area may differ from 400 in its last digits, so the key is made from the number
    // itself.
    const std::string area = platform::formatExact(*table.number(2));
    int row = 0;
    EXPECT_EQ(tabrix::TbxlFindByKey(table.handle(), 2, area.c_str(), tabrix::findFirst, &row), tabrix::keyFound);
    EXPECT_EQ(row, 4);
}

}  // namespace
}  // namespace tin
