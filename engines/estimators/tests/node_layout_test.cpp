/*
 * Pins down the lattices that the layout functions give for known extents, which clauses count as
 * longitude and latitude, and the numbers of the status codes. The expected values are written out
 * as literals, so a changed rounding rule or code packing shows up here.
 */
#include "engines/estimators/node_layout.h"

#include <gtest/gtest.h>

#include "engines/estimators/source_points.h"
#include "engines/estimators/status.h"

namespace estimators {
namespace {

TEST(NodeLayout, EachEngineHasItsOwnSize) {
    const geometry::Box points{{5, 5}, {1005, 505}};
    // The 1000 units of width make 100 cells and thus 101 nodes, the last one on the far edge.
    EXPECT_EQ(kernelLayout(points, 10).lattice(), (gridfile::Lattice{5, 1005, 5, 505, 101, 51}));
    // Kriging has one node per cell instead: 100 columns, ending a cell short at 995.
    EXPECT_EQ(krigingLayout(points, 10).lattice(), (gridfile::Lattice{5, 995, 5, 495, 100, 50}));
    EXPECT_EQ(snappedLayout(points, 10).lattice(), (gridfile::Lattice{0, 1020, 0, 520, 103, 53}));
    EXPECT_EQ(paddedLayout(points, 10, 30).lattice(), (gridfile::Lattice{-60, 1060, -60, 560, 113, 63}));
    // An extent lower than one cell still gets two rows.
    EXPECT_EQ(krigingLayout({{0, 0}, {1000, 3}}, 10).rows, 2);
    EXPECT_THROW(kernelLayout(points, 1e-30).lattice(), gridfile::StatusError);
}

TEST(NodeLayout, RoundingCostsNoNodes) {
    for (int degrees = -80; degrees <= 80; ++degrees) {
        // In doubles the width of 0.1 comes out slightly off, by an amount that varies with
        // `degrees`. Divided by 0.01 it may fall just below 10, and plain truncation would then
        // lose a node.
        const geometry::Box points{{1.0 * degrees, degrees + 0.37}, {degrees + 0.1, degrees + 0.47}};
        const NodeLayout kernel = kernelLayout(points, 0.01);
        const NodeLayout kriging = krigingLayout(points, 0.01);
        ASSERT_EQ(std::tuple(kernel.columns, kernel.rows, kriging.columns, kriging.rows), std::tuple(11, 11, 10, 10));
    }
}

TEST(NodeLayout, DoubledCellsStaySquare) {
    // About 1000 units at 0.01 would need some 100,000 columns. Doubling the cell to 0.02 leaves
    // 50,000, and 0.04 brings it to 25,000, within the 32767 tested below.
    const NodeLayout layout = paddedLayout({{0.37, 0.11}, {1000, 10}}, 0.01, 0.5);
    EXPECT_EQ(layout.cellSize, 0.04);
    const gridfile::Lattice lattice = layout.lattice();
    EXPECT_NEAR((lattice.ymax - lattice.ymin) / (lattice.nrows - 1), lattice.cellSize(), 1e-12);
    EXPECT_LE(lattice.xmin, 0.37 - 0.52);
    EXPECT_GE(lattice.xmax, 1000.52);
    EXPECT_LE(snappedLayout({{1, 1}, {2, 2}}, 1e-320).columns, 32767);
}

TEST(NodeLayout, GeographicRowsEndAtThePolesAndGoRoundOnce) {
    // Another row of 4 degrees after 88 would pass the pole. From -168 to 200 is 368 degrees, one
    // full round and two cells.
    const gridfile::Lattice polar = paddedGeographicLayout({{10, 80}, {20, 89}}, 4, 2e6).lattice();
    EXPECT_EQ(polar.ymax, 88);
    EXPECT_EQ(polar.xmin, -168);
    EXPECT_EQ(polar.xmax, 200);
    // The margin of 111000 metres is about one degree of latitude, but two of longitude at 60
    // degrees north, hence 1.25 degrees in y and 2.25 in x.
    const gridfile::Lattice town = paddedGeographicLayout({{10, 59}, {11, 60}}, 0.125, 111000).lattice();
    EXPECT_EQ(town, (gridfile::Lattice{7.75, 13.25, 57.75, 61.25, 45, 29}));
}

TEST(SourcePoints, OnlyProjection1IsLongitudeAndLatitude) {
    EXPECT_TRUE(isLongitudeLatitude("CoordSys EARTH  Projection 1, 104"));
    EXPECT_TRUE(isLongitudeLatitude("CoordSys Earth Projection 2001, 104, -44, -24, -42, -22")) << "with bounds";
    // Projection 10 also begins with a 1, so comparing only the first digit would fail here.
    EXPECT_FALSE(isLongitudeLatitude("CoordSys Earth Projection 10, 104, \"m\", 0"));
    EXPECT_FALSE(isLongitudeLatitude("CoordSys NonEarth Units 1"));
    EXPECT_FALSE(isLongitudeLatitude(""));
}

// The detail sits above the low 12 bits: 0x105 with detail 0x6E gives 0x2006E105. `plainCancel` is
// the bare number without the high bit.
TEST(Status, CallersKnowTheCodesByTheseNumbers) {
    const std::pair<gridfile::LuErrorCode, gridfile::LuErrorCode> codes[] = {
        {status::noMemoryForPoints, 0x2006E105},   {status::pointsUnreadable, 0x20270103},
        {status::outputNotWritable, 0x20066102},   {status::negativeWeights, 0x20000155},
        {status::badSearchRadius, 0x20000184},     {status::nothingEstimated, 0x200002EF},
        {status::nothingInterpolated, 0x2007F322}, {status::plainCancel, 256}};
    for (const auto& [code, number] : codes) EXPECT_EQ(code, number);
}

}  // namespace
}  // namespace estimators
