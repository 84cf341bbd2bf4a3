/*
 * Checks the triangulation by its properties rather than against stored results. One helper looks
 * at each triangle and its neighbours, the other at counts, fans and hull; together they run over
 * large awkward sets and thousands of tiny ones. Further tests cover flat input, ring order, point
 * location, equal results on one thread, cancelling and the circumcentre. An orientation of -1
 * means clockwise throughout.
 */
#include "engines/geometry/mesh/delaunay.h"

#include <gmock/gmock.h>

#include <cstring>
#include <set>

#include "engines/geometry/tests/point_sets.h"
#include "platform/parallel.h"

namespace geometry {
namespace {

using namespace samples;
using testing::ElementsAre;

/// A triangulation whose neighbours keep out of each other's circles is Delaunay as a whole. Of several on one circle
/// the places decide, not the order of the points.
void expectLocallyDelaunay(const DelaunayMesh& mesh) {
    const auto points = mesh.points();
    for (Index number = 0; number < std::ssize(mesh.triangles()); ++number) {
        const Triangle& triangle = mesh.triangles()[number];
        const auto [a, b, c] = triangle.corners;
        // Corners run clockwise. A flat triangle would give 0 and fails as well.
        ASSERT_EQ(orientation(points[a], points[b], points[c]), -1);
        for (int side = 0; side < 3; ++side) {
            if (triangle.neighbours[side] == noIndex) continue;
            // The neighbour lies across the edge from this corner to the next. As both triangles
            // are clockwise, the neighbour runs along that edge the other way, from `to` to
            // `from`.
            const Index from = triangle.corners[side];
            const Index to = triangle.corners[Triangle::after(side)];
            const Triangle& other = mesh.triangles()[triangle.neighbours[side]];
            const int otherSide = other.cornerOf(to);
            ASSERT_EQ(other.corners[otherSide], to);
            ASSERT_EQ(other.corners[Triangle::after(otherSide)], from);
            ASSERT_EQ(other.neighbours[otherSide], number);
            const Index opposite = other.corners[Triangle::before(otherSide)];
            const int inside = inCircle(points[a], points[b], points[c], points[opposite]);
            ASSERT_LE(inside, 0);
            const auto rankOf = [&](Index point) { return std::pair(points[point].x, points[point].y); };
            // With four corners on one circle either diagonal would be Delaunay. The shared edge
            // must then end at the corner with the least x, then the least y: in the unit square
            // the diagonal is the one from (0, 0) to (1, 1).
            const Index first = std::ranges::min({a, b, c, opposite}, {}, rankOf);
            ASSERT_TRUE(inside < 0 || first == from || first == to) << "diagonal of a tie";
        }
    }
}

void expectComplete(const DelaunayMesh& mesh) {
    const auto points = mesh.points();
    const auto hull = mesh.hull();
    std::set<std::pair<double, double>> distinct;
    std::size_t cornersInFans = 0;
    for (Index point = 0; point < std::ssize(points); ++point) {
        const bool isFirst = distinct.emplace(points[point].x, points[point].y).second;
        // Of several points at one place only the first belongs to any triangle.
        ASSERT_EQ(mesh.triangleAt(point) != noIndex, isFirst) << point;
        mesh.forEachTriangleAround(point, [&](Index triangle, int corner) {
            cornersInFans += mesh.triangles()[triangle].corners[corner] == point;
        });
    }
    // Euler's formula, where the hull includes points along its straight edges: 5 places with 4 of
    // them on the hull give 10 - 4 - 2 = 4 triangles.
    ASSERT_EQ(mesh.triangles().size(), 2 * distinct.size() - hull.size() - 2);
    ASSERT_EQ(cornersInFans, 3 * mesh.triangles().size());
    for (std::size_t i = 0; i < hull.size(); ++i) {
        ASSERT_TRUE(mesh.isOnHull(hull[i]));
        const auto at = [&](std::size_t step) { return points[hull[(i + step) % hull.size()]]; };
        // Points along a straight hull edge give 0, so only a turn to the left fails.
        ASSERT_LE(orientation(at(0), at(1), at(2)), 0);
    }
}

// The radius is 160225. Its prime factors are all one more than a multiple of 4, which puts 540
// whole places on the circle. The squares stay far below 2^53, so the test for a whole root is
// exact. At both ends y is 0, and that place is added twice.
Points exactCircle() {
    constexpr std::int64_t radius = 5 * 5 * 13 * 17 * 29;
    Points points;
    for (std::int64_t x = -radius; x <= radius; ++x) {
        const double y = std::sqrt(double(radius * radius - x * x));
        if (y == std::floor(y)) points = joined(points, {{double(x), y}, {double(x), -y}});
    }
    return points;
}

// Takes a plain function pointer, so the lambdas passed to it cannot capture anything.
Points along(int count, Point2 (*place)(double)) {
    Points points;
    for (int i = 0; i < count; ++i) points.push_back(place(i));
    return points;
}

TEST(DelaunayMesh, IsExactOnAwkwardInput) {
    // The step between doubles from 1 to 2, so that the lattice placed at (1, 1) uses adjacent
    // ones.
    const double ulp = std::numeric_limits<double>::epsilon();
    // Several sets aim at the limits of doubles. The least doubles run from -10 to 9 steps around
    // 0, and differences across all of the range come near 3.4e308, more than a double holds. The
    // doubled set uses one seed twice, so its 5000 further points repeat the first 5000 of the
    // 9000.
    const std::pair<const char*, Points> cases[] = {
        {"scattered", scattered(30'000)},
        {"lattice", lattice(120, 110)},
        {"shuffled lattice far away", shuffled(placed(lattice(120, 110), 0.1, {512'000, 5'123'000}))},
        {"lattice in degrees", jittered(placed(lattice(100, 100), 1e-4, {-75.7, 45.4}), 1e-12)},
        {"lattice of adjacent doubles", placed(lattice(70, 70), ulp, {1, 1})},
        {"lattice of the least doubles", placed(lattice(20, 20), 5e-324, {-5e-323, -5e-323})},
        {"all of the range", placed(placed(scattered(500), 2, {-1, -1}), 1.7e308)},
        {"tiny", placed(scattered(500), 1e-200)},
        {"exact circle", shuffled(exactCircle())},
        {"rounded circle", polar(10'000)},
        {"polar survey with its centre", joined(polar(720, 20), {{0, 0}})},
        {"doubled", shuffled(joined(scattered(9000), scattered(5000)))},
        {"a crowd in one place", joined(Points(10'000, {0.5, 0.5}), scattered(100))},
        {"cluster", joined(placed(scattered(10'000), 1e-9, {0.3, 0.3}), scattered(100, 2))},
        {"line and one point", joined(lattice(1, 10'000), {{1e-9, 5000}})},
        {"slanted line, rounded", along(10'000, [](double i) { return Point2{0.1 * i, 0.3 * i}; })},
        {"parabola", along(10'000, [](double i) { return Point2{i, i * i}; })},
        {"ever closer", along(1500, [](double i) { return std::pow(0.7, i) * Point2{std::cos(i), std::sin(i)}; })},
    };
    for (const auto& [name, points] : cases) {
        SCOPED_TRACE(name);
        const DelaunayMesh mesh(points);
        expectLocallyDelaunay(mesh);
        expectComplete(mesh);
    }
}

TEST(DelaunayMesh, IsExactOnSmallSetsFullOfTies) {
    std::mt19937 random(1);
    // An ASSERT in a helper leaves only that helper, so HasFailure() is what stops the rounds.
    for (int round = 0; round < 20'000 && !HasFailure(); ++round) {
        SCOPED_TRACE(round);
        Points points(1 + random() % 24);
        // At most 24 points on a grid of 2 to 7 places a side, so that repeated places, straight
        // lines and shared circles are common.
        const unsigned side = 2 + random() % 6;
        for (Point2& point : points) point = {double(random() % side), double(random() % side)};
        // The projection yields a bool, so this is the first point that differs from points[0]. If
        // there is none, it is points[0] itself, each orientation is 0 and the set counts as flat.
        const Point2 farthest = *std::ranges::max_element(points, {}, [&](Point2 p) { return p != points[0]; });
        const bool flat = std::ranges::all_of(points, [&](Point2 p) { return !orientation(points[0], farthest, p); });

        const DelaunayMesh mesh(points);
        ASSERT_EQ(mesh.triangles().empty(), flat);
        expectLocallyDelaunay(mesh);
        // The formula for the number of triangles does not hold for a set on one line.
        if (!flat) expectComplete(mesh);
    }
}

TEST(DelaunayMesh, HasNothingForPointsOnALine) {
    for (const Points& points : {Points{}, Points{{1, 1}}, Points(5000, {1, 1}), shuffled(lattice(9000, 1))}) {
        const DelaunayMesh mesh(points);
        EXPECT_TRUE(mesh.triangles().empty());
        EXPECT_TRUE(mesh.hull().empty());
    }
}

TEST(DelaunayMesh, GivesRingsAndHullClockwise) {
    const DelaunayMesh mesh(Points{{0, 0}, {2, 0}, {2, 2}, {0, 2}, {1, 1}});
    EXPECT_THAT(mesh.hull(), ElementsAre(0, 3, 2, 1));
    std::vector<Index> ring;
    mesh.ring(0, ring);
    // Point 0 is on the hull, so its ring is open: it runs from the next hull point, 3, to the
    // previous one, 1.
    EXPECT_THAT(ring, ElementsAre(3, 4, 1));
    mesh.ring(4, ring);
    // The ring of an inner point is closed and may begin anywhere, so it is turned to start at its
    // least number.
    std::ranges::rotate(ring, std::ranges::min_element(ring));
    EXPECT_THAT(ring, ElementsAre(0, 3, 2, 1));
    EXPECT_FALSE(mesh.isOnHull(4));
}

TEST(DelaunayMesh, LocatesPlacesInsideOnEdgesAndOutside) {
    const DelaunayMesh mesh(shuffled(lattice(20, 20)));
    Index hint = 0;
    // Steps of 0.25 from -2 to 20.25 meet corners, edges and interiors of a lattice that spans 0
    // to 19, and the outside on all sides. Shuffling makes the hint, the triangle found last,
    // usually a distant one.
    for (const Point2 place : shuffled(placed(lattice(90, 90), 0.25, {-2, -2}))) {
        const Location found = mesh.locate(place, hint);
        hint = found.triangle;
        ASSERT_EQ(found.inside, place.x >= 0 && place.x <= 19 && place.y >= 0 && place.y <= 19);
        const auto corner = [&](int i) { return mesh.points()[mesh.triangles()[hint].corners[i % 3]]; };
        // Seen along clockwise edges, an inner place is on the right; 0 means that it lies on the
        // edge.
        for (int i = 0; found.inside && i < 3; ++i) ASSERT_LE(orientation(corner(i), corner(i + 1), place), 0);
    }
}

TEST(DelaunayMesh, IsTheSameOnOneThread) {
    const Points points = joined(scattered(40'000), placed(lattice(100, 100), 0.01));
    const DelaunayMesh many(points);
    // The limit must come after the first mesh is built and stay in scope while the second is.
    const platform::WorkerLimit limit(1);
    const DelaunayMesh one(points);
    ASSERT_EQ(one.triangles().size(), many.triangles().size());
    // Comparing bytes also covers the numbering of triangles and the order of their corners. The
    // sizes are asserted first because the comparison reads equally far into both.
    EXPECT_EQ(std::memcmp(one.triangles().data(), many.triangles().data(), one.triangles().size_bytes()), 0);
}

TEST(DelaunayMesh, CanBeCancelled) {
    // Reports from 30 percent on are answered with false.
    auto progress = platform::Progress::calling([](int percent) { return percent < 30; });
    EXPECT_FALSE(DelaunayMesh::build(scattered(50'000), progress));
}

TEST(Circumcentre, StaysAccurateForANeedle) {
    // The angle at (1, 1) is a right one, so the centre is the middle of the side from (1, 5) to
    // (7, 1).
    EXPECT_EQ(circumcentre({1, 1}, {1, 5}, {7, 1}), (Point2{4, 3}));
    const double gap = std::ldexp(1, -30);
    // The exact height is 0.5 - gap * gap / 8, about 1e-19 below 0.5 and far within the tolerance.
    EXPECT_NEAR(circumcentre({0.5 * gap, 1}, {0, 0}, {gap, 0}).y, 0.5, 1e-15);
}

}  // namespace
}  // namespace geometry
