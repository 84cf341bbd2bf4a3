/*
 * Compares the point index and the walk built on it with slower or simpler ways to the same
 * answer. A shared list of scenes supplies places, metric, queries and radius, from crowded and
 * tied points to a globe. Index searches are checked against a scan of all places, and the walk is
 * then checked against the index. Sectors and metric have tests of their own with results worked
 * out by hand.
 */
#include "engines/geometry/search/point_index.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numbers>
#include <random>
#include <utility>

#include "engines/geometry/search/nearest_walk.h"

namespace geometry {
namespace {

using Numbers = std::vector<std::uint32_t>;

constexpr double earthRadius = 6371000;

// Seeded with the count, so that a call repeats its places from run to run. Equal lower and upper
// bounds fix a coordinate, which is how the scene of a line is made.
std::vector<Point2> scattered(std::size_t count, Point2 low, Point2 high) {
    std::mt19937 random(static_cast<unsigned>(count));
    std::uniform_real_distribution<double> x(low.x, high.x);
    std::uniform_real_distribution<double> y(low.y, high.y);
    std::vector<Point2> places(count);
    for (Point2& place : places) place = {x(random), y(random)};
    return places;
}

/// Whole coordinates, each place several times: nearly every distance is a tie. With decimals, but for rounding.
std::vector<Point2> onLattice(std::size_t count, double spacing = 1) {
    std::vector<Point2> places = scattered(count, {0, 0}, {20, 20});
    // Rounding leaves 21 by 21 places, so 900 points come to about two for each.
    for (Point2& place : places) place = {std::round(place.x) * spacing, std::round(place.y) * spacing};
    return places;
}

std::vector<Point2> clustered() {
    // Puts 900 points into a square of 0.01 and only 40 into one of 20, so that density varies
    // enormously within one index.
    std::vector<Point2> places = scattered(900, {5, 5}, {5.01, 5.01});
    for (const Point2 place : scattered(40, {0, 0}, {20, 20})) places.push_back(place);
    return places;
}

// Sorts by number, so that the order among equal distances does not matter to a comparison.
Numbers sortedNumbers(std::span<const Neighbour> found) {
    Numbers numbers;
    for (const Neighbour& neighbour : found) numbers.push_back(neighbour.point->number);
    std::sort(numbers.begin(), numbers.end());
    return numbers;
}

// The reference for the index: measures all places, sorts them and keeps the nearest `count`,
// together with those tied with the last of these. Distances 1, 2, 2, 2 with a count of 2 give
// four results. A count of 0 gives none, and the loop condition keeps count - 1 from wrapping
// around.
template <class Accept>
Numbers slowNearest(const std::vector<Point2>& places, Metric metric, Point2 place, std::size_t count, double radius,
                    Accept accept) {
    std::vector<std::pair<double, std::uint32_t>> all;
    for (std::uint32_t number = 0; number < places.size(); ++number) {
        const double distance = metric.distance(place, places[number]);
        if (distance <= radius && accept(places[number])) all.emplace_back(distance, number);
    }
    std::sort(all.begin(), all.end());
    Numbers numbers;
    for (std::size_t i = 0; i < all.size() && count > 0; ++i) {
        const auto squareOf = [&all](std::size_t rank) { return all[rank].first * all[rank].first; };
        // Ties are judged on squares and through asFarAs(), so that distances which differ only by
        // rounding can count as equal.
        if (i < count || squareOf(i) <= asFarAs(squareOf(count - 1))) numbers.push_back(all[i].second);
    }
    std::sort(numbers.begin(), numbers.end());
    return numbers;
}

Numbers slowNearest(const std::vector<Point2>& places, Metric metric, Point2 place, std::size_t count, double radius) {
    return slowNearest(places, metric, place, count, radius, [](Point2) { return true; });
}

// The order of the fields matters: scenes() fills them by position and a structured binding takes
// them apart again.
struct Scene {
    const char* name;
    std::vector<Point2> places;
    Metric metric;
    std::vector<Point2> queries;
    double radius;
};

std::vector<Scene> scenes() {
    const std::vector<Point2> around = scattered(40, {-10, -10}, {30, 30});
    const std::vector<Point2> globe = scattered(700, {-180, -90}, {180, 90});
    // Awkward queries for a globe: on the seam at longitude 180 and close to it, at a pole and
    // near the other, and at longitude 200, which is the same as -160.
    const std::vector<Point2> rims{{180, 0}, {-179.9, 40}, {10, 90}, {0, -89.5}, {200, 10}, {12, 50}};
    return {
        {"scattered", scattered(5000, {0, 0}, {20, 20}), {}, around, 4},
        {"ties", onLattice(900), {}, onLattice(40), 5},
        {"ties but for rounding", onLattice(900, 0.1), {}, onLattice(40, 0.1), 0.53},
        {"clustered", clustered(), {}, around, 6},
        {"line", scattered(300, {3, 0}, {3, 20}), {}, around, 9},
        {"one", {{1, 1}}, {}, around, 9},
        {"none", {}, {}, around, 9},
        {"city block", onLattice(700), {0, true}, onLattice(40), 5},
        {"globe", globe, {earthRadius, false}, rims, 3e6},
        {"globe by city block", globe, {earthRadius, true}, rims, 3e6},
        {"town", scattered(500, {8, 50}, {8.01, 50.01}), {earthRadius}, scattered(20, {8, 50}, {8.02, 50.01}), 200},
    };
}

TEST(PointIndex, FindsWhatAScanOfAllPointsFinds) {
    Neighbours found;
    for (const auto& [name, places, metric, queries, radius] : scenes()) {
        SCOPED_TRACE(name);
        const PointIndex index(places, metric);
        for (const Point2 place : queries) {
            index.within(place, radius, found);
            // With all places as the count, only the radius can leave any out.
            ASSERT_EQ(sortedNumbers(found), slowNearest(places, metric, place, places.size(), radius));
            // A count of 0 must give nothing. The 70 exceeds the places of the smallest scenes,
            // where fewer results are right.
            for (const auto& [count, limit] :
                 {std::pair{0U, radius}, {1U, anyDistance}, {13U, radius}, {70U, anyDistance}}) {
                index.nearest(place, count, limit, found);
                ASSERT_EQ(sortedNumbers(found), slowNearest(places, metric, place, count, limit));
                double last = 0;
                for (const auto& [distance, point] : found) {
                    // The relative share matters on the globe, where 1e7 metres allow an error of
                    // about 1e-4. Near 0 the fixed 1e-7 remains.
                    ASSERT_NEAR(distance, metric.distance(place, places[point->number]), 1e-7 + 1e-11 * distance);
                    // The exchange returns the previous distance and stores this one, so results
                    // may repeat a distance but never come nearer again.
                    ASSERT_GE(distance, std::exchange(last, distance));
                }
            }
        }
    }
}

// The east and north parts of the way from one place to another. On the sphere they follow the
// formula for the initial bearing of a great circle: from (0, 0) to (90, 0) they are (1, 0), due
// east. Their length is then the sine of the angle between the places, not a distance, so they
// serve only to find a sector.
Point2 offsetBetween(Metric metric, Point2 from, Point2 to) {
    if (!metric.onSphere()) return to - from;
    const double turn = radiansOf(to.x - from.x);
    const double here = radiansOf(from.y);
    const double there = radiansOf(to.y);
    return {std::cos(there) * std::sin(turn),
            std::cos(here) * std::sin(there) - std::sin(here) * std::cos(there) * std::cos(turn)};
}

TEST(PointIndex, FindsTheNearestOfEverySector) {
    std::vector<Neighbours> found;
    for (const Scene& scene : scenes()) {
        SCOPED_TRACE(scene.name);
        const PointIndex index(scene.places, scene.metric);
        // Covers a single sector, turned halves, quadrants told by signs, eighths with a margin,
        // and sevenths whose 200 degrees reduce to 200 - 3 * 51.43 = 45.7.
        for (const Sectors& sectors : {Sectors(1), Sectors(2, 10), Sectors(4), Sectors(8, 0, 1e-9), Sectors(7, 200)}) {
            for (const Point2 place : scene.queries) {
                index.perSector(place, sectors, 3, 3 * scene.radius, found);
                for (std::size_t sector = 0; sector < sectors.count(); ++sector) {
                    // Restricts the scan to one sector, so that count, radius and ties apply to
                    // each sector by itself, as the index must apply them.
                    const auto inSector = [&](Point2 to) {
                        return sectors.of(offsetBetween(scene.metric, place, to)) == sector;
                    };
                    ASSERT_EQ(sortedNumbers(found[sector]),
                              slowNearest(scene.places, scene.metric, place, 3, 3 * scene.radius, inSector));
                }
            }
        }
    }
}

TEST(PointIndex, TakesInTheRadiusAndDropsPlacesThatAreNoNumbers) {
    // The first place is exactly 5 from the origin, so a radius of 5 must include it and the next
    // lower one must not. The other two have a coordinate that is no usable number and must not
    // enter the index.
    const std::vector<Point2> places{{3, 4}, {std::nan(""), 0}, {0, anyDistance}};
    const PointIndex index(places);
    EXPECT_EQ(index.points().size(), 1U);
    Neighbours found;
    index.within({0, 0}, 5, found);
    EXPECT_EQ(found.size(), 1U);
    index.within({0, 0}, justBelow(5), found);
    EXPECT_TRUE(found.empty());
}

TEST(NearestWalk, AgreesWithTheIndexAlongRowsAndAfterJumps) {
    Neighbours expected;
    for (const Scene& scene : scenes()) {
        SCOPED_TRACE(scene.name);
        const PointIndex index(scene.places, scene.metric);
        // The last count exceeds even the largest scene of 5000 places, so there only the radius
        // limits the result.
        for (const std::size_t count : {1, 12, 150, 100000}) {
            for (const double radius : {justBelow(scene.radius), scene.radius / 5, anyDistance}) {
                // One walk serves all 400 nodes, so that an answer which wrongly depended on
                // earlier places would show.
                NearestWalk walk(index, count, radius);
                for (int node = 0; node < 400; ++node) {
                    // Four rows of 100 nodes with x from -3 to 21.75. Between rows the place jumps
                    // back by 24.75 and up by 5.
                    const Point2 place{-3 + 0.25 * (node % 100), 5.0 * (node / 100)};
                    const std::span<const Neighbour> found = walk.at(place);
                    index.nearestUnsorted(place, count, radius, expected);
                    // The walk gives neighbours in the order of their points in memory, so the
                    // expected ones are sorted likewise. Distances must then be equal to the last
                    // bit.
                    std::sort(expected.begin(), expected.end(), [](auto a, auto b) { return a.point < b.point; });
                    ASSERT_TRUE(
                        std::equal(found.begin(), found.end(), expected.begin(), expected.end(),
                                   [](auto a, auto b) { return a.point == b.point && a.distance == b.distance; }))
                        << count << " within " << radius << " at node " << node;
                }
            }
        }
    }
}

TEST(Sectors, NumberAnticlockwiseFromTheOrientation) {
    EXPECT_EQ(Sectors(4, 0, 1e-5).of({0, 0}), 0U);
    EXPECT_EQ(Sectors(4).of({-1, 0}), 1U);
    EXPECT_EQ(Sectors(4).of({0, -1}), 3U);
    // The margin moves the origin to x = -1e-5, due west, and 180 / 45 = 4. The place in the next
    // line moves to y = -1e-5, just below east, and so falls into the last sector.
    EXPECT_EQ(Sectors(8, 0, 1e-5).of({0, 0}), 4U);
    EXPECT_EQ(Sectors(8, 0, 1e-5).of({1, 0}), 7U);
    EXPECT_EQ(Sectors(8).of({1, 2}), 1U);
    // A ten-thousandth of the margin is 1e-9, so 1e-12 to either side counts as 0. For quadrants
    // that is the positive side; for two halves it is the negative one, below the axis.
    for (const double rounding : {-1e-12, 0.0, 1e-12}) {
        EXPECT_EQ(Sectors(4, 0, 1e-5).of({rounding, 1}), 0U);
        EXPECT_EQ(Sectors(2, 0, 1e-5).of({1, rounding}), 1U);
    }
    EXPECT_EQ(Sectors(8).of({2, 1}), 0U);

    // Each sector spans 3.6 degrees, or 36 tenths. Taking the middle of each tenth keeps the
    // directions clear of the borders.
    const Sectors turned(100, 1);
    for (int tenth = 0; tenth < 3600; ++tenth) {
        const double angle = radiansOf(1 + (tenth + 0.5) / 10);
        ASSERT_EQ(turned.of({std::cos(angle), std::sin(angle)}), static_cast<std::size_t>(tenth / 36));
    }
}

TEST(Metric, MeasuresOnTheSphere) {
    EXPECT_NEAR(Metric{1}.distance({0, 0}, {90, 45}), std::numbers::pi / 2, 1e-15);
    EXPECT_NEAR(Metric{1}.distance({179, 0}, {-179, 0}), radiansOf(2), 1e-15);
    EXPECT_EQ(Metric{1}.distance({8.3, 47.1}, {8.3, 47.1}), 0);
    // Ten degrees of latitude, plus ten of longitude across the seam that shrink to 5 at latitude
    // 60, where the cosine is 0.5.
    EXPECT_NEAR((Metric{1, true}.distance({175, 50}, {-175, 60})), radiansOf(10 + 5), 1e-15);
}

}  // namespace
}  // namespace geometry
