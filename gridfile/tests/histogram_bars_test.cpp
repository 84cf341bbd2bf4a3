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

TEST(HistogramBars, WholeNumbersSpreadEvenlyHaveNoTeeth) {
    for (const int highest : {37, 1000, 8367, 65534}) {
        std::vector<std::pair<double, int>> cells;
        for (int value = 0; value <= highest; ++value) cells.emplace_back(value, 1000);
        const std::vector<HistogramBar> bars = histogramBars(binsOf(0, highest, cells), 256);
        double all = 0;
        for (const HistogramBar& bar : bars) all += bar.cells;
        EXPECT_NEAR(all, 1000.0 * (highest + 1), 1e-3) << highest;
        const double even = 1000.0 * (highest + 1) / 256;
        for (int bar = 0; bar < 256; ++bar) ASSERT_NEAR(bars[bar].cells, even, 0.02 * even) << highest << ' ' << bar;
    }
}

TEST(HistogramBars, ABarKnowsWhereItsCellsLie) {
    const std::vector<HistogramBar> bars =
        histogramBars(binsOf(0, 100, {{0, 5}, {1, 5}, {2, 5}, {3, 5}, {50, 5}, {100, 5}}), 1000);
    // From -0.5 to 100.5: half a step to each side of a value, and none into the gaps around lone ones.
    for (const auto& [bar, place] : {std::pair(0, 0.0), {8, 0.0}, {11, 0.01}, {38, 0.03}, {500, 0.5}, {999, 1.0}}) {
        EXPECT_NEAR(bars[bar].cells, 5 * 0.101, 0.01) << bar;
        EXPECT_NEAR(bars[bar].place, place, 1e-4) << bar;
        EXPECT_NEAR(bars[bar].middle, -0.005 + (bar + 0.5) * 0.00101, 1e-4) << bar;
    }
    for (const int empty : {41, 490, 510, 985}) EXPECT_EQ(bars[empty].cells, 0) << empty;
}

TEST(HistogramBars, ASeaIsCutAndAHillIsNot) {
    std::vector<HistogramBar> bars;
    for (int bar = 0; bar < 256; ++bar) bars.push_back({1000 * std::exp(-std::pow((bar - 90) / 40.0, 2)), bar / 255.0});
    EXPECT_EQ(topOfBars(bars), 1000);
    bars[0].cells = 1e6;
    EXPECT_GT(topOfBars(bars), 900);
    EXPECT_LT(topOfBars(bars), 2000);
    for (int bar = 10; bar < 20; ++bar) bars[bar].cells = 2000 + bar;
    EXPECT_GT(topOfBars(bars), 2019) << "a plain beside the sea, which hides nothing";
    EXPECT_EQ(topOfBars(histogramBars(std::vector<std::uint32_t>(65536), 9)), 0);

    // Of a few whole numbers each has many bars.
    const std::vector<std::pair<double, int>> flatCoast{{-1, 300}, {0, 90000}, {1, 900}, {2, 1000}, {3, 700}, {4, 100}};
    EXPECT_LT(topOfBars(histogramBars(binsOf(-1, 4, flatCoast), 256)), 100);
}

}  // namespace
}  // namespace gridfile
