#include "engines/natneigh/tests/project_fixture.h"
#include "tables/tests/sample_tables.h"

namespace natneigh {
namespace {

using tabrix::samples::rowTexts;
using testing::ElementsAre;
using testing::IsEmpty;

struct Sample {
    double x, y;
    float value;
    std::string key;
    float extra;
};

class GroupAggregation : public PointEngineTest {
protected:
    std::string fileOf(const std::vector<Sample>& samples, double null, bool hasExtras,
                       std::uint16_t keyLength = 3) const {
        std::string bytes(1294, '\0');
        const auto text = [&](std::size_t offset, const std::string& field) {
            field.copy(&bytes[offset], field.size());
        };
        text(0, "VIZO.");
        platform::put32(&bytes[49], samples.size());
        text(313, "Yield");
        text(345, "Crop");
        text(377, "Age");
        text(409, flatClause);
        bytes[762] = hasExtras;
        bytes[763] = 1;
        platform::put16(&bytes[764], keyLength);
        platform::putF64(&bytes[766], null);
        text(774, outputPath);
        text(1034, keyPath);
        for (const Sample& sample : samples) {
            std::string record(20 + keyLength + 4, '\0');
            platform::putF64(&record[0], sample.x);
            platform::putF64(&record[8], sample.y);
            platform::putF32(&record[16], sample.value);
            sample.key.copy(&record[20], keyLength);
            platform::putF32(&record[20 + keyLength], sample.extra);
            bytes += record.substr(0, record.size() - (hasExtras ? 0 : 4));
        }
        return bytes;
    }

    LuErrorCode run(GroupAggregationParams params) const {
        params.pointFile = pointPath.c_str();
        params.spillFile = spillPath.c_str();
        return luGroupAggregation(&params);
    }

    LuErrorCode run(const std::string& bytes, const GroupAggregationParams& params) const {
        folder.write("points.pnt", bytes);
        return run(params);
    }

    const std::string keyPath = folder.path("keys.tab");
    const std::string spillPath = folder.path("spill");
    const std::vector<Sample> field{{4, 14, 3, "oat", 10}, {2, 12, 1, "oat", 20}, {5, 15, 0, "oat", 5},
                                    {7, 17, 6, "a\"", 0},  {8, 18, 0, "rye", 1},  {25, 5, 2.5, {"b\0x", 3}, 4},
                                    {27, 7, 3.5, "b", 0}};
};

TEST_F(GroupAggregation, RanksTheKeysOfEachCell) {
    // The null value is 0, which is also what the smallest valid value is normalised to.
    ASSERT_EQ(run(fileOf(field, 0, true), {.keyRank = 2, .cellSize = 10}), 0U);
    EXPECT_THAT(rowTexts(outputPath), ElementsAre("1\t\"oat\"\t20", "3\t\"oat\"\t10", "0\t\"oat\"\t5"));
    EXPECT_THAT(rowTexts(keyPath),
                ElementsAre("7\t17\t6\t1\t\" a\"\"\"\t0", "3\t13\t2\t2\t\"oat\"\t15", "26\t6\t3\t2\t\"  b\"\t4"));

    const std::string spill = folder.read("spill");
    ASSERT_EQ(spill.size(), 7U * 28);
    EXPECT_EQ(platform::getF32(&spill[16]), 1);
    EXPECT_EQ(platform::get32(&spill[28 + 20]), 2U);
    EXPECT_EQ(platform::get32(&spill[3 * 28 + 20]), 0x80000002U);

    for (const std::int16_t rank : {0, 4}) {
        ASSERT_EQ(run({.keyRank = rank, .cellSize = 10}), 0U);
        EXPECT_THAT(rowTexts(outputPath), IsEmpty());
        EXPECT_EQ(rowTexts(keyPath).size(), 3U);
    }
}

TEST_F(GroupAggregation, MergedPointsCountOnce) {
    const std::string file =
        fileOf({{1, 1, 1, "oat", 0}, {1.5, 1, 2, "oat", 0}, {2, 1, 3, "oat", 0}, {6.5, 5, 10, "oat", 0}}, -9999, false);
    ASSERT_EQ(run(file, {.groupMode = 1, .mergeDistance = 2, .cellSize = 10}), 0U);
    EXPECT_THAT(rowTexts(keyPath), ElementsAre("4\t3\t6\t2\t\"oat\""));
    EXPECT_EQ(rowTexts(outputPath).size(), 4U);
    ASSERT_EQ(run({.mergeDistance = 2, .cellSize = 10}), 0U);
    EXPECT_THAT(rowTexts(keyPath), ElementsAre("2.75\t2\t4\t4\t\"oat\""));
}

TEST_F(GroupAggregation, RefusesBadInputAndLeavesNothing) {
    const std::string file = fileOf(field, 0, true);
    EXPECT_EQ(luGroupAggregation(nullptr), outOfRange);
    EXPECT_EQ(run({.cellSize = 1}), status::cannotOpen);
    EXPECT_EQ(run(file, {.cellSize = 0}), outOfRange);
    EXPECT_EQ(run(file, {.groupMode = 1, .mergeDistance = -1, .cellSize = 1}), outOfRange);
    EXPECT_EQ(run(file, {.cellSize = 0.001}), status::gridTooLarge);
    EXPECT_EQ(run(fileOf(field, 0, true, 1), {.cellSize = 1}), outOfRange);
    EXPECT_EQ(run("X" + file.substr(1), {.cellSize = 1}), status::wrongFileKind);
    EXPECT_EQ(run(file.substr(0, 1000), {.cellSize = 1}), status::readFailed);
    EXPECT_EQ(run(file.substr(0, file.size() - 1), {.cellSize = 1}), status::readFailed);
    EXPECT_EQ(run(fileOf({{NAN, 0, 1, "a", 0}}, 0, true), {.cellSize = 1}), status::readFailed);
    EXPECT_THAT(folder.names(), ElementsAre("points.pnt"));

    folder.write("points.pnt", fileOf(std::vector(300, field.front()), 0, true));
    expectCleanFailuresOnFullDisk([&] { return run({.cellSize = 10}); });
    EXPECT_EQ(run(fileOf({}, 0, false), {.cellSize = 1}), 0U);
}

}  // namespace
}  // namespace natneigh
