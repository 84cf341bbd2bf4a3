/*
 * Checks Voronoi cells, their clipping to an outline and the buffer around a hull against areas
 * and corners known beforehand. The central path is `expectTiling`: it builds a mesh over the
 * points, takes the cell of each point within a frame, clips it to the outline and then tests that
 * the pieces cover the outline once. The clipping tests feed `clipCell` directly with small
 * rectangles, so that a failure there can be told from one in the mesh. The random tests use fixed
 * seeds and so repeat exactly.
 */
#include "engines/geometry/mesh/voronoi_cell.h"

#include <gmock/gmock.h>

#include "engines/geometry/mesh/hull_buffer.h"
#include "engines/geometry/tests/point_sets.h"

namespace geometry {
namespace {

using namespace samples;
using std::numbers::pi;

// Runs clockwise from the lower left corner, so that `clockwiseArea` is positive.
Ring rectangle(double left, double bottom, double right, double top) {
    return {{left, bottom}, {left, top}, {right, top}, {right, bottom}};
}

/// A star around the origin whose corners lie between the radii 0.2 and 1.
Ring coast(int corners, unsigned seed) {
    Ring ring = polar(corners);
    const Points noise = scattered(corners, seed);
    for (int i = 0; i < corners; ++i) ring[i] = (0.2 + 0.8 * noise[i].x) * ring[i];
    return ring;
}

std::vector<double> areas(const std::vector<Ring>& pieces) {
    std::vector<double> result;
    for (const Ring& piece : pieces) result.push_back(clockwiseArea(piece));
    return result;
}

/// The cells' areas add up to the outline's, and a sample of places each lies in a piece of its nearest point.
void expectTiling(const Points& points, const Ring& boundary) {
    const DelaunayMesh mesh(points);
    const IndexedRing outline(boundary);
    // The frame bounds the cells at the rim, which would otherwise be endless. It has to reach
    // beyond the outline, or it would cut away parts that belong to the outline and the total
    // would fall short.
    const Box frame = outline.box().grownBy(outline.box().largerSide());
    std::vector<std::vector<Ring>> regions;
    double total = 0;
    for (Index point = 0; point < std::ssize(points); ++point) {
        regions.push_back(clipCell(voronoiCell(mesh, point, frame), outline));
        for (const double area : areas(regions.back())) total += area;
    }
    // The ratio makes the tolerance relative, so one limit serves outlines of very different
    // sizes.
    EXPECT_NEAR(total / clockwiseArea(outline.corners()), 1, 1e-11);

    for (const Point2 place : placed(scattered(30, 5), outline.box().largerSide(), outline.box().low)) {
        // Of equally near points `min_element` gives the first, so among repeated points the first
        // has to own the cell.
        const auto nearest = std::ranges::min_element(points, {}, [&](Point2 p) { return squaredDistance(p, place); });
        const auto holds = [&](const Ring& piece) { return IndexedRing(piece).contains(place); };
        // The count is compared with a truth value: a place inside must lie in exactly one piece,
        // and one outside in none.
        EXPECT_EQ(std::ranges::count_if(regions[nearest - points.begin()], holds), outline.contains(place));
    }
}

TEST(ClipCell, GivesThePiecesInside) {
    // The bay reaches down to -0.5, below the cell's lower edge at 0, and so parts the 4 x 4 cell
    // into strips 1 and 2 wide, with areas 4 and 8.
    const Ring bay{{-1, -1}, {-1, 5}, {1, 5}, {1, -0.5}, {2, -0.5}, {2, 5}, {5, 5}, {5, -1}};
    const Ring bayToTheEdge{{-1, -1}, {-1, 5}, {1, 5}, {1, 0}, {2, 0}, {2, 5}, {5, 5}, {5, -1}};
    const std::tuple<const char*, Ring, std::vector<double>> cases[] = {
        {"around", rectangle(-1, -1, 5, 5), {16}},
        {"the same", rectangle(0, 0, 4, 4), {16}},
        {"within", rectangle(1, 1, 2, 3), {2}},
        {"within, anticlockwise and closed", {{1, 1}, {2, 1}, {2, 3}, {1, 3}, {1, 1}}, {2}},
        {"apart", rectangle(5, 5, 6, 6), {}},
        {"touching from outside", rectangle(4, 0, 6, 4), {}},
        {"over a corner", rectangle(3, 3, 6, 6), {1}},
        {"through two corners", {{-1, -1}, {5, 5}, {5, -1}}, {8}},
        {"corners on the edges", {{0, 2}, {2, 4}, {4, 2}, {2, 0}}, {8}},
        {"edges through the corners", {{-2, 2}, {2, 6}, {6, 2}, {2, -2}}, {16}},
        {"a bay", bay, {4, 8}},
        {"a bay that ends on the edge", bayToTheEdge, {4, 8}},
    };
    for (const auto& [name, outline, expected] : cases) {
        // The order of the pieces is free, but their number is not: two pieces of 4 and 8 don't
        // pass for one of 12.
        EXPECT_THAT(areas(clipCell(rectangle(0, 0, 4, 4), IndexedRing(outline))),
                    testing::UnorderedPointwise(testing::DoubleNear(1e-14), expected))
            << name;
    }
}

TEST(ClipCell, StaysInTheCellWhenTheOutlineCrossesItself) {
    std::mt19937 random(1);
    const Box cell{{2, 2}, {5, 6}};
    for (int round = 0; round < 5000; ++round) {
        // One or two corners are possible too, which enclose nothing. Whole coordinates from 0 to
        // 7 often put corners and edges right on those of the cell.
        Ring tangle(1 + random() % 12);
        for (Point2& corner : tangle) corner = {double(random() % 8), double(random() % 8)};
        for (const Ring& piece : clipCell(rectangle(2, 2, 5, 6), IndexedRing(tangle))) {
            for (const Point2 corner : piece) ASSERT_TRUE(cell.grownBy(1e-12).contains(corner)) << round;
        }
    }
}

TEST(VoronoiCell, TilesAnOutline) {
    expectTiling(placed(scattered(3000), 2, {-1, -1}), coast(2000, 1));
    // The points fill only a small part of the outline, so few cells meet thousands of short
    // edges.
    expectTiling(placed(scattered(20), 0.2), coast(5000, 2));
    expectTiling({{100, 100}, {110, 100}, {100, 110}}, rectangle(0, 0, 1000, 1000));
    // The centre occurs twice. Were both given a cell, its area would count double in the total.
    expectTiling(joined(polar(720, 3), {{0, 0}, {0, 0}}), rectangle(-4, -4, 4, 4));
    // Shifts of about 1e-13 leave the lattice's squares almost, but not exactly, on common
    // circles.
    expectTiling(jittered(placed(lattice(2, 500), 0.002), 1e-13), rectangle(-1, -1, 1, 2));
    expectTiling(joined(placed(scattered(500), 1e-7, {0.3, 0.3}), scattered(10, 2)), rectangle(0, 0, 1, 1));
}

TEST(VoronoiCell, TilesOutlinesThatRunAlongItsEdges) {
    std::mt19937 random(1);
    for (int round = 0; round < 400 && !HasFailure(); ++round) {
        SCOPED_TRACE(round);
        // The ring starts along the bottom and returns from left to right over the roofs, which
        // makes it clockwise. Roofs lie at 0 or higher, so it keeps clear of the bottom at -1.
        Ring skyline{{12, -1}, {-1, -1}};
        for (int x = -1; x < 12; ++x) {
            skyline.push_back({double(x), double(random() % 12)});
            if (random() % 2 == 0) skyline.push_back({x + 1.0, skyline.back().y});
        }
        // Points 2 apart have cell edges at odd coordinates, where the skyline's edges run as
        // well. At a scale of 0.1 these meet only up to rounding.
        const double scale = round % 2 == 0 ? 1 : 0.1;
        expectTiling(placed(lattice(6, 6), 2 * scale), placed(skyline, scale));
    }
}

TEST(VoronoiCell, HasFourCornersInALattice) {
    const DelaunayMesh mesh(placed(lattice(5, 5), 0.1, {0.3, 0.7}));
    // Four neighbours in a square are equally far from its centre, and a triangulation splits them
    // by a diagonal. The edge of length 0 that this gives must not add a fifth corner.
    for (Index point = 0; point < 25; ++point) EXPECT_EQ(voronoiCell(mesh, point, {{-2, -2}, {2, 2}}).size(), 4);
}

TEST(BufferHull, RoundsCornersInEqualSteps) {
    const Ring outline = bufferHull(rectangle(0, 0, 4, 3), 2, 15 * pi / 180);
    // A right angle takes 90 / 15 = 6 steps and thus 7 corners, at each of 4 hull corners.
    EXPECT_EQ(outline.size(), 4 * 7);
    // The rectangle has 12, the strips of width 2 along the perimeter of 14 have 28, and each of
    // the 24 triangles at the corners has 2 * 2 * sin(15°) / 2.
    EXPECT_NEAR(clockwiseArea(outline), 12 + 2 * 14 + 24 * 2 * std::sin(pi / 12), 1e-12);
}

TEST(BufferHull, PassesFromOneWidthToTheNext) {
    const Ring hull{{0, 0}, {0, 1}, {0, 2}, {2, 2}, {2, 0}};
    // Width i belongs to the edge that starts at corner i: the edge from (0, 1) to (0, 2) moves
    // out by 3, its neighbours by 1.
    const Ring outline = bufferHull(hull, std::vector<double>{1, 3, 1, 1, 1}, pi / 4);
    EXPECT_THAT(outline, testing::IsSupersetOf({Point2{-1, 1}, Point2{-3, 1}, Point2{-3, 2}, Point2{0, 3}}));
    // Halfway round the corner at (0, 2) the width is halfway between 3 and 1, thus 2, whose
    // square is 4.
    EXPECT_NEAR(squaredDistance(outline[6], {0, 2}), 4, 1e-12);
}

}  // namespace
}  // namespace geometry
