#include "gridfile/format/code_percentiles.h"

#include <gtest/gtest.h>

#include <random>

#include "gridfile/tests/test_grids.h"
#include "harness/scratch.h"

namespace gridfile {
namespace {

/// Half of the cells share three values. The range may reach further, as that of a part cut out of a larger grid.
TEST(CodePercentiles, AreTheSharesOfTheCellsThatLieNoHigher) {
    const harness::ScratchFolder folder;
    std::mt19937 random(3);
    for (const StorageKind storage : {StorageKind::Codes16, StorageKind::Codes32}) {
        for (int trial = 0; trial < 40; ++trial) {
            const double top = 1000 + double(random() % 100000);
            const auto anyValue = [&] { return float(double(random() % 10000) / 10000 * top); };
            const float crowded[] = {anyValue(), anyValue(), anyValue()};
            std::vector<float> values(3000);
            for (float& value : values) value = random() % 2 == 0 ? crowded[random() % 3] : anyValue();
            testgrids::GridOptions options{.storage = storage};
            if (trial % 2 == 0) options.range = std::pair(-top / 3, top * 1.1);
            const OpenGrid grid(
                testgrids::makeGrid(folder.path("part.tab"), Lattice::fromCorner(0, 0, 1, 60, 50), values, options));
            ASSERT_EQ(LoadHistogram(grid.get(), 16), 0U);
            const CodePercentiles percentiles(grid->coding(), grid->surface->histogram->counts);

            std::ranges::sort(values);
            for (const float value : crowded) {
                const auto notHigher = std::ranges::upper_bound(values, value) - values.begin();
                EXPECT_NEAR(percentiles.percentileOf(value), double(notHigher) / 30, 0.2) << trial << ": " << value;
            }
        }
    }
}

TEST(CodePercentiles, OfWholeNumbersAreWholeInWideCellsToo) {
    const harness::ScratchFolder folder;
    std::vector<float> districts(101);
    for (int i = 0; i <= 100; ++i) districts[i] = static_cast<float>(-20'011 + 613 * i);
    const OpenGrid grid(
        testgrids::makeGrid(folder.path("districts.tab"), {districts, districts}, {.storage = StorageKind::Codes32}));
    ASSERT_EQ(LoadHistogram(grid.get(), 16), 0U);
    const CodePercentiles percentiles(grid->coding(), grid->surface->histogram->counts);
    for (int percent = 0; percent <= 100; ++percent) {
        const double value = percentiles.valueOf(percent);
        EXPECT_EQ(std::ranges::count(districts, value), 1) << percent << ": " << value;
    }
}

}  // namespace
}  // namespace gridfile
