/*
 * Checks the signs of the orientation and circle tests where rounding would spoil plain
 * arithmetic. Small cases fix the meaning of the signs, and random ones are compared with 128-bit
 * integers. The rest use neighbouring doubles and the ends of their range.
 */
#include "engines/geometry/predicates.h"

#include <gtest/gtest.h>

#include <random>

namespace geometry {
namespace {

int signOf(__int128 value) {
    return (value > 0) - (value < 0);
}

TEST(Predicates, TellTheSidesApart) {
    EXPECT_EQ(orientation({0, 0}, {1, 0}, {0, 1}), 1);
    EXPECT_EQ(orientation({0, 0}, {0, 1}, {1, 0}), -1);
    // For clockwise corners 1 means inside. The radius is 5, and the three places have squared
    // distances of 18, 25 and 32 from the centre.
    EXPECT_EQ(inCircle({-5, 0}, {0, 5}, {5, 0}, {3, -3}), 1);
    EXPECT_EQ(inCircle({-5, 0}, {0, 5}, {5, 0}, {3, -4}), 0);
    EXPECT_EQ(inCircle({-5, 0}, {0, 5}, {5, 0}, {4, -4}), -1);
}

TEST(Predicates, SeeTheLastBitBesideALine) {
    // The step between doubles from 0.5 to 1, so each place is exact and its side of the line y =
    // x depends on j - i alone.
    const double unit = std::ldexp(1, -53);
    for (int i = 0; i < 64; ++i) {
        for (int j = 0; j < 64; ++j) {
            ASSERT_EQ(orientation({12, 12}, {24, 24}, {0.5 + i * unit, 0.5 + j * unit}), signOf(j - i));
        }
    }
}

TEST(Predicates, AgreeWithWholeNumbersAtEveryScale) {
    std::mt19937_64 random(1);
    for (int round = 0; round < 200'000; ++round) {
        // From -1074, where 1 becomes the least double, to 985, where the largest coordinates stay
        // below 2^1013.
        const int exponent = int(random() % 2060) - 1074;
        const std::int64_t stride = random() % 2 == 0 ? 1 : 1 << 26;
        __int128 x[4], y[4];
        Point2 p[4];
        for (int i = 3; i >= 0; --i) {
            // Few multiples of a stride, at times off by one, make exact and near ties frequent.
            // Coordinates stay below 2^28, so the sums for the circle stay below 2^118 and fit.
            const auto pick = [&] { return (std::int64_t(random() % 7) - 3) * stride + (random() % 4 == 0); };
            x[i] = pick();
            y[i] = pick();
            p[i] = {std::ldexp(double(x[i]), exponent), std::ldexp(double(y[i]), exponent)};
        }
        const auto turn = [&](int a, int b, int c) {
            return (x[b] - x[a]) * (y[c] - y[a]) - (y[b] - y[a]) * (x[c] - x[a]);
        };
        const auto lift = [&](int a) { return x[a] * x[a] + y[a] * y[a]; };
        // The determinant expanded along the squared lengths. Corners may turn either way here,
        // and its sign changes with them.
        const __int128 circle =
            lift(3) * turn(0, 1, 2) - lift(2) * turn(0, 1, 3) + lift(1) * turn(0, 2, 3) - lift(0) * turn(1, 2, 3);
        ASSERT_EQ(orientation(p[0], p[1], p[2]), signOf(turn(0, 1, 2))) << round;
        ASSERT_EQ(inCircle(p[0], p[1], p[2], p[3]), signOf(circle)) << round;
        ASSERT_EQ(exactInCircle(p[0], p[1], p[2], p[3]), signOf(circle)) << round;
    }
}

TEST(Predicates, SpanTheWholeRangeOfDoubles) {
    const double huge = std::numeric_limits<double>::max();
    const double tiny = std::numeric_limits<double>::denorm_min();
    // Differences of these ends exceed the largest double, yet one step of the least double must
    // still decide.
    EXPECT_EQ(orientation({-huge, -huge}, {huge, huge}, {tiny, tiny}), 0);
    EXPECT_EQ(orientation({-huge, -huge}, {huge, huge}, {tiny, 2 * tiny}), 1);
    EXPECT_EQ(inCircle({-huge, 0}, {0, huge}, {huge, 0}, {tiny, -huge}), -1);
    // The four places are quarter turns of one another about the origin, so they share a circle
    // exactly.
    EXPECT_EQ(inCircle({-huge, tiny}, {tiny, huge}, {huge, -tiny}, {-tiny, -huge}), 0);
}

}  // namespace
}  // namespace geometry
