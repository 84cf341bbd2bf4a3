/*
 * Runs luGetTriangles on small point files and checks what it writes or returns. The fixture
 * writes points.pnt, a run turns it into points.tri, and the tests read that back byte by byte or
 * through readTin. run() needs a point file written beforehand, while triangulate() is given the
 * points themselves. Further tests cover refused input, damaged files, the exported names and the
 * numbers of the status codes.
 */
#include "engines/geometry/mesh/delaunay.h"
#include "engines/tin/tests/engine_fixture.h"
#include "platform/bytes.h"

namespace tin {
namespace {

using namespace geometry::samples;
using platform::getF32;
using platform::getF64;

class Triangulation : public EngineFixture {
protected:
    // Takes the point file as it lies on disk, so a test can damage it or leave it out first.
    LuErrorCode run(double maxSide, double distance, std::uint32_t method, ProgressCallback progress = nullptr) const {
        return luGetTriangles(pointPath.c_str(), tinPath.c_str(), maxSide, distance, method, progress);
    }
};

TEST_F(Triangulation, WritesTheseBytes) {
    writePoints({{2, 2, 10}, {8, 2, 30}, {2, 5, 15}});
    // The limit is exactly the longest side, sqrt(6 * 6 + 3 * 3), so a side equal to it is kept.
    // The distance 1 merges nothing, as the closest points are 3 apart.
    ASSERT_EQ(run(6.708203932499369, 1, 2), 0);
    const std::string bytes = folder.read("points.tri");
    // A header of 1024 bytes, 20 for each vertex (two doubles and a float), 4 for the triangle
    // count and three 4-byte numbers for the triangle.
    ASSERT_EQ(bytes.size(), 1024 + 3 * 20 + 4 + 12);
    const char* at = bytes.data();
    EXPECT_EQ(bytes.substr(0, 9), std::string("VIZO2\0\0\0\x40", 9));

    // The margin and the snap to whole metres make the box 1..9 by 1..6.
    const std::pair<int, double> doubles[] = {
        {9, 2},   {17, 8},       {25, 2},        {33, 5},      {49, 4},      {61, -1},
        {69, 1},  {77, -0.625},  {85, 0.625},    {93, 5},      {101, 3.5},   {109, 6.708203932499369},
        {117, 1}, {1024, -0.75}, {1032, -0.375}, {1044, 0.75}, {1072, 0.375}};
    // The scale is 4, half the box width, and places are stored relative to the centre (5, 3.5): x
    // = 2 becomes (2 - 5) / 4 = -0.75.
    for (const auto& [offset, value] : doubles) EXPECT_EQ(getF64(at + offset), value) << offset;
    const std::pair<int, float> floats[] = {{41, 10}, {45, 30}, {57, 20}, {1040, 0}, {1060, 1}, {1080, 0.25}};
    // Values are stored as shares of the range 10..30, so 15 becomes (15 - 10) / 20 = 0.25.
    for (const auto& [offset, value] : floats) EXPECT_EQ(getF32(at + offset), value) << offset;
    EXPECT_EQ(platform::get16(at + 125), 2);
    EXPECT_EQ(platform::get32(at + 127), 3);
    EXPECT_STREQ(at + 131, "/data/wells.tab");
    EXPECT_STREQ(at + 391, "Depth");
    EXPECT_STREQ(at + 423, "Water table");
    EXPECT_STREQ(at + 455, "fathoms");
    EXPECT_EQ(bytes.substr(487, 25), "A" + std::string(24, '\0'));
    EXPECT_STREQ(at + 512, R"(CoordSys NonEarth Units "m" Bounds ( 0, 0 ) ( 10, 10 ))");
    EXPECT_EQ(platform::get32(at + 1084), 1);
    // Vertex numbers count from 0 and the points were given counter-clockwise, so a clockwise
    // triangle reads 0, 2, 1. It may begin at any vertex.
    EXPECT_EQ(platform::get32(at + 1092), (platform::get32(at + 1088) + 2) % 3) << "clockwise";
    EXPECT_EQ(readTinHeader(tinPath).vertexCount, 3);
}

TEST_F(Triangulation, WidensTheBoundsThatAClauseHasOrNeeds) {
    // With their margin the points reach from -110 to 5 and from 5123455 to 5123565. Bounds that a
    // clause already has only grow: in the first case the right side stays 10, as that lies beyond
    // 5.
    const std::pair<const char*, const char*> cases[] = {
        {flatClause, R"(CoordSys NonEarth Units "m" Bounds ( -110, 0 ) ( 10, 5123565 ))"},
        {R"(CoordSys NonEarth Units "m")", R"(CoordSys NonEarth Units "m" Bounds ( -110, 5123455 ) ( 5, 5123565 ))"},
        {"CoordSys Earth Projection 1, 104", "CoordSys Earth Projection 1, 104"},
        {"", "CoordSys Earth Projection 1, 0"},
    };
    for (const auto& [given, stored] : cases) {
        ASSERT_EQ(triangulate(numbered({{-105, 5123460}, {0, 5123460}, {0, 5123560}}), 5, given), 0);
        EXPECT_EQ(readTin(tinPath).header.coordSys, stored);
    }
}

TEST_F(Triangulation, GivesEqualValuesARange) {
    // Equal values would give a range of zero width, so it is widened by a hundred-thousandth of
    // the value each way, or by 1e-6 at zero. A negative value must not swap the ends.
    const std::tuple<float, float, float> cases[] = {
        {5, 4.99995F, 5.00005F}, {-5, -5.00005F, -4.99995F}, {0, -1e-6F, 1e-6F}};
    for (const auto& [value, low, high] : cases) {
        ASSERT_EQ(triangulate({{0, 0, value}, {1, 0, value}, {0, 1, value}}), 0);
        const Tin tin = readTin(tinPath);
        EXPECT_FLOAT_EQ(tin.header.zmin, low);
        EXPECT_FLOAT_EQ(tin.header.zmax, high);
        // Floats near 5 lie about 4.8e-7 apart, almost half a percent of the range of 1e-4, hence
        // the tolerance.
        EXPECT_THAT(tin.values, testing::Each(testing::FloatNear(0.5, 0.005)));
        EXPECT_DOUBLE_EQ(tin.header.coincidentDistance, 1e-7 * tin.header.scale);
    }
}

TEST_F(Triangulation, KeepsBothHalvesOfARectangleAnywhere) {
    const Points noise = scattered(600);
    // Two noise points make one rectangle, the first its place and the second its size. The four
    // corners lie on one circle, so either diagonal is right, and rounding must not cost a
    // triangle.
    for (std::size_t i = 0; i < noise.size(); i += 2) {
        const Point2 low = 1e6 * noise[i];
        const Point2 high = low + Point2{10, 10} + 1000 * noise[i + 1];
        ASSERT_EQ(triangulate(numbered({low, high, {low.x, high.y}, {high.x, low.y}})), 0);
        ASSERT_EQ(readTin(tinPath).triangles.size(), 2);
    }
}

TEST_F(Triangulation, UsesEveryPointOfAwkwardSets) {
    // A triangulation without gaps has 2n - h - 2 triangles for n points, h of them on the
    // outline. The ring has all 1000 there, hence 2000 - 1000 - 2 = 998; the cluster sits inside
    // four corners, hence 2 * 90,004 - 4 - 2.
    const std::tuple<const char*, Points, std::size_t> cases[] = {
        {"lattice in degrees", placed(lattice(50, 40), 1e-4, {-75.7, 45.4}), 2 * 49 * 39},
        {"lattice far away", placed(lattice(30, 30), 1e-6, {5e6, 5e6}), 2 * 29 * 29},
        {"ring", polar(1000), 998},
        {"polar survey", polar(720, 20), 2 * 720 * 20 - 720 - 2},
        {"tiny", placed(lattice(3, 3), 1e-12), 8},
        {"cluster", joined(placed(lattice(300, 300), 1e-5, {0.4, 0.4}), lattice(2, 2)), 2 * 90'004 - 4 - 2},
    };
    for (const auto& [name, places, triangles] : cases) {
        SCOPED_TRACE(name);
        ASSERT_EQ(triangulate(numbered(places)), 0);
        const Tin tin = readTin(tinPath);
        EXPECT_EQ(tin.places.size(), places.size());
        EXPECT_EQ(tin.triangles.size(), triangles);
        // An orientation of 0 would be a triangle without area, which is ruled out too.
        for (const auto [a, b, c] : tin.triangles)
            ASSERT_EQ(orientation(tin.places[a], tin.places[b], tin.places[c]), -1);
    }
    // The square of such a coordinate would be 1e400, beyond the largest double, so plain squared
    // lengths would overflow.
    writePoints(numbered(placed(lattice(3, 3), 1e200)));
    ASSERT_EQ(run(2e200, 0, 0), 0);
    EXPECT_EQ(readTin(tinPath).triangles.size(), 8);
}

TEST_F(Triangulation, LeavesOutLongTrianglesAndSlivers) {
    // Two unit squares 50 apart: the limit 2 drops the triangles between them and keeps two in
    // each. With the limit 1 the diagonals of 1.41 are too long as well, and a network without
    // triangles still counts as success.
    writePoints(numbered(joined(lattice(2, 2), placed(lattice(2, 2), 1, {50, 0}))));
    ASSERT_EQ(run(2, 0, 0), 0);
    EXPECT_EQ(readTin(tinPath).triangles.size(), 4);
    ASSERT_EQ(run(1, 0, 0), 0);
    EXPECT_EQ(readTin(tinPath).triangles.size(), 0);
    // The second point lies barely inside the triangle of the others. Of the three triangles
    // around it, the one along the base is 2 wide and 1e-4 high and is left out.
    ASSERT_EQ(triangulate(numbered({{0, 0}, {1, 1e-4}, {2, 0}, {1, 1}})), 0);
    EXPECT_EQ(readTin(tinPath).triangles.size(), 2);
}

TEST_F(Triangulation, RefusesPointsThatGiveNoTriangle) {
    // These points follow y = 3x, but decimals such as 0.1 have no exact double, so the line is
    // straight only up to rounding.
    EXPECT_EQ(triangulate(numbered({{0, 0}, {0.1, 0.3}, {0.2, 0.6}, {0.7, 2.1}})), status::noTriangleFormed);
    EXPECT_EQ(triangulate(numbered(lattice(1, 50))), status::noTriangleFormed);
    // The first two are 0.14 apart, less than the distance 0.5, so they merge and two points
    // remain.
    EXPECT_EQ(triangulate(numbered({{0, 0}, {0.1, 0.1}, {5, 5}}), 0.5), status::tooFewPoints);
    EXPECT_EQ(triangulate(numbered({{0, 0}, {4, 0}, {0, 5}, {4, 1e-7}})), status::coincidentPoint(2));
    EXPECT_EQ(triangulate(numbered(joined(lattice(200, 100), {{199, 99}}))), status::coincidentPoint(20'001));
    EXPECT_EQ(triangulate({{0, 0, 1}, {4, 0, 9}, {0, 5, 1}, {4, 0, 5}, {4, 0, 2}}), status::coincidentPoint(2));
    EXPECT_THAT(folder.names(), testing::ElementsAre("points.pnt"));
}

TEST_F(Triangulation, ChecksSettingsBeforeTheMagic) {
    EXPECT_EQ(run(1, 0, 0), status::cannotOpen);
    writePoints(numbered({{0, 0}, {3, 0}, {0, 4}}));
    const std::string good = folder.read("points.pnt");
    EXPECT_EQ(luGetTriangles(pointPath.c_str(), folder.path("none/a.tri").c_str(), 5, 0, 0, nullptr),
              status::cannotCreateTin);
    // The output must not be the input, and names that differ only in case count as the same file.
    EXPECT_EQ(luGetTriangles(pointPath.c_str(), pointPath.c_str(), 5, 0, 0, nullptr), outOfRange);
    EXPECT_EQ(luGetTriangles(pointPath.c_str(), folder.path("POINTS.PNT").c_str(), 5, 0, 0, nullptr), outOfRange);
    EXPECT_EQ(luSimpleAggregation(pointPath.c_str(), folder.path("POINTS.PNT").data(), 9, 0, 1, nullptr), outOfRange);
    EXPECT_EQ(luGetTriangles(pointPath.c_str(), nullptr, 5, 0, 0, nullptr), outOfRange);

    // Only the first byte is wrong. Bad settings must still give outOfRange, and wrongFileKind
    // appears once they are good, which shows the order of the checks.
    folder.write("points.pnt", "X" + good.substr(1));
    // The points span 3 by 4, so their diagonal 5 is the largest side allowed: 5 passes and 5.1
    // does not.
    const std::tuple<double, double, int> bad[] = {{0, 0, 0},   {5.1, 0, 0}, {5, -1, 0},
                                                   {5, 5.1, 0}, {5, 0, 6},   {NAN, 0, 0}};
    for (const auto& [maxSide, distance, method] : bad) EXPECT_EQ(run(maxSide, distance, method), outOfRange);
    EXPECT_EQ(run(5, 0, 0), status::wrongFileKind);
    for (const std::size_t size : {100, 730}) {
        folder.write("points.pnt", good.substr(0, size));
        EXPECT_EQ(run(5, 0, 0), status::readFailed);
    }
}

TEST_F(Triangulation, LeavesNothingAfterACancelOrOnAFullDisk) {
    writePoints(numbered(scattered(10'000)));
    folder.write("points.tri", "an older network");
    expectCleanCancels([&](ProgressCallback progress) { return run(1, 1e-3, 1, progress); });
    expectCleanFailuresOnFullDisk([&] { return run(1, 1e-3, 1); });
}

TEST_F(Triangulation, ItsFileIsRefusedWhenCutShortOrDamaged) {
    ASSERT_EQ(triangulate(numbered(lattice(2, 2))), 0);
    const std::string good = folder.read("points.tri");
    const auto codeOf = [&](const std::string& bytes) {
        folder.write("points.tri", bytes);
        return gridfile::guarded([&] { readTin(tinPath); });
    };
    // Steps of 7 cut the file in the header, in the vertices, in the triangle count (at 1106) and
    // in the vertex numbers.
    for (std::size_t size = 0; size < good.size(); size += 7)
        EXPECT_EQ(codeOf(good.substr(0, size)), status::wrongFileKind);

    // Magic, the byte behind it, extent, scale, vertex count, a place, a value, triangle count, a vertex number.
    for (const std::size_t offset : {0, 5, 13, 53, 127, 1028, 1040, 1104, 1108}) {
        // In an integer field these are -1 and 2,147,483,647. In a float, or in the upper half of
        // a double, as offset 13 is for the one at 9, both make a NaN.
        for (const char* damage : {"\xFF\xFF\xFF\xFF", "\xFF\xFF\xFF\x7F"}) {
            EXPECT_EQ(codeOf(std::string(good).replace(offset, 4, damage)), status::wrongFileKind) << offset;
        }
    }
}

TEST_F(Triangulation, IsFoundByName) {
    const platform::Module engine = platform::loadModule("luTIN.dll");
    for (const std::string name :
         {"luGetTriangles", "luCellTriLinearRun", "luCellTriAkimaRun", "luSimpleAggregation", "luVoronoi"}) {
        EXPECT_TRUE(engine.proc(name.c_str()) && engine.proc((name + "StdCall").c_str())) << name;
    }
    for (const char* name : {"luSimpleAggregationVarA", "luGetTmpFileName", "luCheckForDiskSpace"}) {
        EXPECT_TRUE(engine.proc(name)) << name;
    }
    const double diagonal = writePoints(numbered(lattice(3, 3)));
    auto* getTriangles = engine.proc<decltype(luGetTriangles)>("luGetTrianglesStdCall");
    ASSERT_EQ(getTriangles(pointPath.c_str(), tinPath.c_str(), diagonal, 0, 0, nullptr), 0);
    EXPECT_EQ(readTin(tinPath).triangles.size(), 8);
}

TEST(Status, CallersKnowTheCodesByTheseNumbers) {
    // The number of a point or row starts at bit 12, so row 3 gives 0x20003119. Point 20,001 is
    // too large for its field and appears as 0x3FFF, which is 16,383.
    const std::pair<LuErrorCode, LuErrorCode> codes[] = {{status::coincidentPoint(2), 0x2800211C},
                                                         {status::coincidentPoint(20'001), 0x2BFFF11C},
                                                         {status::unreadableRow(3), 0x20003119},
                                                         {status::noPoints, 0x2000011B},
                                                         {status::tooFewPoints, 0x24148154},
                                                         {status::noTriangleFormed, 325},
                                                         {status::noTriangleInFile, 0x2000015D},
                                                         {status::cannotCreateTin, 0x2012D102},
                                                         {status::areaColumnNotFloat, 0x2000011A},
                                                         {status::boundaryNotOnePolygon, 0x201AF11D},
                                                         {status::boundaryTooLong, 0x201B014A},
                                                         {status::noMemoryToMerge, 0x20137105},
                                                         {status::noMemoryToTriangulate, 0x2013D105},
                                                         {status::noMemoryForPlanes, 0x20201105},
                                                         {status::noMemoryForSlopes, 0x2026C105},
                                                         {status::noMemoryForPatches, 0x20267105},
                                                         {status::noMemoryForRegions, 0x201A0105},
                                                         {status::linear::cannotOpenTin, 0x201F5102},
                                                         {status::linear::damagedTin, 0x201F4104},
                                                         {status::linear::noMemoryForVertices, 0x201FF105},
                                                         {status::linear::noMemoryForTriangles, 0x20200105},
                                                         {status::linear::cannotCreateGeometry, 0x201F6102},
                                                         {status::linear::cannotCreateData, 0x201F7102},
                                                         {status::akima::cannotOpenTin, 0x20259102},
                                                         {status::akima::damagedTin, 0x2026F104},
                                                         {status::akima::noMemoryForVertices, 0x20263105},
                                                         {status::akima::noMemoryForTriangles, 0x20264105},
                                                         {status::akima::cannotCreateGeometry, 0x2025A102},
                                                         {status::akima::cannotCreateData, 0x2025B102},
                                                         {status::regions::cannotOpenTin, 0x20191102},
                                                         {status::regions::damagedTin, 0x20190104},
                                                         {status::regions::noMemoryForVertices, 0x2019A105},
                                                         {status::regions::noMemoryForTriangles, 0x2019B105}};
    for (const auto& [code, number] : codes) EXPECT_EQ(code, number);
}

}  // namespace
}  // namespace tin
