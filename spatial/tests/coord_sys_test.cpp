#include "spatial/tests/spatial_test.h"

namespace spatial {
namespace {

TEST(CoordSysTest, UnitsNeedNoStart) {
    const std::tuple<const char*, const char*, int> cases[] = {
        {R"(CoordSys Earth Projection 8, 104, "m", -177, 0, 0.9996, 500000, 0)", "m", 7},
        {R"(CoordSys Nonearth Units "ft")", "ft", 3},
        {R"(CoordSys NonEarth Units "survey ft" Bounds (0, 0) (1, 1))", "survey ft", 8},
        {R"(CoordSys NonEarth Units "pt")", "", 999},
        {longLat, "degree", 13},
        {"xyz", "degree", 13},
        {nullptr, "degree", 13},
    };
    for (const auto& [clause, name, number] : cases) {
        std::vector<char> foundName(10, 'x');
        std::int32_t foundNumber = -1;
        EXPECT_EQ(luGetUnitsFromCoordSys(clause, foundName.data()), 0U);
        EXPECT_EQ(luGetUnitsNumFromCoordSys(clause, &foundNumber), 0U);
        EXPECT_STREQ(foundName.data(), name);
        EXPECT_EQ(foundNumber, number) << name;
    }
}

TEST(CoordSysTest, GridsAndTablesNameAUnitAlike) {
    for (const gridfile::GridUnit& unit : gridfile::gridUnits) {
        if (!gridfile::isDistanceUnit(unit.code)) continue;
        const std::string clause = "CoordSys NonEarth Units \"" + std::string(unit.clauseName) + "\"";
        std::int32_t number = -1;
        EXPECT_EQ(luGetUnitsNumFromCoordSys(clause.c_str(), &number), 0U);
        EXPECT_EQ(number, static_cast<int>(unit.code)) << clause;
    }
}

TEST(CoordSysTest, ClausesComeBackFromRecords) {
    tabrix::TbxlCoordSys system;
    char clause[256];
    ASSERT_TRUE(luCoordString2CoordStruct(utm32, &system));
    ASSERT_EQ(CoordStruct2CoordString(&system, clause), 0U);
    EXPECT_STREQ(clause, utm32);
    ASSERT_TRUE(luCoordString2CoordStruct(R"(CoordSys NonEarth Units "m" Bounds (0, 0) (5, 6))", &system));
    ASSERT_EQ(CoordStruct2CoordString(&system, clause), 0U);
    EXPECT_THAT(clause, HasSubstr("Bounds (0, 0) (5, 6)"));

    EXPECT_FALSE(luCoordString2CoordStruct("CoordSys", &system));
    EXPECT_EQ(system, tabrix::TbxlCoordSys{});
    system.projectionId = 40;
    EXPECT_EQ(CoordStruct2CoordString(&system, clause), 644U << 12 | 0x20000191);
}

TEST(CoordSysTest, BoundsCountOnTheEarthOnly) {
    const std::string bounded = utm32 + std::string(" Bounds (0, 0) (900000, 9000000)");
    EXPECT_TRUE(luDoCoordSysMatch(utm32, utm32));
    EXPECT_FALSE(luDoCoordSysMatch(utm32, bounded.c_str()));
    EXPECT_TRUE(luDoCoordSysMatchNoBounds(utm32, bounded.c_str()));
    EXPECT_FALSE(luDoCoordSysMatchNoBounds(utm32, longLat));
    EXPECT_FALSE(luDoCoordSysMatchNoBounds("xyz", "xyz"));
    EXPECT_TRUE(luDoCoordSysMatch(testgrids::planeInMetres, R"(CoordSys NonEarth Units "m" Bounds (0, 0) (5, 6))"));
    EXPECT_FALSE(luDoCoordSysMatch(testgrids::planeInMetres, R"(CoordSys NonEarth Units "ft")"));
}

TEST(CoordSysTest, TellsKindsOfSystems) {
    EXPECT_TRUE(IsCoordSysLatLong("CoordSys Earth"));
    EXPECT_FALSE(IsCoordSysLatLong(utm32));
    EXPECT_TRUE(IsCoordSysProjectedEarth(utm32));
    EXPECT_FALSE(IsCoordSysProjectedEarth(longLat));
    EXPECT_FALSE(IsCoordSysProjectedEarth(testgrids::planeInMetres));
}

TEST(CoordSysTest, ConvertsPointsUpToTheFirstThatFails) {
    const std::int32_t count = 3;
    double points[] = {9, 45, 9, 1000, 10, 45};
    EXPECT_EQ(luReProjectPoints(&count, points, longLat, longLat, nullptr, nullptr), 0U);
    EXPECT_EQ(luReProjectPoints(&count, points, "xyz", utm32, nullptr, nullptr), 0x20000179U);
    const tabrix::TbxlCoordSys target = tabrix::samples::coordSysOf(utm32);
    EXPECT_EQ(luReProjectPoints(&count, points, longLat, nullptr, nullptr, &target) & 0xFC000FFF, 0x20000191U);
    EXPECT_NEAR(points[0], 500000, 1e-6);
    EXPECT_NEAR(points[1], 4982950.4, 0.1);
    EXPECT_EQ(points[4], 10);

    EXPECT_EQ(luTestProjectionConversion(longLat, utm32, 10, 50), 0U);
    EXPECT_EQ(luTestProjectionConversion(longLat, testgrids::planeInMetres, 10, 50) & 0xFFF, 0x191U);
    double kilometres = 0;
    ASSERT_EQ(luCalculateDistance(longLat, 0, 0, 0, 1, 1, &kilometres), 0U);
    EXPECT_NEAR(kilometres, 6370.997 * M_PI / 180, 1e-9);
}

TEST(TextTest, KeepsOddSpellings) {
    EXPECT_STREQ(luApiGetString(1), R"(\Lu\Creation Method)");
    EXPECT_STREQ(luApiGetString(5), R"(\Lu\Attritute Column)");
    EXPECT_STREQ(luApiGetString(1208), R"(\Lu\Viewshed\Viewshed  Offset)");
    EXPECT_STREQ(luApiGetString(2219), " Power= ");
    EXPECT_STREQ(luApiGetString(2304), R"(\Lu\Point Estimator\Type of Estimation)");
    for (const int unknown : {-1, 0, 31, 2202, 2305}) EXPECT_STREQ(luApiGetString(unknown), "");
}

TEST(TextTest, GetsAndPutsFieldsOfARow) {
    char row[4000] = "\"a\t\"\"b\"\"\"\t-2.5e1\t";
    char text[20];
    double value = 7;
    EXPECT_EQ(luGetFieldFromKvAttrStr(row, 1, text), 0U);
    EXPECT_STREQ(text, "a\t\"b\"");
    EXPECT_EQ(luGetValueFromKvAttrStr(row, 4, &value), 280U);
    EXPECT_EQ(value, 7);
    EXPECT_EQ(luGetValueFromKvAttrStr(row, 2, &value), 0U);
    EXPECT_EQ(value, -25);
    EXPECT_EQ(luGetValueFromKvAttrStr(row, 3, &value), 0U);
    EXPECT_EQ(value, 0);

    EXPECT_EQ(luPutdValueToKvAttrStr(row, 3, 1 / 3.0), 0U);
    EXPECT_EQ(luPutStrValueToKvAttrStr(row, 1, "6\""), 0U);
    EXPECT_EQ(luPutdValueToKvAttrStr(row, 4, 1), 11U);
    EXPECT_EQ(luPutStrValueToKvAttrStr(row, 1, std::string(3980, 'x').c_str()), 11U);
    EXPECT_STREQ(row, "\"6\"\"\"\t-2.5e1\t0.3333333");
}

}  // namespace
}  // namespace spatial
