// Whatever goes wrong while polygon overlay fills a column, all its numbers are the old ones or all the new ones.
#include <gmock/gmock.h>

#include <filesystem>

#include "engines/analysis/demograph/luDemograph.h"
#include "harness/mishaps/sweep.h"
#include "harness/scratch.h"
#include "harness/scratch_in_memory.h"
#include "spatial/vkSpatial.h"
#include "tables/tests/sample_tables.h"

namespace harness {
namespace {

using namespace tabrix::samples;

class OverlayMishaps : ScratchInMemory, public testing::TestWithParam<int> {
protected:
    // A failed assertion here keeps the test body from running without its library.
    void SetUp() override { ASSERT_EQ(spatial::luInit("WindowsLatin1", 0), 0); }
    void TearDown() override { spatial::luTerm(); }

    const ScratchFolder folder;
};

TEST_P(OverlayMishaps, LeaveAllOldSumsOrAllNewOnes) {
    const std::string root = std::filesystem::canonical(folder.path()).string() + '/';
    const std::string update = root + "schools.tab";
    const std::string data = root + "districts.tab";
    std::vector<ShapeRow> districts;
    tabrix::RowWriter schools(update,
                              {{tabrix::makeFieldInfo("Pupils", tabrix::FieldType::Float)}, coordSysOf(), GetParam()});
    for (int i = 0; i < 5; ++i) {
        // Five squares side by side, each both a school's area and a district; for `i` = 2 it
        // reaches from 20 to 30. The old numbers are 0 to 4 and those of the districts 100 to 104,
        // so a column filled halfway shows in the text.
        const Shape area = Shape::region({rectangleRing(10 * i, 0, 10 * i + 10, 10)});
        districts.push_back({area, 100.0 + i});
        schools.add({i}, area.object());
    }
    schools.finish();
    writeShapeTable(data, districts);

    const auto overlay = [&] {
        gridfile::throwIfFailed(
            demograph::luPolygonOverlay(update.c_str(), data.c_str(), 1, 1, 0, 0, 50, 10, 1, nullptr));
    };
    // The texts of all rows together make one state, so old numbers in one row beside new ones in
    // another match neither the old column nor the new.
    const auto describe = [&] { return testing::PrintToString(rowTexts(update)); };
    const SweepResult result = sweep({root, overlay, describe});
    EXPECT_THAT(result.faults, testing::IsEmpty());
    // Without file calls to disturb, the sweep would find no faults and prove nothing.
    EXPECT_GT(result.calls, 5);
}

INSTANTIATE_TEST_SUITE_P(In, OverlayMishaps, testing::Values(tabrix::nativeKind, tabrix::dbaseKind));

}  // namespace
}  // namespace harness
