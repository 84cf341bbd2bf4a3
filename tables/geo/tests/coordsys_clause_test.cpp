/*
 * Checks that CoordSys clauses turn into TbxlCoordSys records and back without loss. The tests
 * feed text through the fixtures earth and coordSysOf, then look at the result as a record, as
 * rewritten text or as raw bytes. Clauses with errors go both to ParseCoordSysClause, which fails
 * with a precise error, and to TbxlParseCoordSys, which answers false and leaves 644 as the last
 * error. The tests run with the library started, since StartedLibrary is their fixture.
 */
#include "tables/geo/systems/coordsys_clause.h"

#include "platform/bytes.h"
#include "tables/geo/tests/geo_fixtures.h"
#include "tables/syntax/scanner.h"
#include "tables/tests/error_of.h"

namespace tabrix::geo {
namespace {

using CoordSysClause = StartedLibrary;
using samples::coordSysOf;

// A failed conversion comes back as the word "refused", so that callers can compare one string and
// need no second check for failure.
std::string textOf(const TbxlCoordSys& system) {
    char text[checkedCoordSysTextSize];
    return TbxlCoordSysToTextChecked(&system, text) ? text : "refused";
}

// The first writing may differ from the input in spacing and number format, so the input itself is
// not compared. What must hold is that a second round changes nothing.
TEST_F(CoordSysClause, ReadsAndWritesBackTheSameSystem) {
    for (const char* values : {
             "1, 0",
             "1, 12",
             "1, 33",
             "1, 74",
             "1, 104",
             "1, 5",
             "1, 1020",
             R"(3, 0, "mi", 25, 35, 40, 65, 0, 0)",
             R"(3,1002,"m",0,46.8,45.898918964419,47.696014502038,600000,2200000)",
             R"(8, 12, "m", 121.000000, 0.000000, 0.999900, 250000.000000, 0.000000)",
             R"(8, 62, "m", -81, 0, 0.9996, 500000, 0)",
             R"(8, 101, "survey ft", -81, 0, 0.9996, 500000, 0)",
             R"(8, 79,"m", -2, 49, 0.9996012717, 400000, -100000)",
             R"(8, 104,"m", -177,0,0.9996,500000,0)",
             R"(8, 112, "m", 15.8082777778, 0, 1, 1500000, 0)",
             R"(8, 137, "m", -62.000000, 0.000000, 0.999500, 400000.000000, 0.000000)",
             R"(12, 104, "km", 0)",
             R"(30, 104, "m", 1, 2, 3)",
             R"(32, 104, "m")",
             "1, 999, 5, 1, 2, 3",
             "1, 9999, 5, 1, 2, 3, 0, 0, 0, 0, 0",
             "1, 999, 28, 0, 0, 0",
             "1, 9999, 28, 1, 2, 3, 0.1, 0.2, 0.3, 4, 2.337229166667",
             R"(3008, 104, 7, 15, 0, 1, 0, 0, "ft", 2, 0, 5, 0, 2, 7, 9, 9, 1, 1)",
         }) {
        SCOPED_TRACE(values);
        const TbxlCoordSys system = earth(values);
        const TbxlCoordSys again = coordSysOf(textOf(system));
        // With false as its last argument the comparison takes the bounds in as well.
        EXPECT_TRUE(TbxlCompareCoordSys(&system, &again, false));
        // The record comparison forgives tiny differences in the parameters, so the texts are
        // compared too, to show a digit lost on the way.
        EXPECT_EQ(textOf(again), textOf(system));
    }
}

// Default bounds follow the system. Projection 8 with offsets 400000 and -100000 gets 10000000 to
// either side of them, hence -9600000 to 10400000 and -10100000 to 9900000. In the last case the
// affine step gives x' = 2y + 1 and y' = -x + 0.123456789012345, so bounds of -1000 to 1000 become
// -1999 to 2001 and -999.876543211 to 1000.12345679. Bounds are written there with 12 significant
// digits, the coefficients with 15. Corners are sorted, and bounds without extent become (0, 0)
// (10, 10).
TEST_F(CoordSysClause, WritesOneForm) {
    const std::pair<const char*, const char*> cases[] = {
        {"CoordSys Earth", "CoordSys Earth Projection 1, 0 Bounds (-1000, -1000) (1000, 1000)"},
        {"earth projection 1,104\r\n", "CoordSys Earth Projection 1, 104 Bounds (-1000, -1000) (1000, 1000)"},
        {R"(Earth Projection 8,79,"M",-2,49,0.9996012717,400000,-100000)",
         R"(CoordSys Earth Projection 8, 79, "m", -2, 49, 0.9996012717, 400000, -100000 Bounds (-9600000, -10100000) (10400000, 9900000))"},
        {R"(Earth Projection 3, 0, "mi", 25, 35, 40, 65, -0.0, 0)",
         R"(CoordSys Earth Projection 3, 0, "mi", 25, 35, 40, 65, 0, 0 Bounds (-10000, -10000) (10000, 10000))"},
        {R"(Earth Projection 2, 5, "m", 9e6, 0)",
         R"(CoordSys Earth Projection 2, 5, "m", 9000000, 0 Bounds (-50000000, -50000000) (50000000, 50000000))"},
        {"Earth Projection 2001, 999, 28, 0, 0, 0, 5, 6, 1, 2",
         "CoordSys Earth Projection 1, 104 Bounds (1, 2) (5, 6)"},
        {"Earth Projection 1, 9999, 3, 1, 2, 3, 4, 5, 6, 7, 8 Bounds (0,0)(1,1) SupportMZ",
         "CoordSys Earth Projection 1, 9999, 3, 1, 2, 3, 4, 5, 6, 7, 8 Bounds (0, 0) (1, 1) SupportMZ"},
        {R"(CoordSys Nonearth Units "m" Bounds ( 10, 20 ) ( 0, 0 ))",
         R"(CoordSys NonEarth Units "m" Bounds (0, 0) (10, 20))"},
        {R"(NonEarth Units "ft" Bounds (-10000,-10000)(10000,10000 ))",
         R"(CoordSys NonEarth Units "ft" Bounds (-10000, -10000) (10000, 10000))"},
        {R"(NonEarth Units "m" Bounds(3, 3) (3, 3))", R"(CoordSys NonEarth Units "m" Bounds (0, 0) (10, 10))"},
        {R"(Earth Affine Units "km", 0, 2, 1, -1, 0, 0.123456789012345)",
         R"(CoordSys Earth Projection 1, 0 Affine Units "km", 0, 2, 1, -1, 0, 0.123456789012345 Bounds (-1999, -999.876543211) (2001, 1000.12345679))"},
    };
    for (const auto& [given, written] : cases) EXPECT_EQ(textOf(coordSysOf(given)), written);
}

// Too many values give 635 and too few 636, with the projection number as written for subject, so
// 1008 is not reduced to 8. Unit 28 is known but not a distance, hence 646 and not 606. The
// coefficients 1, 2, 0, 2, 4, 0 have the determinant 1 * 4 - 2 * 2 = 0 and cannot be inverted,
// which gives 1357 in either spelling.
TEST_F(CoordSysClause, NamesWhatIsWrong) {
    const struct {
        const char* clause;
        int error;
        // Null leaves the subject unchecked, for errors where just the number matters.
        const char* subject;
    } cases[] = {
        {"Earth Projection 1, 104, 7", 635, "1"},
        {R"(Earth Projection 8, 104, "m", 15)", 636, "8"},
        {R"(Earth Projection 1008, 104, "m", 15, 0, 1, 0, 0)", 636, "1008"},
        {"Earth Projection 1", 636, "1"},
        {R"(Earth Projection 28, 104, "m", 1, 2, 3, 4, 5, 6, 7)", 635, "28"},
        {"Earth Projection 0, 7", 888, "0"},
        {"Earth Projection 33, 104", 888, "33"},
        {"Earth Projection 1.5, 104", 888, "1.5"},
        {"Earth Projection 4001, 104", 888, "4001"},
        {R"(Earth Projection 2028, 104, "m", 0, 0, 1, 1)", 888, "2028"},
        {"Earth Projection 1, 158", 889, "1"},
        {"Earth Projection 1, -1", 889, "1"},
        {"Earth Projection 1, 999, 200, 0, 0, 0", 889, "1"},
        {R"(Earth Projection 1, "x")", 306, "x"},
        {R"(Earth Projection 10, 104, "parsec", 0)", 606, "parsec"},
        {R"(Earth Projection 10, 104, 28, 0)", 646, "acre"},
        {R"(NonEarth Units "sq m" Bounds (0, 0) (1, 1))", 646, "sq m"},
        {R"(Earth Affine Units "m", 1, 2, 0, 2, 4, 0)", 1357, ""},
        {R"(Earth Projection 1001, 104, "m", 1, 2, 0, 2, 4, 0)", 1357, ""},
        {R"(Earth Affine Units "m", 1, 0, 0, 0, 1)", 615, nullptr},
        {R"(NonEarth "m")", 615, nullptr},
        {R"(NonEarth Units "m")", 615, nullptr},
        {"Earth Bounds (0, 0)", 615, nullptr},
    };
    for (const auto& [clause, error, subject] : cases) {
        SCOPED_TRACE(clause);
        Scanner scanner(clause);
        const auto failure = failureOf([&] { ParseCoordSysClause(scanner, WithBounds::Yes); });
        // This has to be an ASSERT, because the lines below read through failure.
        ASSERT_TRUE(failure);
        EXPECT_EQ(failure->id(), error);
        EXPECT_TRUE(!subject || failure->subject() == subject);

        // The same clause through the C interface loses the detail: whatever the parser's own
        // error was, the caller finds 644.
        TbxlCoordSys system;
        EXPECT_FALSE(TbxlParseCoordSys(clause, &system));
        EXPECT_EQ(TbxlGetLastError(), 644);
    }
}

// A clause that begins with another word is no error for the parser. It answers false and leaves
// the scanner on that word, so that the caller can try it as something else.
TEST_F(CoordSysClause, PassesOverOtherWordsButNoTextIsMadeOfThem) {
    Scanner scanner(R"(Layout Units "in")");
    EXPECT_FALSE(ParseCoordSysClause(scanner, WithBounds::Yes));
    EXPECT_TRUE(scanner.TokenIs("layout"));
    TbxlCoordSys system;
    for (const char* text : {"x", "", "CoordSys", static_cast<const char*>(nullptr)}) {
        EXPECT_FALSE(TbxlParseCoordSys(text, &system));
    }
    // The same text without bounds raises 615 under WithBounds::Yes, as NamesWhatIsWrong shows.
    EXPECT_TRUE(ParseCoordSysText(R"(CoordSys NonEarth Units "m")", WithBounds::No));
}

// These offsets are the layout that users of the record rely on, so a field that moves or changes
// its width must fail here.
TEST_F(CoordSysClause, FillsTheRecordAtItsOffsets) {
    const TbxlCoordSys flat =
        coordSysOf(R"(NonEarth Units "ft" Affine Units "m", 2, 0, 6, 0, 4, 8 Bounds (1, 2) (3, 4))");
    const auto* bytes = reinterpret_cast<const std::uint8_t*>(&flat);
    EXPECT_THAT(std::vector(bytes + 8, bytes + 16), testing::ElementsAre(1, 0, 1, 0, 3, 0, 1, 0));
    // The inverse transform starts at 144 and the given one at 192, six doubles each. For x' = 2x
    // + 6 and y' = 4y + 8 the inverse begins with 1 / 2 = 0.5 and ends, at 184, with -8 / 4 = -2.
    EXPECT_EQ(platform::getF64(bytes + 144), 0.5);
    EXPECT_EQ(platform::getF64(bytes + 184), -2);
    EXPECT_EQ(platform::getF64(bytes + 192), 2);
    EXPECT_EQ(platform::get32(bytes + 240), 1U);
    // The unit of the affine step, metres, is kept apart from the feet of the system itself.
    EXPECT_EQ(platform::get16(bytes + 244), 7);
    EXPECT_EQ(platform::getF64(bytes + 280), 4);
}

// A text that does not fit must be refused whole, since a shortened clause could still parse as a
// different system. The nine long numbers push it past 254 characters.
TEST_F(CoordSysClause, IsNeverCut) {
    const std::string many = "1.23456789012e-100, 1.23456789012e-100, 1.23456789012e-100";
    const TbxlCoordSys system = earth("7, 9999, 3, " + many + ", " + many + ", 1, 1, 7, " + many + ", 1, 1, 1");
    char text[coordSysTextSize] = "old";
    EXPECT_FALSE(TbxlCoordSysToText(&system, text));
    // The old content has to go too, or a caller that ignores the result would use a stale system.
    EXPECT_STREQ(text, "");
    EXPECT_THAT(textOf(system).size(), testing::AllOf(testing::Gt(254U), testing::Le(300U)));

    TbxlCoordSys invalid = earth("1, 104");
    // Set by hand, because the parser would not let such a projection number through.
    invalid.projectionId = -1;
    EXPECT_EQ(textOf(invalid), "refused");
    EXPECT_EQ(TbxlGetLastError(), 644);
}

}  // namespace
}  // namespace tabrix::geo
