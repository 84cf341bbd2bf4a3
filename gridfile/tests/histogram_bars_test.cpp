#include "gridfile/format/histogram_bars.h"

#include <gmock/gmock.h>

#include <cmath>

namespace gridfile {
namespace {

/// Counts values as a 16-bit grid stores them.
std::vector<std::uint32_t> binsOf(double lowest, double highest, const std::vector<std::pair<double, int>>& cells) {
    std::vector<std::uint32_t> bins(65536);
    for (const auto& [value, count] : cells) {
        bins[1 + std::lround((value - lowest) / (highest - lowest) * 65534)] += count;
    }
    return bins;
}

int cellsOf(std::span<const HistogramBar> bars) {
    int cells = 0;
    for (const HistogramBar& bar : bars) cells += static_cast<int>(bar.cells);
    return cells;
}

TEST(HistogramBars, ABarCountsTheCellsBetweenItsEdges) {
    constexpr int sea = 121'902;
    for (const int highest : {1, 5, 37, 255, 256, 1000, 8367, 30'000, 65'534}) {
        std::vector<std::pair<double, int>> cells{{0, sea - 1000}};
        for (int value = 0; value <= highest; ++value) cells.emplace_back(value, 1000);
        const std::vector<HistogramBar> bars = histogramBars(binsOf(0, highest, cells), 256);
        EXPECT_EQ(cellsOf(bars), sea + 1000 * highest) << highest;
        ASSERT_LE(bars.size(), 256U);
        ASSERT_GT(std::ssize(bars), std::min(highest, 127)) << highest;
        for (std::size_t bar = 0; bar < bars.size(); ++bar) {
            const int from = static_cast<int>(std::ceil(bars[bar].from * highest));
            const int to = std::min(static_cast<int>(std::ceil(bars[bar].to * highest)), highest + 1);
            ASSERT_EQ(int(bars[bar].cells), (to - from) * 1000 + (bar == 0 ? sea - 1000 : 0)) << highest << ' ' << bar;
            if (highest < 256) {
                ASSERT_NEAR(bars[bar].middle() * highest, 1.0 * static_cast<double>(bar), 0.01);
            }
            if (bar + 1 == bars.size()) continue;
            ASSERT_NEAR(to - from, (bars[0].to - bars[0].from) * highest, highest < 20'000 ? 0.01 : 1)
                << highest << ": as many numbers in each";
        }
    }
}

TEST(HistogramBars, LoneValuesStandWhereTheyAre) {
    const std::vector<HistogramBar> mask = histogramBars(binsOf(0, 1, {{0, 700}, {1, 5}}), 256);
    ASSERT_EQ(mask.size(), 2U);
    EXPECT_EQ(std::pair(mask[0].middle(), mask[1].middle()), std::pair(0.0, 1.0));

    const std::vector<HistogramBar> tenths =
        histogramBars(binsOf(-0.5, 9.5, {{-0.5, 4}, {-0.4, 3}, {0.3, 2}, {9.5, 1}}), 256);
    ASSERT_EQ(tenths.size(), 101U);
    for (const auto& [bar, cells] : {std::pair(0, 4), {1, 3}, {2, 0}, {8, 2}, {100, 1}}) {
        EXPECT_EQ(int(tenths[bar].cells), cells) << bar;
        EXPECT_NEAR(tenths[bar].middle(), bar / 100.0, 1e-4);
    }
    // Not the whole range occurs, as of directions that all point south.
    const std::vector<HistogramBar> south = histogramBars(binsOf(0, 360, {{170, 4}, {180, 3}}), 256);
    ASSERT_EQ(south.size(), 2U);
    EXPECT_NEAR(south[1].middle(), 0.5, 1e-4);
    EXPECT_EQ(cellsOf(histogramBars(std::vector<std::uint32_t>(65536), 9)), 0);
}

TEST(HistogramBars, HeightsFillAllBars) {
    std::vector<std::uint32_t> bins(65536, 3);
    bins[0] = 0;
    EXPECT_EQ(histogramBars(bins, 256).size(), 256U);
    bins[0] = 3;  // as the upper half of a 32-bit code may be
    const std::vector<HistogramBar> bars = histogramBars(bins, 256);
    EXPECT_EQ(bars.size(), 256U);
    for (const HistogramBar& bar : bars) ASSERT_EQ(bar.cells, 768U);
}

/// Tenths of a metre, which a grid of 1000 m had moved by up to 0.0076 before 50 m of it were cut out.
TEST(HistogramBars, ValuesRoundedBeforeHaveTheirBarsToo) {
    std::vector<std::pair<double, int>> cells;
    for (int tenths = 0; tenths <= 500; ++tenths) {
        constexpr double stepBefore = 1000 / 65534.0;
        cells.emplace_back(std::round(tenths / 10.0 / stepBefore) * stepBefore, 10);
    }
    const double range = cells.back().first;
    const std::vector<HistogramBar> bars = histogramBars(binsOf(0, range, cells), 256, 0.5 + 0.0077 / range * 65534);
    ASSERT_EQ(bars.size(), 251U);
    for (std::size_t bar = 0; bar < 250; ++bar) ASSERT_EQ(bars[bar].cells, 20U) << bar;
}

/// A plain that was cut out of a mountain's grid.
TEST(HistogramBars, HeightsRoundedBeforeLeaveNoGapsAndNoTeeth) {
    constexpr double stepBefore = 0.1221;
    for (const double step : {stepBefore, 1.2 * stepBefore}) {  // heights, and codes that the trim has restored
        for (const int highest : {8, 80, 165, 1600}) {
            std::vector<std::pair<double, int>> cells;
            for (int value = 0; value <= highest; ++value) cells.emplace_back(value * step, 10);
            const double range = highest * step;
            const std::vector<HistogramBar> bars =
                histogramBars(binsOf(0, range, cells), 256, 0.5 + stepBefore / 2 / range * 65534);
            const int valuesInBar = highest / 256 + 1;
            ASSERT_EQ(std::ssize(bars), highest / valuesInBar + 1) << highest;
            for (std::size_t bar = 0; bar + 1 < bars.size(); ++bar) {
                ASSERT_EQ(int(bars[bar].cells), 10 * valuesInBar) << highest << ' ' << bar;
            }
        }
    }
}

TEST(HistogramBars, ASeaIsCutAndAHillIsNot) {
    std::vector<HistogramBar> bars;
    for (int bar = 0; bar < 256; ++bar) {
        bars.push_back({static_cast<std::uint32_t>(1000 * std::exp(-std::pow((bar - 90) / 40.0, 2))), 0, 0});
    }
    EXPECT_EQ(topOfBars(bars), 1000);
    bars[0].cells = 1'000'000;
    EXPECT_GT(topOfBars(bars), 900);
    EXPECT_LT(topOfBars(bars), 2000);
    for (int bar = 10; bar < 20; ++bar) bars[bar].cells = 2000 + bar;
    EXPECT_GT(topOfBars(bars), 2019) << "a plain beside the sea, which hides nothing";
    EXPECT_EQ(topOfBars(histogramBars(std::vector<std::uint32_t>(65536), 9)), 0);

    const std::vector<std::pair<double, int>> flatCoast{{-1, 300}, {0, 90000}, {1, 900}, {2, 1000}, {3, 700}, {4, 100}};
    EXPECT_LT(topOfBars(histogramBars(binsOf(-1, 4, flatCoast), 256)), 3000);
}

}  // namespace
}  // namespace gridfile
