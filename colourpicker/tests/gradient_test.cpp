#include "colourpicker/gradient.h"

#include <gmock/gmock.h>

namespace colourpicker {
namespace {

using gridfile::makeInflection;
using testing::ElementsAre;
using testing::FloatNear;

constexpr Rgb blue{0, 0, 255};
constexpr Rgb green{0, 200, 0};
constexpr Rgb red{255, 0, 0};

/// A grid with one cell of each of these values.
DataRange rangeOf(const std::vector<double>& cells) {
    const auto [zmin, zmax] = std::ranges::minmax(cells);
    std::vector<std::uint32_t> histogram(65536);
    for (const double cell : cells) ++histogram[1 + std::lround((cell - zmin) / (zmax - zmin) * 65534)];
    return {zmin, zmax, histogram.data()};
}

std::vector<float> valuesOf(const Stops& stops) {
    std::vector<float> values;
    for (const ColourInflection& stop : stops) values.push_back(float{stop.value});
    return values;
}

TEST(DataRange, PercentilesCountTheCells) {
    const DataRange range = rangeOf({1, 2, 3, 4, 5, 6, 7, 8, 9, 100});
    for (int cell = 1; cell <= 9; ++cell) {
        EXPECT_FLOAT_EQ(range.percentileOf(static_cast<float>(cell)), 10.F * static_cast<float>(cell));
        EXPECT_NEAR(range.valueOfPercentile(10 * cell), cell, 0.001);
    }
    EXPECT_EQ(range.valueOfPercentile(0.3), 1) << "less than one cell is still in the grid";
    EXPECT_EQ(range.valueOfPercentile(100), 100);
    EXPECT_EQ(range.percentileOf(3e38F), 100);
    for (const int width : {2, 333}) {
        double cells = 0;
        for (const gridfile::HistogramBar& bar : range.bars(width)) cells += bar.cells;
        EXPECT_NEAR(cells, 10, 1e-9);
    }
}

TEST(DataRange, CellsOfTheLowestValueCountInA32BitGrid) {
    std::vector<std::uint32_t> histogram(65536);  // by the upper half of the codes
    histogram[0] = 60;
    histogram[62259] = 20;  // 95
    histogram[65535] = 20;
    const DataRange range(0, 100, histogram.data());
    EXPECT_FLOAT_EQ(range.percentileOf(50), 60);
    EXPECT_FLOAT_EQ(range.percentileOf(95), 80);
    EXPECT_EQ(range.valueOfPercentile(50), 0);
    EXPECT_NEAR(range.valueOfPercentile(70), 95, 0.002);
}

TEST(DataRange, TheAxisHasLabelsThatCanBeToldApart) {
    const struct {
        double zmin;
        double zmax;
        std::size_t ticks;
        std::vector<double> labels;
        int digits;
    } cases[] = {
        {0, 1000, 11, {0, 500, 1000}, 6},
        {0, 20, 21, {0, 5, 10, 15, 20}, 6},
        {60, 490, 4, {100, 200, 300, 400}, 6},
        {5000000, 5000015, 16, {5000000, 5000005, 5000010, 5000015}, 7},
    };
    for (const auto& [zmin, zmax, ticks, labels, digits] : cases) {
        const ValueAxis axis = valueAxis(rangeOf({zmin, zmax}));
        std::vector<double> labelled;
        for (const AxisTick& tick : axis.ticks) {
            if (tick.isLabelled) labelled.push_back(tick.value);
        }
        EXPECT_EQ(axis.ticks.size(), ticks);
        EXPECT_EQ(labelled, labels);
        EXPECT_EQ(axis.digits, digits);
    }
}

TEST(Gradient, PercentilesBecomeValuesAndComeBackAsTheyWere) {
    Gradient gradient(rangeOf({10, 20, 30, 1000}));
    gradient.set({makeInflection(100, red), makeInflection(0, blue), makeInflection(45, green)}, true);
    EXPECT_THAT(valuesOf(gradient.byValue()), ElementsAre(10, FloatNear(20, 0.01F), 1000));
    EXPECT_THAT(valuesOf(gradient.byPercentile()), ElementsAre(0, 45, 100));

    const Stops before = gradient.byValue();
    gradient.flip();
    EXPECT_EQ(gradient.at(0).colour, red);
    gradient.slide(1, 0.5);
    EXPECT_THAT(valuesOf(gradient.byPercentile()), ElementsAre(0, 75, 100));
    gradient.revert();
    EXPECT_EQ(gradient.byValue(), before);
}

TEST(Gradient, EditsKeepTheOrder) {
    Gradient gradient(rangeOf({0, 100}));
    gradient.set({makeInflection(-100, blue), makeInflection(20, green), makeInflection(60, red)}, false);
    gradient.select(0);
    EXPECT_FALSE(gradient.selected()) << "it lies outside the grid's values";
    EXPECT_EQ(gradient.setPercentile(0, 50), 0);

    EXPECT_EQ(gradient.setValue(2, 20), 2);
    EXPECT_EQ(gradient.at(2).colour, red) << "a sharp step keeps its sides";
    EXPECT_EQ(gradient.setValue(0, 80), 2);
    gradient.add(0.5);
    EXPECT_THAT(valuesOf(gradient.byValue()), ElementsAre(20, 20, 50, 80));
    EXPECT_EQ(gradient.at(2).colour, (Rgb{127, 0, 127}));
    gradient.add(0);
    EXPECT_EQ(gradient.at(0).colour, green);
}

}  // namespace
}  // namespace colourpicker
