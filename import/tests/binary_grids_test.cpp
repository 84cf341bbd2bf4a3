// DTED, CRC, GeoSoft and KVG.
#include "import/tests/import_test.h"

namespace gridimport {
namespace {

using namespace samplefiles;
using DtedCell = ImportTest;
using GeosoftGrid = ImportTest;
using KvgGrid = ImportTest;

TEST_F(DtedCell, WithAnyOfItsOptionalRecords) {
    for (const Dted& cell : {Dted{}, Dted{.labels = {"HDR", "UHL"}}, Dted{.labels = {}, .hasAccuracy = false}}) {
        heard = {};
        const auto grid = imported(cell.bytes());
        EXPECT_THAT(describedCodes(), ElementsAre(3, 1, 2, 7));
        EXPECT_EQ(grid.lattice, (Lattice{10, 11, 45, 46, 61, 61}));
        EXPECT_EQ(grid.header.description, "45N 10E - 46N 11E");
        EXPECT_EQ(grid.header.coordSys, "CoordSys Earth Projection 1, 104");
        EXPECT_EQ(grid.metadataValue("\\Lu\\Creation Method"), "LU2.5 GridImport DTED Format");
        expectValuesOf(grid, [](int row, int column) { return 100 * column + 60 - row; });
        EXPECT_THAT(heard.texts, ElementsAre("Reading DTED file in.dat", "Reading out.grd", "Writing out.grd"));
    }
}

TEST_F(DtedCell, WideMeridiansAreInterpolatedAndDepthsAreSignAndMagnitude) {
    const auto height = [](int meridian, int post) { return meridian == 1 && post == 0 ? -32767 : -5 - 10 * meridian; };
    const auto grid = imported(Dted{"010000.0S0010000.0W", 300, 600, {"UHL"}, true, height}.bytes());
    EXPECT_EQ(grid.lattice, (Lattice{-1, 0, -1, 0, 121, 121}));
    EXPECT_EQ(grid.header.description, " 1S  1W -  0  0");
    EXPECT_EQ(grid.header.zmax, 0);
    expectValuesOf(
        grid, [](int row, int column) { return row == 120 && column >= 1 && column <= 3 ? null : -5 - 5 * column; });
}

TEST_F(DtedCell, Refusals) {
    reader = ImportDted;
    const std::string sound = Dted{}.bytes();
    expectRefusals({
        {"no identification", patched(sound, 81, "XSI"), 0x200},
        {"cut inside the identification", sound.substr(0, 700), 0x200},
        {"rotated", patched(sound, 80 + 265, "0000001.0"), 0x08000000},
        {"interval 0", patched(sound, 80 + 274, "0000"), 0x08000000},
        {"intervals in no whole ratio", patched(sound, 80 + 278, "0900"), 0x08000000},
        {"interval that doesn't fill a degree", patched(sound, 80 + 274, "07000700"), 0x08000000},
        {"origin that is no number", patched(sound, 80 + 186, "??"), 0x08000000},
        {"far too short", sound.substr(0, 5000), 0x08000000},
        {"too long", sound + std::string(1000, ' '), 0x08000000},
        {"last record cut", sound.substr(0, sound.size() - 1), 0x98000201},
        {"lost sentinel", patched(sound, 3428 + 134 * 30 + 1, "x"), 0x98000201},
    });
}

class CrcSheet : public ImportTest {
protected:
    CrcSheet() { inputName = "nm17.crc"; }
};

TEST_F(CrcSheet, BecomesHeightsAndClutter) {
    const auto heights = imported(Crc{}.bytes());
    EXPECT_THAT(describedCodes(), ElementsAre(4, 1, 2, 7));
    EXPECT_EQ(heights.lattice, (Lattice{500000, 507500, 5347500, 5363000, 16, 32}));
    EXPECT_EQ(heights.header.description, "NM17");
    EXPECT_EQ(heights.header.coordSys, R"(CoordSys Earth Projection 8, 66, "m", -81, 0, 0.9996, 500000, 0)");
    expectValuesOf(heights, [](int row, int column) { return 100 * (31 - row) + column; });

    const auto clutter = testgrids::readGrid(output.path("out-st.grc"));
    EXPECT_EQ(clutter.lattice, heights.lattice);
    EXPECT_THAT(clutter.classRows()[5], ElementsAre(0, 1, 2, 3, 4, 5, 6, 7, 0, 1, 2, 3, 4, 5, 6, 7));
    ASSERT_EQ(clutter.entries.size(), 7U);
    EXPECT_EQ(clutter.entries[6], (gridfile::ClassEntry{7, {128, 128, 128}, "urban core"}));
    EXPECT_THAT(heard.texts, ElementsAre("Reading CRC file nm17.crc", "Writing out.grd", "Writing out-st.grc"));
}

TEST_F(CrcSheet, LaterRecordsWinSharedEdgesAndEachIsPlacedOnce) {
    const Crc sheet{{{0, 0, 9}, {0, 1, 7}, {1, 0, 7}}, [](int record, int, int) { return record; }};
    const auto grid = imported(sheet.bytes());
    EXPECT_EQ(grid.lattice, Lattice::fromCorner(162500, 5316500, 500, 31, 63));
    EXPECT_EQ(grid.header.zmin, 7);
    expectValuesOf(grid, [](int row, int column) { return row < 31 ? null : column <= 15 ? 9 : 7; });
}

TEST_F(CrcSheet, OneGridIsNotMadeWithoutTheOther) {
    ASSERT_EQ(describe(Crc{}.bytes()), 0U);
    platform::makeFolders(output.path("out-st.grc"));
    EXPECT_EQ(import(), 0x28000102U);
    EXPECT_THAT(output.names(), ElementsAre("out-st.grc"));
}

TEST_F(CrcSheet, Refusals) {
    reader = ImportCrc500;
    const std::string sound = Crc{}.bytes();
    expectRefusals({
        {"header short", sound.substr(0, 6000), 0x200},
        {"longer than told", sound + ' ', 0x200},
        {"record 6 as a block", Crc{{{0, 0, 6}, {0, 1, 7}}}.bytes(), 0x200},
        {"record behind the end", patched(sound, 10, "\x08"), 0x200},
        {"no block", patched(sound, 2 * 249 + 2, std::string(1, '\0')), 0x200},
    });
    for (const char* name : {"nv17.crc", "nm61.crc", "nm00.crc", "sm17.crc", "nm171.crc"}) {
        inputName = name;
        EXPECT_EQ(describe(sound), 0x200U) << name;
    }
}

TEST_F(GeosoftGrid, AllOrientations) {
    const std::vector<std::pair<int, ValueRows>> cases{{1, {{4, 5, 6}, {1, 2, 3}}},    {2, {{1, 4}, {2, 5}, {3, 6}}},
                                                       {3, {{3, 2, 1}, {6, 5, 4}}},    {4, {{6, 3}, {5, 2}, {4, 1}}},
                                                       {-1, {{3, 6}, {2, 5}, {1, 4}}}, {-2, {{1, 2, 3}, {4, 5, 6}}},
                                                       {-3, {{4, 1}, {5, 2}, {6, 3}}}, {-4, {{6, 5, 4}, {3, 2, 1}}}};
    for (const auto& [orientation, rows] : cases) {
        SCOPED_TRACE(orientation);
        const auto grid = imported(Geosoft{.orientation = orientation}.bytes());
        EXPECT_THAT(describedCodes(), ElementsAre(5, 1, 9, 65));
        EXPECT_EQ(grid.lattice, testgrids::latticeOf(rows, {.xmin = 1000, .ymin = 2000, .cellSize = 10}));
        EXPECT_EQ(grid.header.description, "Total field");
        expectValues(grid, rows);
    }
}

TEST_F(GeosoftGrid, AllElementTypesWithTheirNulls) {
    const std::vector<std::array<double, 4>> cases{
        {4, 2, -1e32, -7.5},  {4, 0, 4294967295, 4e9}, {4, 1, -2147483647, -2e9},
        {2, 0, 65535, 40000}, {2, 2, 65535, 40000},    {2, 1, -32767, -32768},
        {1, 0, 255, 200},     {1, 2, 255, 200},        {1, 1, -127, -128}};
    for (const auto [size, storage, marker, far] : cases) {
        const Geosoft file{.elementSize = static_cast<int>(size),
                           .storageKind = static_cast<int>(storage),
                           .elementsPerVector = 2,
                           .orientation = -2,
                           .zBase = 100,
                           .zMultiplier = 10,
                           .elements = {0, marker, far, 50}};
        expectValues(imported(file.bytes()), {{100, null}, {static_cast<float>(far / 10 + 100), 105}});
        EXPECT_EQ(+info.nullValue, static_cast<float>(marker));
    }
}

TEST_F(GeosoftGrid, ColumnsOfMoreThanOneBand) {
    const auto height = [](int row, int column) { return (row + 3 * column) % 251; };
    std::string file =
        Geosoft{.elementSize = 1, .elementsPerVector = 2100, .vectors = 2100, .orientation = 2, .elements = {}}.bytes();
    for (int i = 0; i < 2100 * 2100; ++i) file += static_cast<char>(height(i % 2100, i / 2100));
    expectValuesOf(imported(file), height);
}

TEST_F(GeosoftGrid, InputNamedLikeItsGridIsNotReplaced) {
    inputName = "survey.grd";
    ASSERT_EQ(describe(Geosoft{}.bytes()), 0U);
    platform::copyText(info.coordSys, planeInMetres);
    EXPECT_EQ(luImport(importMode, &info, inputPath.c_str(), input.path("survey.tab").c_str(), nullptr, nullptr),
              0x80000202);
    EXPECT_EQ(input.read("survey.grd"), Geosoft{}.bytes());
}

TEST_F(GeosoftGrid, Refusals) {
    reader = ImportGeosoftGrid;
    const std::string sound = Geosoft{}.bytes();
    expectRefusals({
        {"header short", sound.substr(0, 511), 0x103},
        {"one byte short", sound.substr(0, sound.size() - 1), 0x200},
        {"element size 3", Geosoft{.elementSize = 3}.bytes(), 0x200},
        {"orientation 5", Geosoft{.orientation = 5}.bytes(), 0x200},
        {"one vector", Geosoft{.vectors = 1}.bytes(), 0x200},
        {"a size that wraps in 32 bits", Geosoft{.elementsPerVector = 65536, .vectors = 65536}.bytes(), 0x200},
        {"too many columns", Geosoft{.elementsPerVector = 65536}.bytes() + std::string(1 << 19, '\0'), 0x201},
        {"rotated", Geosoft{.rotation = 0.001}.bytes(), 0x201},
        {"oblong cells", Geosoft{.elementSpacing = 20}.bytes(), 0x201},
        {"multiplier 0", Geosoft{.zMultiplier = 0}.bytes(), 0x14000000},
    });
}

TEST_F(KvgGrid, ThroughBothVersionsOfTheHandler) {
    for (const int version : {1, 2}) {
        installKvgHandler(version);
        heard = {};
        const auto grid = imported(kvgGrid);
        EXPECT_THAT(describedCodes(), ElementsAre(12, 1, 0xA, 65));
        EXPECT_EQ(grid.lattice, (Lattice{0, 20, 40, 50, 3, 2}));
        EXPECT_EQ(grid.header.coordSys, "CoordSys Earth Projection 1, 104");
        EXPECT_EQ(grid.header.description, "translated from KVG format");
        EXPECT_THAT(grid.header.stops(), ElementsAre(gridfile::makeInflection(0, {0x10, 0x20, 0}),
                                                     gridfile::makeInflection(1, {0x10, 0x20, 1})));
        expectValues(grid, {{0.1F, 2, 5.1F}, {null, null, 3}});
        EXPECT_THAT(heard.texts, ElementsAre("Reading in.dat, Writing out.grd", "Reading KVG File, Writing GRD"));
    }
}

TEST_F(KvgGrid, ClauseAndStops) {
    installKvgHandler(2);
    EXPECT_EQ(imported(replaced(kvgGrid, "5.1 2\n", "5.1 200\nCoordSys ")).header.stops().size(), 64U);
    EXPECT_STREQ(info.coordSys, "CoordSys Earth Projection 1, 104");
    for (const std::string& system : {std::string(), std::string(250, '1')}) {
        ASSERT_EQ(describe(replaced(kvgGrid, "Earth Projection 1, 104", system)), 0U);
        EXPECT_EQ(+info.askMask, 0xBU);
    }
}

TEST_F(KvgGrid, Refusals) {
    reader = ImportKvgGrid;
    installKvgHandler(2);
    expectRefusals({
        {"other magic", replaced(kvgGrid, "grid9", "grid8"), 0x200},
        {"not accepted", replaced(kvgGrid, "grid9", "grid9x"), 0x200},
        {"doesn't open", "grid9 3 2", 0x200},
        {"too many rows", replaced(kvgGrid, "3 2", "3 65536"), 0x1000},
        {"one column", replaced(kvgGrid, "3 2", "1 2"), 0x3201},
        {"no width", replaced(kvgGrid, "0 20", "20 20"), 0x20202},
        {"a cell fails", replaced(kvgGrid, "6 3", "6"), 0x3201},
    });
    installKvgHandler(3);
    expectRefusals({{"no handler", kvgGrid, 0x200}});
}

}  // namespace
}  // namespace gridimport
