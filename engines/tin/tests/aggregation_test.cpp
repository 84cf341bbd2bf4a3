#include "engines/tin/tests/engine_fixture.h"
#include "platform/path.h"
#include "platform/system.h"
#include "tables/open_table.h"

namespace tin {
namespace {

using namespace geometry::samples;

class Aggregation : public EngineFixture {
protected:
    LuErrorCode run(double distance, int method, bool toPointFile, const char* metadataSource = nullptr,
                    ProgressCallback progress = nullptr) const {
        std::string output = toPointFile ? mergedPath : outputPath;
        return luSimpleAggregationVarA(pointPath.c_str(), output.data(), distance, method, toPointFile, metadataSource,
                                       progress);
    }

    Records merged(const Records& records, double distance, int method) const {
        writePoints(records);
        EXPECT_EQ(run(distance, method, true), 0);
        return spatial::PointFileReader(mergedPath).readAll();
    }

    const std::string mergedPath = folder.path("merged.pnt");
};

/// Sums by the rule itself: every point in the order of strips takes all that are left in its window.
Records slowSums(const Records& records, double distance) {
    const auto [west, east] = std::ranges::minmax(records, {}, &spatial::PointRecord::x);
    const double strip = std::max(distance, (east.x - west.x) / 2045);
    const double start = std::floor(west.x / strip) * strip;
    std::vector<std::size_t> order(records.size());
    std::iota(order.begin(), order.end(), 0);
    std::ranges::sort(order, {}, [&](std::size_t i) {
        return std::tuple(std::floor((records[i].x - start) / strip), records[i].y, records[i].x);
    });

    Records sums(records.size());
    std::vector<bool> taken(records.size());
    for (const std::size_t first : order) {
        if (taken[first]) continue;
        for (const std::size_t other : order) {
            const Point2 offset{records[other].x - records[first].x, records[other].y - records[first].y};
            if (taken[other] || std::abs(offset.x) >= distance || std::abs(offset.y) >= distance) continue;
            taken[other] = true;
            sums[first].value += records[other].value;
        }
    }
    std::erase(sums, spatial::PointRecord{});
    return sums;
}

TEST_F(Aggregation, CombinesAGroupByEachMethod) {
    const Records group{{1.5, 1, 2}, {9, 9, 7}, {1, 1.75, 6}, {1.25, 1, 1}};
    const spatial::PointRecord apart = group[1];
    const std::pair<int, Records> cases[] = {
        {0, {apart, {1.25, 1, 1}}},     {1, {apart, {1.25, 1.25, 3}}},     {2, {apart, {1, 1.75, 6}}},
        {3, {{1.5, 1, 2}, apart}},      {4, {apart, {1.125, 1.375, 3.5}}}, {5, {apart, {1.25, 1.25, 9}}},
        {77, {apart, {1.25, 1.25, 3}}},
    };
    for (const auto& [method, expected] : cases) EXPECT_EQ(merged(group, 1, method), expected) << method;
    EXPECT_EQ(merged({{1, 1, 4}, {1.5, 1, 2}}, 1, 3), (Records{{1.25, 1, 3}}));
}

TEST_F(Aggregation, FindsTheGroups) {
    const std::tuple<const char*, Records, double, std::size_t> cases[] = {
        {"across a strip's border", {{0.95, 0, 1}, {1.05, 0, 1}, {10, 5, 1}}, 0.2, 2},
        {"a chain", {{0, 0, 2}, {0.8, 0, 1}, {1.6, 0, 3}}, 1, 2},
        {"the window is a square", {{0, 0, 1}, {0.9, 0.9, 1}}, 1, 1},
        {"exactly the distance apart", {{0, 0, 1}, {0, 1, 1}}, 1, 2},
        {"all in one place", Records(5, {100, 200, 1}), 1, 1},
        {"no distance", Records(5, {100, 200, 1}), 0, 5},
    };
    for (const auto& [name, records, distance, count] : cases) {
        EXPECT_EQ(merged(records, distance, 0).size(), count) << name;
    }
}

TEST_F(Aggregation, AgreesWithTheSlowWay) {
    const Points sets[] = {scattered(3000), jittered(placed(lattice(1, 2000), 0.002), 0.001),
                           joined(scattered(2000), {{-1e4, 3}})};
    for (const Points& places : sets) {
        for (const double distance : {0.0003, 0.01, 0.3}) {
            const Records records = numbered(places);
            const auto sameValue = testing::Truly([](auto pair) { return get<0>(pair).value == get<1>(pair).value; });
            EXPECT_THAT(merged(records, distance, 5), testing::Pointwise(sameValue, slowSums(records, distance)));
        }
    }
}

TEST_F(Aggregation, TheOrderOfRowsDecidesNothing) {
    Records records = sampled(placed(lattice(40, 40), 10), [](Point2 place) { return place.x + place.y; });
    const Records inOrder = merged(records, 15, AggregationMethod::Sum);
    std::ranges::reverse(records);
    EXPECT_THAT(merged(records, 15, AggregationMethod::Sum), testing::UnorderedElementsAreArray(inOrder));
}

TEST_F(Aggregation, HandsOutATemporaryNameOnlyOnSuccess) {
    const auto temporaryFiles = [] { return platform::findFiles(platform::tempFolder() + "~lu*"); };
    const auto before = temporaryFiles();
    char name[260] = "";
    writePoints({});
    EXPECT_EQ(luSimpleAggregation(pointPath.c_str(), name, 1, 1, 1, nullptr), status::noPoints);
    EXPECT_STREQ(name, "");
    EXPECT_EQ(temporaryFiles(), before);

    writePoints(numbered(lattice(2, 2)));
    ASSERT_EQ(luSimpleAggregation(pointPath.c_str(), name, 0.5, 1, 1, nullptr), 0);
    EXPECT_EQ(platform::readWholeFile(name), folder.read("points.pnt"));

    name[0] = '\0';
    ASSERT_EQ(luSimpleAggregation(pointPath.c_str(), name, 0.5, 1, 0, nullptr), 0);
    EXPECT_EQ(tabrix::Table::open(name).rowCount(), 4);
}

TEST_F(Aggregation, WritesATableWithMetadata) {
    writePoints({{1, 1, 0.1F}, {5, 6, 1234567}, {5.5, 6, 1}});
    const std::string source =
        folder.write("source.tab", "!table\nbegin_metadata\n\"\\Survey\" = \"1998\"\nend_metadata trailing\nrest\n");
    ASSERT_EQ(run(0.75, 5, false, source.c_str()), 0);

    tabrix::Table table = tabrix::Table::open(outputPath);
    ASSERT_EQ(table.rowCount(), 2);
    EXPECT_STREQ(table.fields().at(0).name, "Aggregated");
    table.fetch(1);
    EXPECT_EQ(table.number(1), 0.1);
    table.fetch(2);
    EXPECT_EQ(table.number(1), 1234568);
    const tabrix::TbxlPointObject point = table.object().point;
    EXPECT_NEAR(point.position.x, 5.25, 1e-7);
    EXPECT_EQ(point.symbol.vector.shape, 34);
    EXPECT_EQ(point.symbol.vector.colour, 0xFF50FF);
    EXPECT_EQ(point.symbol.vector.size, 5);

    const std::pair<const char*, const char*> entries[] = {
        {R"(\LU\Simple Aggregation\Coincident Point Distance)", "0.75"},
        {R"(\LU\Simple Aggregation\Method)", "Sum of Values"},
        {R"(\Survey)", "1998"}};
    for (const auto& [key, expected] : entries) {
        char value[40] = "";
        tabrix::TbxlGetMetadataValue(table.handle(), key, value, sizeof value);
        EXPECT_STREQ(value, expected);
    }
    EXPECT_THAT(folder.read("output.tab"), testing::EndsWith("\"1998\"\r\nend_metadata\r\n"));
}

TEST_F(Aggregation, LeavesNothingAfterACancelOrOnAFullDisk) {
    writePoints(numbered(scattered(3000)));
    for (const bool toPointFile : {true, false}) {
        expectCleanCancels([&](ProgressCallback progress) { return run(0.01, 1, toPointFile, nullptr, progress); });
        expectCleanFailuresOnFullDisk([&] { return run(0.01, 1, toPointFile); });
    }
}

}  // namespace
}  // namespace tin
