/*
 * Checks patches built from a value, a gradient and the second derivatives xx, xy and yy at three
 * places, against a known quartic and against a neighbour across a shared edge.
 */
#include "engines/tin/gridding/quintic_patch.h"

#include <gtest/gtest.h>

#include "engines/geometry/tests/point_sets.h"

namespace tin {
namespace {

using geometry::Point2;

TEST(QuinticPatch, ReproducesAQuartic) {
    const auto corner = [](Point2 p) {
        const auto [x, y] = p;
        return PatchCorner{p,
                           x * x * x * y - 2 * x * x * y * y + y * y * y * y + x * y - 3 * x + 1,
                           {{3 * x * x * y - 4 * x * y * y + y - 3, x * x * x - 4 * x * x * y + 4 * y * y * y + x},
                            6 * x * y - 4 * y * y,
                            3 * x * x - 8 * x * y + 1,
                            12 * y * y - 4 * x * x}};
    };
    const QuinticPatch patch({corner({-0.2, 0.1}), corner({0.4, 1.3}), corner({1.5, -0.3})});
    for (const Point2 place : geometry::samples::scattered(50))
        EXPECT_NEAR(patch.at(place), corner(place).value, 1e-12);
}

TEST(QuinticPatch, JoinsItsNeighbourWithoutAKink) {
    const PatchCorner a{{0, 0}, 1, {{2, -1}, 3, 0.5, -2}};
    const PatchCorner b{{1, 0.5}, -1, {{0.3, 4}, -1, 2, 1}};
    std::array corners{a, b, PatchCorner{{1.2, -1}, 2, {{-1, 1}, 5, -3, 0}}};
    const QuinticPatch other({b, a, PatchCorner{{-0.3, 1}, 0, {{1, 1}, 0, 1, -4}}});
    // At right angles to the edge from (0, 0) to (1, 0.5), as -1 * 1 + 2 * 0.5 = 0, so the
    // differences below compare the slope across the edge.
    const Point2 step{-1e-6, 2e-6};
    for (int turn = 0; turn < 3; ++turn) {
        // Three turns put each corner first once, so the result must not depend on their order.
        std::ranges::rotate(corners, corners.begin() + 1);
        const QuinticPatch patch(corners);
        for (const double share : {0.1, 0.3, 0.8}) {
            const Point2 at = share * b.place;
            EXPECT_NEAR(patch.at(at), other.at(at), 1e-12);
            EXPECT_NEAR(patch.at(at + step) - patch.at(at - step), other.at(at + step) - other.at(at - step), 1e-12);
        }
    }
}

}  // namespace
}  // namespace tin
