/*
 * Checks the operations of a net of heights on grids small enough to work out by hand. Several
 * tests fill a net through netOf, which lays values row after row over cells that start out null
 * and then refreshes the range; they change it in place and compare the cells through cellsOf. The
 * tests of windows and of reading place their nets themselves.
 */
#include <gmock/gmock.h>

#include "engines/estimators/kernel/luKernel.h"
#include "harness/scratch.h"

namespace kernel {
namespace {

using estimators::IndexLimits;
using testing::ElementsAre;

constexpr float null = noEstimate;

/// Three by three cells, 2 wide and 4 high, from (10, 20).
T_net_parm netOf(std::initializer_list<float> heights) {
    T_net_parm net;
    net.place(10, 20, 3, 3, 2, 4);
    net.InitHeight();
    std::copy(heights.begin(), heights.end(), net.heights.cells().begin());
    net.minZmax();
    return net;
}

std::vector<float> cellsOf(const T_net_parm& net) {
    return {net.heights.cells().begin(), net.heights.cells().end()};
}

TEST(GridNet, RangeOperationsSpareNullCells) {
    EXPECT_EQ(netOf({}).zmin, 1e20);
    EXPECT_EQ(netOf({}).zmax, -1e20);
    T_net_parm constant = netOf({7, 7});
    constant.Normalize();
    EXPECT_EQ(constant.zmax, 7);
    EXPECT_FALSE(constant.Mould(7.000006));
    EXPECT_TRUE(constant.Mould(7.000008));

    // The bounds make the heights 1, 2, 3, null, 5, doubling gives 2, 4, 6, null, 10, and scaling
    // by (h - 2) / 8 gives 0, 0.25, 0.5, null, 1. The five nulls then become -1, and the
    // reflection swaps the first and last rows.
    T_net_parm net = netOf({0, 2, 3, null, 9});
    net.SetHeightBounds(1, 5);
    net.Multiply(2);
    net.Normalize();
    EXPECT_EQ(net.Substitute(null, -1), 5U);
    net.XReflect();
    EXPECT_THAT(cellsOf(net), ElementsAre(-1, -1, -1, -1, 1, -1, 0, 0.25, 0.5));
}

TEST(GridNet, DerivativesAreBackwardDifferences) {
    const T_net_parm heights = netOf({0, 2, 8, 4, 14, null, 8, 26, 60});
    T_net_parm net = heights;
    net.Xderivative();
    // Cells are 2 wide, so the first row gives (2 - 0) / 2 = 1 and (8 - 2) / 2 = 3. The first
    // column has nothing before it and repeats the second.
    EXPECT_THAT(cellsOf(net), ElementsAre(1, 1, 3, 5, 5, null, 9, 9, 17));
    net = heights;
    net.XYderivative();
    // The x derivatives are differenced again over the height of 4, as in (5 - 1) / 4 = 1. The one
    // null spoils its whole column.
    EXPECT_THAT(cellsOf(net), ElementsAre(1, 1, null, 1, 1, null, 1, 1, null));
}

TEST(GridNet, MasksAndBoundaries) {
    T_net_parm net = netOf({2, null, null, null, null, null, null, null, 6});
    net.VectorBounds();
    // One bit per cell, the highest first: cell 0 is the top bit of the first byte and cell 8 that
    // of the second.
    EXPECT_THAT(net.mask, ElementsAre(0x80, 0x80));
    net.InitClassArea(6);
    net.InitZone();
    EXPECT_EQ(net.heights[2][2], 4);
    EXPECT_EQ(net.heights[0][0], 2);

    net.boundaryCols = {1, 2};
    net.boundaryRows = {0, 2};
    T_net_parm other = netOf({});
    net.CopyNetBounds(other);
    other.defCSigma();
    EXPECT_EQ(other.sumCols, 3);
    float x[2];
    float y[2];
    float* const xy[] = {x, y};
    other.PutFloatBounds(xy);
    // Indices become coordinates from the corner: 10 + 1 * 2 = 12 and 10 + 2 * 2 = 14, then 20 and
    // 20 + 2 * 4 = 28.
    EXPECT_THAT(x, ElementsAre(12, 14));
    EXPECT_THAT(y, ElementsAre(20, 28));
}

TEST(GridNet, WindowsOfPointsAndViews) {
    T_net_parm net;
    net.place(10, 20, 101, 51, 2, 4);
    EXPECT_EQ(net.FindIndexLimits(std::vector{19.0F, 12.0F}, std::vector{21.0F, 36.0F}), (IndexLimits{2, 4, 1, 4}));

    estimators::T_gw_parm view{0, 150, 120, 0, 0, 90, 5, 0, 0};
    net.SetDefaultSteps(view);
    EXPECT_EQ(std::tie(view.mode, view.stepX, view.stepY, view.firstCol), std::tuple(2, 3, 6, 50));
    EXPECT_EQ(net.FindIndexLimits(view, nullptr), (IndexLimits{50, 100, 5, 26}));
    const estimators::PixelRectangle part{6, 12, 30, 60};
    EXPECT_EQ(net.FindIndexLimits(view, &part), (IndexLimits{52, 61, 7, 16}));
}

TEST(GridNet, ReadsHeightsAndTellsOfAShortFile) {
    const harness::ScratchFolder folder;
    T_net_parm net;
    net.place(0, 0, 2, 1, 1, 1);
    // The length is given because the bytes contain zeros, at which a plain literal would end.
    net.AssignFname(folder.write("net", std::string("\0\0\x80\x3F\0\0\0\x40", 8)));
    ASSERT_EQ(net.Read(T_net_parm::withHeights, 4), 0);
    EXPECT_THAT(cellsOf(net), ElementsAre(1, 2));
    long bytes = 0;
    EXPECT_EQ(net.Read(T_net_parm::withHeights, 4, true, bytes), nullptr);
    EXPECT_EQ(bytes, 206);
    net.ny = 2;
    EXPECT_EQ(net.Read(T_net_parm::withHeights, 4), -1);
    net.AssignFname(folder.path("missing"));
    EXPECT_EQ(net.Read(0, 4), -1);
}

}  // namespace
}  // namespace kernel
