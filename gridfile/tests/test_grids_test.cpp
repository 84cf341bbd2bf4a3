/*
 * Checks that continuous and classified grids from the makers come back from readGrid as they were
 * written.
 */
#include "gridfile/tests/test_grids.h"

#include <gmock/gmock.h>

#include "harness/scratch.h"
TEST(TestGrids, ComeBackAsTyped) {
    const harness::ScratchFolder folder;
    const testgrids::ValueRows rows{{1, 2, 3}, {4, testgrids::null, 6}};
    // Integers are exact with 0 to 65534 as the range, so whole rows can be compared.
    EXPECT_EQ(testgrids::readGrid(testgrids::makeGrid(folder.path("a.tab"), rows, {.range = {{0, 65534}}})).valueRows(),
              rows);
    const testgrids::ClassRows classes{{1, 2}, {0, 1}};
    testgrids::makeClassGrid(folder.path("b.tab"), classes, {"wood", "field"});
    EXPECT_EQ(testgrids::readGrid(folder.path("b.tab")).classRows(), classes);
    testgrids::makeGrid(folder.path("c.tab"), {0, 4, 0, 2, 5, 3}, [](double x, double y) { return x + 10 * y; });
    // Row 0 is the northern one: x = 4 and y = 2 there, so 4 + 10 * 2 = 24.
    EXPECT_FLOAT_EQ(testgrids::readGrid(folder.path("c.tab")).at(0, 4), 24);
}
