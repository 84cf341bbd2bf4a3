/*
 * Runs the aggregation through ProjectFixture and opens the tables it leaves in the fixture's
 * folder, checking field names, row values, map objects and copied metadata. The expected numbers
 * are worked by hand from small sets of points. Runs write to the same names, so a test that loops
 * over cases must read its tables before the next run replaces them.
 */
#include "engines/natneigh/tests/project_fixture.h"
#include "tables/tests/sample_tables.h"

namespace natneigh {
namespace {

using tabrix::Table;
using tabrix::TbxlObjectType;
using tabrix::samples::rowTexts;
using testing::DoubleNear;
using testing::ElementsAre;
using testing::Pointwise;
using testing::UnorderedElementsAre;

// Bits 3 to 12, one for each of the ten statistic columns that the first test expects after the
// two coordinates.
constexpr std::int16_t allColumns = 0x1FF8;
constexpr std::int16_t bothTables = ExtraTable::Regions | ExtraTable::Ellipses;

using AggregationTables = ProjectFixture;

std::vector<std::string> fieldNames(const Table& table) {
    std::vector<std::string> names;
    for (const auto& field : table.fields()) names.emplace_back(field.name);
    return names;
}

std::vector<double> numbers(Table& table, int row) {
    EXPECT_TRUE(table.fetch(row));
    std::vector<double> values;
    for (int field = 1; field <= table.fieldCount(); ++field) values.push_back(table.number(field).value());
    return values;
}

TEST_F(AggregationTables, PointsCarryAllStatisticsAndAllDigits) {
    constexpr double north = 5123456.75;
    // The first four points centre on (1, north) and lie 1, 1, 3 and 3 from it, within the
    // distance of 5. Their values sum to 16, so the average is 4, and the median is (2 + 4) / 2 =
    // 3. The fifth point is far off and stays alone.
    const Records records{{0, north, 1}, {2, north, 2}, {1, north + 3, 4}, {1, north - 3, 9}, {900, north - 900, 0.1F}};
    const std::string source =
        folder.write("source.tab", "!table\r\nbegin_metadata\r\n\"\\Own\" = \"yes\"\r\nend_metadata\r\n");
    ASSERT_EQ(aggregate(records, {.aggregationDistance = 5,
                                  .statistics = allColumns,
                                  .expectedExponent = 2,
                                  .writePointTable = 1,
                                  .metadataSource = source.c_str()}),
              0U);
    Table table = Table::open(folder.path("merged.tab"));
    EXPECT_THAT(fieldNames(table),
                ElementsAre("X_Aggn", "Y_Aggn", "Minimum", "Average", "Maximum", "Median", "Avg_Min_Max", "Sum",
                            "Expected", "Number", "Std_Dev", "Norm_Coeff_Varn"));
    // The deviations from 4 are -3, -2, 0 and 5. Their squares sum to 38, which is divided by one
    // less than the four members. The 3.9 below equals the average 4 less 0.1, the smallest value
    // in the set.
    const double deviation = std::sqrt(38.0 / 3);
    EXPECT_THAT(numbers(table, 1), Pointwise(DoubleNear(1e-5), {1.0, north, 1.0, 4.0, 9.0, 3.0, 5.0, 16.0, 6.0, 4.0,
                                                                deviation, 100 * deviation / 3.9}));
    EXPECT_NEAR(table.object().point.position.y, north, 0.01);
    EXPECT_EQ(table.object().point.symbol.vector.colour, 0xFF50FFU);
    // This comparison is exact, so 0.1F merely widened to a double would fail it.
    EXPECT_THAT(numbers(table, 2), ElementsAre(900, north - 900, 0.1, 0.1, 0.1, 0.1, 0.1, 0.1, 0.1, 1, 0, 0));
    EXPECT_THAT(folder.read("merged.tab"), testing::HasSubstr("\"\\Own\" = \"yes\""));
}

TEST_F(AggregationTables, EveryGroupAndSinglePointGetsItsRegion) {
    // The first three points centre on (69 / 3, 66 / 3) = (23, 22) and average 3. Neither they nor
    // the single point get a row in the ellipse table.
    const Records records{{21, 21, 1}, {22, 24, 2}, {26, 21, 6}, {95, 5, 7}};
    for (const std::int16_t technique : {0, 1, 2}) {
        ASSERT_EQ(aggregate(records, {.technique = technique, .aggregationDistance = 10, .extraTables = bothTables}),
                  0U);
        EXPECT_THAT(rowTexts(folder.path("mergedAggRegion.tab")), ElementsAre("23\t22\t3", "95\t5\t7"));
        EXPECT_THAT(rowTexts(folder.path("mergedEllipse.tab")), testing::IsEmpty());
        EXPECT_THAT(folder.names(), testing::Not(testing::Contains("merged.tab")));

        Table table = Table::open(folder.path("mergedAggRegion.tab"));
        EXPECT_THAT(fieldNames(table), ElementsAre("X_Centre", "Y_Centre", "Average"));
        ASSERT_TRUE(table.fetch(2));
        const tabrix::TbxlObject object = table.object();
        if (technique == Technique::SquareCell) {
            ASSERT_EQ(object.type, TbxlObjectType::Region);
            Box box;
            for (const auto [x, y] : object.region.sections->span()) box.add({x, y});
            EXPECT_TRUE(box.contains({95, 5}));
            // A square with a side of 10 has a diagonal of 10 * sqrt(2), the root of 200.
            EXPECT_NEAR(box.diagonal(), std::sqrt(200), 1e-4);
        } else {
            ASSERT_EQ(object.type, TbxlObjectType::Ellipse);
            const auto& [rect, pen, brush] = object.rectangle;
            EXPECT_THAT((std::array{rect.xMin, rect.yMin, rect.xMax, rect.yMax}),
                        Pointwise(DoubleNear(1e-4), {85, -5, 105, 15}));
            EXPECT_EQ(pen.colour, 0xFF0000U);
        }
    }
}

TEST_F(AggregationTables, WithoutADistanceEveryPointHasItsRows) {
    for (const std::int16_t technique : {0, 1, 2}) {
        ASSERT_EQ(aggregate({{1, 1, 5}, {1, 1, 6}},
                            {.technique = technique, .writePointTable = 1, .extraTables = bothTables}),
                  0U);
        for (const char* name : {"merged.tab", "mergedAggRegion.tab"}) {
            EXPECT_THAT(rowTexts(folder.path(name)), UnorderedElementsAre("1\t1\t5", "1\t1\t6"));
        }
    }
}

TEST_F(AggregationTables, EllipsesFollowTheirPoints) {
    struct Case {
        Points places;
        double rotation, xStd, yStd;
    };
    // The rotation turns the Y axis clockwise, and each Std is the root of twice the mean squared
    // offset along its axis. In the first case the squared offsets along the diagonal are 4.5,
    // 0.5, 0.5 and 4.5, which gives sqrt(2 * 10 / 4) = sqrt(5).
    const Case cases[] = {
        {{{0, 0}, {1, 1}, {2, 2}, {3, 3}}, 45, 0, std::sqrt(5)},
        {{{0, 3}, {1, 2}, {2, 1}, {3, 0}}, 45, std::sqrt(5), 0},
        {{{-1, 0}, {1, 0}, {0, 2}, {0, -2}}, 0, 1, 2},
        {{{-2, 0}, {2, 0}, {0, 1}, {0, -1}}, 90, 1, 2},
        {Points(4, {7, 7}), 0, 0, 0},
    };
    for (const auto& [places, rotation, x, y] : cases) {
        ASSERT_EQ(aggregate(numbered(places), {.aggregationDistance = 5, .extraTables = ExtraTable::Ellipses}), 0U);
        Table table = Table::open(folder.path("mergedEllipse.tab"));
        EXPECT_THAT(fieldNames(table), ElementsAre("Samples", "Y_Rotation", "X_Std", "Y_Std", "X_Length", "Y_Length"));
        EXPECT_THAT(numbers(table, 1), Pointwise(DoubleNear(1e-9), {4.0, rotation, x, y, 2 * x, 2 * y}));
        if (rotation != 90) continue;
        // Turned by 90 degrees, the Y axis with its 2 lies along x, hence x * x / 4 + y * y = 1.
        const auto outline = table.object().region.sections->span();
        EXPECT_EQ(outline.size(), 360U);
        for (const auto [px, py] : outline) EXPECT_NEAR(px * px / 4 + py * py, 1, 1e-5);
    }
}

}  // namespace
}  // namespace natneigh
