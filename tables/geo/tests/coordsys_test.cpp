/*
 * Checks how coordinate systems are compared, looked up, named and laid on an integer grid. Most
 * tests build records from text with earth or coordSysOf and pass them to the library, some by way
 * of contextOf. The tests of CoordSysTable parse definition text of their own or the built-in one.
 * Tests on the CoordSys fixture hold the library open, while CoordSysBeforeStart relies on its not
 * being started. Two tests change the process's current folder, one in a child process and one
 * with a change back at its end.
 */
#include <unistd.h>

#include "harness/scratch.h"
#include "platform/file.h"
#include "platform/text.h"
#include "tables/geo/systems/datum.h"
#include "tables/geo/systems/integer_grid.h"
#include "tables/geo/systems/projection_list.h"
#include "tables/geo/systems/units.h"
#include "tables/geo/tests/geo_fixtures.h"

namespace tabrix::geo {
namespace {

using CoordSys = StartedLibrary;
using samples::coordSysOf;

// Datums count by what they do, not by number: 104 equals a spelt-out 999 with ellipsoid 28 and no
// shift. Parameters have a tolerance: 45.898918964419 and 45.8989189644 differ by about 2e-11 and
// pass, while 45.89891896 is off by about 4e-9 and does not. Units matter even where the parameter
// is 0, and an affine step that changes nothing still sets two systems apart.
TEST_F(CoordSys, TellsSameFromDifferent) {
    const struct {
        const char* a;
        const char* b;
        bool same;
    } cases[] = {
        {"1, 33", "1, 74", true},
        {"1, 104", "1, 999, 28, 0, 0, 0", true},
        {"1, 104", "1, 74", false},
        {"1, 104", "1, 0", false},
        {"1, 104", "1, 5", false},  // the record of an unknown number looks like WGS 84
        {"1, 5", "1, 6", false},
        {"1, 5", "1, 999, 28, 0, 0, 0", false},
        {"1, 62", "1, 66", false},
        {"10, 104, 7, 45.898918964419", "10, 104, 7, 45.8989189644", true},
        {"10, 104, 7, 45.898918964419", "10, 104, 7, 45.89891896", false},
        {"10, 104, 7, 0", "10, 104, 1, 0", false},
        {"10, 104, 7, 0", "11, 104, 7, 0", false},
        {"28, 104, 7, 1", "28, 104, 7, 1, 0", false},
        {"1, 104", R"(1, 104 Affine Units "m", 1, 0, 0, 0, 1, 0)", false},
    };
    for (const auto& [a, b, same] : cases) {
        const TbxlCoordSys first = earth(a);
        const TbxlCoordSys second = earth(b);
        EXPECT_EQ(TbxlCompareCoordSys(&first, &second, true), same) << a << " and " << b;
        // Asked the other way round too, since the answer must not depend on the order.
        EXPECT_EQ(TbxlCompareCoordSys(&second, &first, true), same) << b << " and " << a;
    }
}

// True as the last argument leaves the bounds out. AreCoordSysIdentical has no such choice and
// counts them, so the two systems become identical once the small one has its default bounds back.
TEST_F(CoordSys, ComparesBoundsOnlyWhenAsked) {
    TbxlCoordSys small = earth("1, 104 Bounds (0, 0) (1, 1)");
    const TbxlCoordSys whole = earth("1, 104");
    EXPECT_TRUE(TbxlCompareCoordSys(&small, &whole, true));
    EXPECT_FALSE(TbxlCompareCoordSys(&small, &whole, false));
    EXPECT_FALSE(AreCoordSysIdentical(contextOf(small), contextOf(whole)));
    TbxlSetDefaultBounds(&small);
    EXPECT_TRUE(AreCoordSysIdentical(contextOf(small), contextOf(whole)));
    EXPECT_FALSE(TbxlCompareCoordSys(&small, nullptr, true));
    EXPECT_EQ(TbxlGetLastError(), 644);

    // Bounds of the whole globe, -360 to 360 by -90 to 90, end up as the default ones, -1000 to
    // 1000 both ways.
    EXPECT_EQ(CoordSysFromTbxl(earth("1, 104 Bounds (-360, -90) (360, 90)")).bounds, whole.bounds);
}

TEST_F(CoordSys, LooksUpDatumsAndEllipsoids) {
    TbxlDatum datum;
    std::int16_t number = 0;
    for (const int wanted : {0, 5, 12, 33, 74, 101, 157, 1002, 1020}) {
        TbxlGetDatum(wanted, &datum);
        EXPECT_TRUE(TbxlFindDatumNumber(&datum, &number));
        EXPECT_EQ(number, wanted);
    }
    // An unlisted number yields ellipsoid 28 without a shift, so the record alone does not tell
    // that the lookup missed.
    TbxlGetDatum(500, &datum);
    EXPECT_EQ(datum, TbxlDatum{.ellipsoid = 28});
    TbxlGetDatum(62, &datum);
    // With 999 for a number, the datum has to be found by its values. One metre more in the shift
    // below and nothing matches.
    datum.number = 999;
    EXPECT_TRUE(TbxlFindDatumNumber(&datum, &number) && number == 62);
    datum.shift[0] += 1;
    EXPECT_FALSE(TbxlFindDatumNumber(&datum, &number));

    double figure[3];
    for (const int wgs84 : {28, 29, 99, 256 + 28}) {
        TbxlGetEllipsoid(wgs84, figure);
        // Semi-major axis, squared eccentricity e2 and flattening f. The second follows from the
        // third as f * (2 - f), and gets a tolerance for the rounding in that.
        EXPECT_THAT(figure,
                    testing::ElementsAre(6378137, testing::DoubleNear(0.00669437999014, 1e-14), 1 / 298.257223563));
    }
    TbxlGetEllipsoid(7, figure);
    EXPECT_THAT(figure, testing::Each(0));
}

TEST(CoordSysBeforeStart, GivesZeros) {
    // Filled with other values first, to prove that the calls overwrite them with zeros instead of
    // returning early.
    TbxlDatum datum{.ellipsoid = 9};
    double figure[3] = {1, 1, 1};
    TbxlGetDatum(104, &datum);
    TbxlGetEllipsoid(28, figure);
    EXPECT_EQ(datum, TbxlDatum{});
    EXPECT_THAT(figure, testing::Each(0));
    EXPECT_EQ(TbxlGetDatumShiftMode(), 1);
}

// A line that cannot be used is set aside and the lines around it still count. Among the bad ones
// are a datum with two shift values, one that names an unknown ellipsoid, and one that claims 999,
// the number of spelt-out datums.
TEST(CoordSysTable, SkipsWhatItCannotRead) {
    EXPECT_THAT(CoordSysTable(builtInCoordSysText()).skippedLines(), testing::IsEmpty());

    const std::vector<std::string> bad{"ellipsoid 4 X 1 rf=0.5",
                                       "datum 2 NOKEY 0 0 0",
                                       "datum 3 BALL 1 2",
                                       "datum 4 = 9",
                                       "datum 999 BALL 0 0 0",
                                       "projection 5 2 m a",
                                       "projection 33 0 ?",
                                       "rotations any",
                                       "datum 6 BALL pm=1",
                                       "projection 6 * merc",
                                       "what"};
    std::string text =
        "ellipsoid 3 BALL 1000 rf=0\r\ndatum 1 BALL 1 2 3 pm=4 # c\nprojection 4 1 stere lon_0 lat_0=90 +south\n";
    for (const std::string& line : bad) text += line + "\n";
    const CoordSysTable table(text);
    EXPECT_THAT(table.skippedLines(), testing::UnorderedElementsAreArray(bad));
    EXPECT_EQ(table.datum(1)->record, (TbxlDatum{.ellipsoid = 3, .shift = {1, 2, 3}, .primeMeridian = 4, .number = 1}));
    // The carriage return, the comment and the plus sign are gone by now. The bare lon_0 is not
    // among the constants, which take names with a value or a plus sign.
    EXPECT_THAT(table.projection(4).constants, testing::ElementsAre("lat_0=90", "south"));
    EXPECT_FALSE(table.projection(5).known());
}

// The child's exit code carries the answer. It is 28 if the program's own table was used, 7 if the
// file in the current folder was, and 0 if the folder could not be entered.
TEST(CoordSysTable, IsThatOfTheProgramWhateverTheCurrentFolderHolds) {
    // A process of its own, which has not used the table yet.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto figureOfWgs84 = [] {
        const harness::ScratchFolder folder;
        folder.write("coordsys.def", "ellipsoid 7 ROUND 6000000 rf=0\ndatum 104 ROUND 1 2 3\n");
        return chdir(folder.path().c_str()) == 0 ? LookupDatum(104).ellipsoid : 0;
    };
    EXPECT_EXIT(_exit(figureOfWgs84()), testing::ExitedWithCode(28), "");
}

// Two opposite sign conventions exist for datum rotations, and the numbers do not say which one is
// meant. Until the table names one, the shift counts as unknown. Under coordinate_frame the angles
// 1, 2, 3 turn into -1, -2, -3. The rule is appended without a line break, so the built-in text
// must end with one.
TEST(CoordSysTable, DecidesHowSpeltOutRotationsTurn) {
    const TbxlDatum datum{.ellipsoid = 28, .rotation = {1, 2, 3}, .number = rotatedDatum};
    const std::string text(builtInCoordSysText());
    EXPECT_FALSE(meaningOf(datum, CoordSysTable(text)).shiftKnown);
    EXPECT_TRUE(meaningOf(datum, CoordSysTable(text + "rotations position_vector")).shiftKnown);
    EXPECT_THAT(meaningOf(datum, CoordSysTable(text + "rotations coordinate_frame")).rotation,
                testing::ElementsAre(-1, -2, -3));
}

TEST(Units, AreFoundByName) {
    EXPECT_EQ(LookupUnitName("Survey FT"), unit::surveyFoot);
    EXPECT_EQ(LookupUnitName("rood"), 37);
    EXPECT_EQ(LookupUnitName(""), std::nullopt);
    // Runs one past either end, where a code must not pass for a distance.
    for (int code = -1; code <= unit::count; ++code) {
        EXPECT_EQ(GetUnitKind(code) == UnitKind::Distance, (code >= 0 && code <= 13) || (code >= 30 && code <= 32));
    }
}

// One step is one metre here. Halves go away from zero, so 2.5 gives 3 and -2.5 gives -3. Values
// that would round beyond 32 bits are refused, as are infinity and NaN.
TEST_F(CoordSys, GridRoundsAndNeverWraps) {
    const CoordSysContext context = contextOf(coordSysOf(R"(NonEarth Units "m" Bounds (-1e9, -5) (1e9, 5))"));
    const auto stepOf = [&](double x) -> std::optional<std::int32_t> {
        const TbxlPoint point{x, 0};
        IntPoint step;
        return CoordToMapPoints({&point, 1}, &step, context) ? std::optional(step.x) : std::nullopt;
    };
    EXPECT_EQ(stepOf(2.5), 3);
    EXPECT_EQ(stepOf(-2.5), -3);
    // Adding 0.5 and rounding down would fail here, since the sum itself rounds up to 1.
    EXPECT_EQ(stepOf(0.49999999999999994), 0);
    EXPECT_EQ(stepOf(2147483647.4), INT32_MAX);
    EXPECT_EQ(stepOf(-2147483648.4), INT32_MIN);
    for (const double outside : {2147483647.5, -2147483648.5, HUGE_VAL, std::nan("")}) EXPECT_FALSE(stepOf(outside));

    // A window grows outward to whole steps: 1.5 to 2.5 becomes 1 to 3, and -0.5 becomes -1. Its
    // corners may come in either order, and 1e12 is held at the limit. A window wholly beyond the
    // grid is empty, not a sliver at its edge.
    EXPECT_EQ(gridWindow({1e12, 2.5, -0.5, 1.5}, context), (IntRect{-1, 1, INT32_MAX, 3}));
    EXPECT_TRUE(gridWindow({1e11, 0, 1e12, 1}, context).empty());
    // On the degree grid a step is a millionth, so 15123456 stands for 15.123456.
    EXPECT_EQ(mapToCoord({15123456, -100000}, contextOf(earth("1, 104"))), (TbxlPoint{15.123456, -0.1}));
}

std::string nameOf(const TbxlCoordSys& system) {
    char name[coordSysTextSize];
    return TbxlFindProjectionName(&system, name) ? name : "none";
}

TEST_F(CoordSys, ShippedListNamesEveryMember) {
    EXPECT_EQ(nameOf(earth("1, 0")), "Longitude / Latitude");
    EXPECT_EQ(nameOf(earth("1, 104")), "Longitude / Latitude (WGS 84)");
    EXPECT_EQ(nameOf(earth("1, 33")), "Longitude / Latitude (NAD83)");
    EXPECT_EQ(nameOf(earth("8, 104, 7, 15, 0, 0.9996, 500000, 1e7")), "UTM Zone 33, Southern Hemisphere (WGS 84)");
    EXPECT_EQ(nameOf(earth("8, 79, 7, -2, 49, 0.9996012717, 400000, -100000")), "British National Grid");
    EXPECT_EQ(nameOf(coordSysOf()), "Non-Earth (meters)");
    EXPECT_EQ(nameOf(earth("1, 101")), "none");

    // Units of paper and those without a length in metres need no entry. The others must each have
    // one in the list.
    for (int code = 0; code < unit::count; ++code) {
        const bool isOfPaper = code >= unit::twip && code <= unit::pica;
        if (isOfPaper || platform::metresIn(code) == 0) continue;
        const std::string system = "NonEarth Units \"" + std::string(unitName(code)) + "\" Bounds (0, 0) (1, 1)";
        EXPECT_THAT(nameOf(coordSysOf(system)), testing::StartsWith("Non-Earth (")) << system;
    }

    platform::TextFile list(projectionListPath());
    std::string category;
    for (std::string line; list.readLine(line);) {
        // Splitting at the quotes leaves the name in piece 1 and the values, after a comma, in
        // piece 2. The comma is cut off below.
        const auto pieces = platform::split(line, '"');
        // The exchange returns the name on the line before, so this holds just for the line that
        // follows the Non-Earth heading.
        const bool isFirstOfPlane = std::exchange(category, pieces[1]) == "--- Non-Earth ---";
        EXPECT_TRUE(!isFirstOfPlane || pieces[1] == "Non-Earth (meters)") << "What a category begins with is proposed";
        if (pieces[1].starts_with("---") || pieces[1].starts_with("Non-Earth")) continue;
        // An entry whose system also stands under another name fails here, because a lookup gives
        // back one name.
        EXPECT_EQ(nameOf(earth(std::string(pieces[2].substr(1)))), pieces[1]);
    }
}

TEST_F(CoordSys, AListInTheCurrentFolderWinsAndIsReadAgainWhenChanged) {
    const harness::ScratchFolder folder;
    char before[4096];
    ASSERT_TRUE(getcwd(before, sizeof before) && chdir(folder.path().c_str()) == 0);
    // Lines without a name, with the unknown datum 500 or with too few values are passed over. A
    // comma inside the quotes belongs to the name.
    folder.write("kestovaw.prj", "junk\n\"Broken\", 1, 500\n\"Short\", 1\n\"Ours, too\", 1, 104\n");
    EXPECT_EQ(nameOf(earth("1, 104")), "Ours, too");
    folder.write("kestovaw.prj", "\"Renamed\", 1, 104\n");
    EXPECT_EQ(nameOf(earth("1, 104")), "Renamed");
    // The current folder is shared by the whole process, so it is set back for later tests. The
    // checks above are EXPECTs, which let this line run even when they fail.
    EXPECT_EQ(chdir(before), 0);
}

}  // namespace
}  // namespace tabrix::geo
