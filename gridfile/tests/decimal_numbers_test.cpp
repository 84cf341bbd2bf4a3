#include "gridfile/decimal_numbers.h"

#include <cmath>

#include "gridfile/format/storage_tolerance.h"
#include "gridfile/tests/grid_test.h"

namespace gridfile {
namespace {

class Decimals : public GridTest {
protected:
    /// What is given out for the values of a grid that holds these.
    std::vector<double> numbersOf(const std::vector<float>& written, const GridOptions& options = {}) {
        const OpenGrid grid(values({written, written}, options));
        const DecimalNumbers numbers(grid);
        std::vector<double> given;
        for (const float value : grid.readAllValues()) given.push_back(numbers.of(value));
        return given;
    }
};

TEST_F(Decimals, ComeBackAsTheyWereWritten) {
    const std::vector<double> cases[] = {
        {43.5, 50, 57.4, 61.3, 65, 83.6},  // noise levels
        {-83.6, -57.4, -0.1, 0, 0.1, 20},  // 0 lies between two steps
        {0, 812.3, 1999.9},                // in steps of 0.03
        {47'812.5, 48'123.4, 51'300.1},    // of a magnetic field, in steps of 0.05
        {2e-12, 3.5e-12, 3e-12, 4e-12},    // less than any decimals that one would type
        {0.0004, 12, 40},                  // the lowest is less than a step from 0
        {7.75, 65'534.5},                  // steps of 1: the ends are still known
    };
    for (const std::vector<double>& written : cases) {
        const std::vector<double> given = numbersOf({written.begin(), written.end()});
        for (std::size_t i = 0; i < written.size(); ++i) {
            EXPECT_DOUBLE_EQ(given[i], written[i]);
            EXPECT_EQ(std::signbit(given[i]), std::signbit(written[i])) << written[i];
        }
    }
}

TEST_F(Decimals, MoveComputedValuesNoFurtherThanStorageMayHave) {
    for (const double range : {0.7, 40.1, 999.0, 70'000.0}) {
        std::vector<float> written;
        for (int i = 0; i < 2000; ++i) written.push_back(static_cast<float>(range * (std::sin(i * 0.7) - 0.3)));
        const OpenGrid grid(values({written, written}, {}));
        const DecimalNumbers numbers(grid);
        std::vector<float> stored = grid.readAllValues();
        std::ranges::sort(stored);
        EXPECT_EQ(static_cast<float>(numbers.of(stored.front())), stored.front());
        EXPECT_EQ(static_cast<float>(numbers.of(stored.back())), stored.back());
        double previous = stored.front();
        for (const float value : stored) {
            const double number = numbers.of(value);
            ASSERT_NEAR(number, value, roundingOf(grid->coding()));
            ASSERT_GE(static_cast<float>(number), static_cast<float>(previous)) << "the order is another";
            previous = number;
        }
        const std::vector<double> wide = numbersOf(written, {.storage = StorageKind::Codes32});
        for (std::size_t i = 0; i < written.size(); ++i) ASSERT_NEAR(wide[i], written[i], range * 1e-7);
    }
}

/// A part that was cut out of a grid has its own, finer steps.
TEST_F(Decimals, AreFoundAgainInAPartOfAGrid) {
    values({{57.39975F, 60.1001F}, {58, 59}}, {});
    ASSERT_EQ(luAddMetaData(table.c_str(), std::string(earlierRoundingKey).c_str(), "0.0003"), 0U);
    const OpenGrid grid(table);
    const DecimalNumbers numbers(grid);
    EXPECT_EQ(numbers.of(57.39975F), 57.4);
    EXPECT_EQ(numbers.of(60.1001F), 60.1);
}

/// A slope that was made of steps of 0.3, with a finer cell size.
TEST_F(Decimals, MakeNoStairsOfValuesBetweenCoarseOnes) {
    std::vector<float> slope;
    for (int i = 0; i <= 200; ++i) slope.push_back(5 + 0.03F * static_cast<float>(i));
    values({slope, slope}, {});
    ASSERT_EQ(luAddMetaData(table.c_str(), std::string(earlierRoundingKey).c_str(), "0.15"), 0U);
    const OpenGrid grid(table);
    const DecimalNumbers numbers(grid);
    for (const float height : slope) ASSERT_NEAR(numbers.of(height), height, grid->coding().step());
}

}  // namespace
}  // namespace gridfile
