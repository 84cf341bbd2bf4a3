/*
 * Builds small elevation files in memory, imports them and compares the lattice, header texts,
 * cell values and codes with those expected. A test starts from a sound Dem, changes the fields it
 * is about and passes the bytes on; damage that the fields cannot express is patched into the
 * finished bytes. A profile lists its elevations from south to north at one x, while a grid's rows
 * start in the north, so expected values read upside down against the profiles. The last test
 * gathers the files that must be turned down, each with its code.
 */
#include <numeric>

#include "import/tests/import_test.h"

namespace gridimport {
namespace {

using namespace samplefiles;
using UsgsDem = ImportTest;

TEST_F(UsgsDem, GeographicFileWithAndWithoutLineEnds) {
    for (const char* lineEnd : {"", "\n", "\r\n"}) {
        // Each round needs an empty record of messages, or those of the round before would stand
        // in front of the expected ones.
        heard = {};
        const auto grid = imported(Dem{.lineEnd = lineEnd}.bytes());
        EXPECT_THAT(describedCodes(), ElementsAre(1, 1, 2, 7));
        // Coordinates in the file are arc-seconds and the lattice is in degrees: -360000 / 3600 =
        // -100. Three columns span 6 arc-seconds and two rows span 3, so a cell is 3 / 3600 = 1 /
        // 1200 degree.
        EXPECT_EQ(describedLattice(), (Lattice{-100, -359994 / 3600.0, 40, 144003 / 3600.0, 3, 2}));
        EXPECT_NEAR(info.cellSize, 1 / 1200.0, 1e-13);
        EXPECT_EQ(+info.suppliedMask, 0xFE00000F);
        EXPECT_EQ(+info.nullValue, -32767);
        EXPECT_STREQ(info.zUnitName, "metres(NGVD 29)");
        EXPECT_EQ(grid.header.description, "BALD MOUNTAIN EAST - A NAME THA");
        EXPECT_EQ(grid.header.coordSys, "CoordSys Earth Projection 1, 74");
        EXPECT_EQ(grid.header.zUnits, "metres");
        expectValues(grid, {{2, 4, 6}, {1, 3, 5}});
        EXPECT_THAT(heard.texts, ElementsAre("Reading DEM file in.dat", "Writing out.grd"));
        // Three profiles are read, hence 33, 67 and 100; two rows are written, hence 50 and 100.
        EXPECT_THAT(heard.percentages, ElementsAre(0, 33, 67, 100, 0, 50, 100));
    }
}

TEST_F(UsgsDem, UtmSheetTakesItsEdgesFromTheProfiles) {
    Dem dem = Dem::onUtm();
    dem.elevationUnit = 1;
    dem.datums = "";
    const auto grid = imported(dem.bytes());
    // From 3999960 to 4000140 there are six steps of 30, so seven rows. The profiles start at
    // different heights and fill only the middle three, which leaves two rows of nulls above and
    // two below.
    EXPECT_EQ(grid.lattice, (Lattice{500010, 500070, 3999960, 4000140, 3, 7}));
    EXPECT_EQ(grid.header.coordSys, R"(CoordSys Earth Projection 8, 62, "m", -81, 0, 0.9996, 500000, 0)");
    EXPECT_EQ(grid.header.valueKind, gridfile::GridUnitCode::Feet);
    EXPECT_STREQ(info.zUnitName, "feet");
    const std::vector<float> nulls(3, null);
    expectValues(grid, {nulls, nulls, {2, 5, null}, {1, 4, null}, {null, 3, 6}, nulls, nulls});
}

TEST_F(UsgsDem, MeasuredSpacingBeatsTheToldOne) {
    Dem dem = Dem::onUtm();
    // The profiles lie 30.5 apart, and this distance becomes the cell size.
    dem.profiles = {{500000, 4000020, {1, 2}}, {500030.5, 4000020, {3, 4}}, {500061, 4000020, {5, 6}}};
    const auto grid = imported(dem.bytes());
    EXPECT_EQ(grid.lattice.cellSize(), 30.5);
    EXPECT_NEAR(grid.at(3, 2), 6, grid.step);
}

TEST_F(UsgsDem, UtmSheetWithUnequalOrFractionalSteps) {
    Dem dem = Dem::onUtm();
    dem.yStep = 10;
    dem.profiles = {{500010, 4000010, {10, 20}}, {500040, 4000010, {40, 50}}};
    const auto grid = imported(dem.bytes());
    EXPECT_EQ(grid.lattice.cellSize(), 10);
    // The finer step, 10, becomes the cell size, so column 1 lies at x = 500020, a third of the
    // way from the first profile to the second: 20 + (50 - 20) / 3 = 30.
    EXPECT_NEAR(grid.at(grid.lattice.nodeAt(500020, 4000020)->row, 1), 30, grid.step);

    dem.xStep = dem.yStep = 0.5;
    dem.profiles = {{500010, 4000010, {10, 20}}, {500010.5, 4000010, {40, 50}}};
    EXPECT_EQ(imported(patched(dem.bytes(), 829, "          .5")).lattice.cellSize(), 0.5);
}

TEST_F(UsgsDem, UnequalStepsAreInterpolatedButNeverTowardsANull) {
    // Steps of 2 and 3 meet in cells of 1. In the top row 18 is halfway between 6 and 30; in the
    // first column 4 and 2 divide the rise from 0 to 6. The lowest elevation of the last profile
    // is null, so cells that would lean on it stay null, while 35, between 30 and 40, does not
    // need it.
    const Dem dem{
        .east = -359996,
        .xStep = 2,
        .profiles = {{-360000, 144000, {0, 6}}, {-359998, 144000, {12, 30}}, {-359996, 144000, {-32767, 40}}}};
    expectValues(imported(dem.bytes()),
                 {{6, 18, 30, 35, 40}, {4, 14, 24, null, null}, {2, 10, 18, null, null}, {0, 6, 12, null, null}});
}

TEST_F(UsgsDem, StepsOfTheCanadianArctic) {
    for (const double xStep : {1.5, 3.0}) {
        Dem dem{.east = -359994, .south = 252000, .north = 252001.5, .xStep = xStep, .yStep = 0.75, .profiles = {}};
        for (int column = 0; column * xStep <= 6; ++column) {
            // The height equals the number of the output column, as cells are 0.75 wide: with a
            // step of 1.5 the second profile starts at 2, with 3.0 at 4. Both steps thus lead to
            // the same expected grid, in which a row further north adds 10.
            const auto height = static_cast<int>(column * xStep / 0.75);
            dem.profiles.push_back({dem.west + column * xStep, dem.south, {height, height + 10, height + 20}});
        }
        const auto grid = imported(dem.bytes());
        EXPECT_EQ(grid.lattice, (Lattice{-100, -359994 / 3600.0, 70, 252001.5 / 3600, 9, 3}));
        expectValuesOf(grid, [](int row, int column) { return column + 20 - 10 * row; });
    }
}

TEST_F(UsgsDem, PlateauAtTheTopOfTheRangeHasNoHoles) {
    for (int top = 1001; top < 1040; ++top) {
        const Dem dem{.north = 144001,
                      .xStep = 6,
                      .yStep = 1,
                      .zStep = 0.1,
                      .profiles = {{-360000, 144000, {0, top}}, {-359994, 144000, {0, top}}}};
        // Cells of row 0 between the profiles are interpolated from two heights that are both the
        // highest of the grid. Rounding must not lift one beyond that height and so turn it into a
        // null; 39 tops try different roundings of top * 0.1.
        expectValuesOf(imported(dem.bytes()), [&](int row, int) { return row == 0 ? top * 0.1 : 0; });
    }
}

TEST_F(UsgsDem, FarNorthGetsOneMoreColumn) {
    // The sheet is 675 arc-seconds wide, but 338 profiles at steps of 2 end at 674. Cells of 1
    // make 676 columns, the last of them beyond the last profile and continued along the slope.
    Dem dem{.west = -540000, .east = -539325, .south = 216000, .north = 216450, .xStep = 2, .yStep = 1, .profiles = {}};
    for (int column = 0; column < 338; ++column) {
        std::vector<int> elevations(451);
        std::iota(elevations.begin(), elevations.end(), 2 * column);
        dem.profiles.push_back({dem.west + 2 * column, dem.south, elevations});
    }
    const auto grid = imported(dem.bytes());
    EXPECT_EQ(grid.lattice, (Lattice{-150, -539325 / 3600.0, 60, 216450 / 3600.0, 676, 451}));
    // In the corner the slope would lead beyond the highest elevation.
    expectValuesOf(grid, [](int row, int column) { return std::min(450 - row + column, 450 + 674); });
}

TEST_F(UsgsDem, ElevationsAreScaledBeyond16BitsAndMissingProfilesAreNull) {
    // The scale applies before the profile's own base is added: 10 * 0.1 + 3490 = 3491. The first
    // profile's 35000 is more than a signed 16-bit number holds and gives 3500. Three profiles are
    // told and two are there, so the third column is null.
    const Dem dem{.zStep = 0.1,
                  .profiles = {{-360000, 144000, {35000, 35010}}, {-359997, 144000, {10, 20}, 3490}},
                  .toldProfiles = 3};
    expectValues(imported(dem.bytes()), {{3501, 3492, null}, {3500, 3491, null}});
}

TEST_F(UsgsDem, SingleUtmProfileGivesNoExtent) {
    Dem dem = Dem::onUtm();
    dem.profiles.resize(1);
    EXPECT_EQ(describe(dem.bytes()), 0x21201U);
    EXPECT_EQ(+info.typeId, 0x80000001);
    EXPECT_EQ(import(), 0x2800010BU);
}

TEST_F(UsgsDem, Refusals) {
    reader = ImportUsgsDem;
    const std::string sound = Dem{}.bytes();
    // Both profiles keep their elevations but share one x, which leaves no distance between them.
    Dem twiceAtOnePlace = Dem::onUtm();
    twiceAtOnePlace.profiles[1].x = twiceAtOnePlace.profiles[0].x;
    // Cases with the same code stand together. Sizes are chosen at the limit: 65535 steps of 3
    // make 65536 rows. Steps of 4 and 6 are refused although 2 and 3 are taken above. The last
    // case ends 150 bytes into the third profile, behind a header and two profiles of 1024 bytes
    // each.
    expectRefusals({
        {"empty", "", 0x200},
        {"pattern 3", patched(sound, 156, "3"), 0x200},
        {"a parameter that is no number", patched(sound, 180, "X"), 0x200},
        {"no z resolution", Dem{.zStep = 0}.bytes(), 0x200},
        {"random pattern", patched(sound, 156, "2"), 0x1F201},
        {"state plane", Dem{.system = 2}.bytes(), 0x1F201},
        {"UTM without a zone", patched(Dem::onUtm().bytes(), 163, "     0"), 0x1F201},
        {"southern zone", patched(Dem::onUtm().bytes(), 163, "   -17"), 0x1F201},
        {"zone 61", patched(Dem::onUtm().bytes(), 163, "    61"), 0x1F201},
        {"UTM in feet", patched(Dem::onUtm().bytes(), 534, "1"), 0x1F201},
        {"rotated", patched(sound, 790, "1"), 0x1F201},
        {"datum 7", Dem{.datums = " 1 7"}.bytes(), 0x1F201},
        {"datum 0", Dem{.datums = " 1 0"}.bytes(), 0x1F201},
        {"steps 4 and 6", Dem{.xStep = 4, .yStep = 6}.bytes(), 0x1F201},
        {"not in arc-seconds", patched(sound, 534, "2"), 0x5201},
        {"slanting edge", patched(sound, 603, "7"), 0x5201},
        {"half a step too high", Dem{.north = 144004.5}.bytes(), 0x5201},
        {"too many rows", Dem{.north = 144000 + 3 * 65535}.bytes(), 0x201},
        {"too many profiles", patched(Dem::onUtm().bytes(), 859, " 70000"), 0x201},
        {"damaged profile", patched(sound, 1024 + 13, "   abc"), 0x4201},
        {"damaged elevation", patched(sound, 2048 + 145, "     ?"), 0x4201},
        {"profile too long", Dem{.profiles = {{-360000, 144000, {1, 2, 3}}}}.bytes(), 0x4201},
        {"profile outside", Dem{.profiles = {{-360003, 144000, {1, 2}}}}.bytes(), 0x4201},
        {"two profiles at one x", twiceAtOnePlace.bytes(), 0x4201},
        {"cut inside a profile", sound.substr(0, 3072 + 150), 0xB201},
    });
}

}  // namespace
}  // namespace gridimport
