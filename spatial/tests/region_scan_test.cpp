#include <set>

#include "spatial/tests/spatial_test.h"

namespace spatial {
namespace {

using Nodes = std::multiset<std::pair<std::int64_t, std::int64_t>>;

Nodes nodesInside(const Rings& rings, const Lattice& lattice, RegionScan::Reach reach = RegionScan::Reach::WithinGrid) {
    Nodes nodes;
    for (RegionScan scan(rings, lattice, reach); scan.next();) {
        for (const CellRun run : scan.runs()) {
            for (std::int64_t column = run.first; column < run.end; ++column) nodes.emplace(scan.row(), column);
        }
    }
    return nodes;
}

using RegionScanTest = SpatialTest;

TEST_F(RegionScanTest, AgreesWithATestOfEveryNode) {
    const Lattice lattice = Lattice::fromCorner(0.0013, 0.0007, 0.7, 30, 25);
    for (int round = 0; round < 100; ++round) {
        const Rings region = randomRegion(-5, 25);
        Nodes within;
        Nodes beyond;
        for (int row = -20; row < 45; ++row) {
            for (int column = -20; column < 50; ++column) {
                if (!isInside(region, {lattice.x(column), lattice.y(row)})) continue;
                beyond.emplace(row, column);
                if (lattice.contains({row, column, 1, 1})) within.emplace(row, column);
            }
        }
        ASSERT_EQ(nodesInside(region, lattice), within);
        ASSERT_EQ(nodesInside(region, lattice, RegionScan::Reach::BeyondGrid), beyond);
    }
}

TEST_F(RegionScanTest, ANodeOnAnEdgeBelongsToOneSide) {
    const Lattice lattice = Lattice::fromCorner(0.3, 0.1, 0.1, 40, 40);
    const Nodes square = nodesInside({rectangleRing(0.6, 0.7, 1.6, 1.7)}, lattice);
    EXPECT_EQ(square.size(), 100U);
    EXPECT_TRUE(square.contains({33, 3})) << "the south-west corner";

    Nodes halves = nodesInside({{{0.6, 0.7}, {1.6, 0.7}, {1.6, 1.7}}}, lattice);
    halves.merge(nodesInside({{{0.6, 0.7}, {1.6, 1.7}, {0.6, 1.7}, {0.6, 0.7}}}, lattice));
    EXPECT_EQ(halves, square);

    Nodes pair = nodesInside({rectangleRing(1.6, 0.7, 2.6, 1.7)}, lattice);
    pair.insert(square.begin(), square.end());
    EXPECT_EQ(pair, nodesInside({rectangleRing(0.6, 0.7, 2.6, 1.7)}, lattice));
    EXPECT_EQ(nodesInside({rectangleRing(0.6, 0.7, 1.6, 1.7), rectangleRing(1, 1, 1.2, 1.2)}, lattice).size(), 96U);
}

TEST_F(RegionScanTest, BearsHugeAndBrokenRings) {
    const Lattice lattice = Lattice::fromCorner(0, 0, 1, 4, 3);
    EXPECT_EQ(nodesInside({rectangleRing(-1e300, -1e300, 1e300, 1e300)}, lattice).size(), 12U);
    EXPECT_TRUE(nodesInside({rectangleRing(0, 0, NAN, 2), {}, {{1, 1}}}, lattice).empty());
}

TEST_F(RegionScanTest, RingsOfARegionAreClosedOnce) {
    const Shape shape = Shape::region({{{0, 0}, {1, 0}, {0, 1}}, {{5, 5}, {6, 5}, {5, 6}, {5, 5}}});
    EXPECT_EQ(regionRings(*shape.object()),
              (Rings{{{0, 0}, {1, 0}, {0, 1}, {0, 0}}, {{5, 5}, {6, 5}, {5, 6}, {5, 5}}}));
    EXPECT_TRUE(regionRings(tabrix::samples::pointAt(1, 1)).empty());
}

}  // namespace
}  // namespace spatial
