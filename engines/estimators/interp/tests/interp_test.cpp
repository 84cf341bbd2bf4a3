/*
 * Checks the interpolation methods through their exported functions, mostly against slow models
 * that look at all points for a node and follow the definition directly. A test writes a point
 * file, runs a method on it and compares the nodes of the grid read back with what the model
 * gives, null nodes included. The `InverseDistance` and `Profiler` structs hold both the arguments
 * of a run and its model, so one set of settings drives both. Other tests cover exact values, ties
 * between points, units and notes, refused arguments, interrupted runs and the library's exports.
 */
#include <gmock/gmock.h>

#include <algorithm>
#include <array>
#include <numbers>

#include "engines/estimators/interp/clause_texts.h"
#include "engines/estimators/interp/luInterp.h"
#include "engines/estimators/node_layout.h"
#include "engines/estimators/status.h"
#include "engines/estimators/tests/point_runs.h"
#include "engines/geometry/tests/source_guard.h"
#include "platform/module.h"
#include "platform/parallel.h"

namespace interp {
namespace {

using namespace estimators;
using std::numbers::pi;
using testing::ElementsAre;

// 100 by 80 metres, far from the origin as real plane coordinates are. Half its diagonal is about
// 64, which a cell size of 70 exceeds.
const geometry::Box field{{500000, 6200000}, {500100, 6200080}};
const double nan = std::nan("");

// A point as seen from a node, kept with its distance so that sorting and weighting need not
// measure again.
struct Near {
    double distance;
    spatial::PointRecord point;
    // Counts from 1, like the `site` argument of the Huff model.
    std::size_t number;
};

/// All points nearer than the radius, the nearest first.
std::vector<Near> pointsAround(const Points& points, Point2 node, double radius, geometry::Metric metric = {}) {
    std::vector<Near> all;
    for (std::size_t i = 0; i < points.size(); ++i) {
        const double distance = metric.distance(node, placeOf(points[i]));
        // A point exactly at the radius is outside.
        if (distance < radius) all.push_back({distance, points[i], i + 1});
    }
    // Stable, so that points at equal distances keep the order of the file and the model gives the
    // same answer on each run.
    std::stable_sort(all.begin(), all.end(), [](const Near& a, const Near& b) { return a.distance < b.distance; });
    return all;
}

// The defaults make a valid run, so a test names just the settings it is about. The members stand
// in an order that suits designated initialisers, not in that of the function's arguments.
struct InverseDistance {
    double cellSize = 4;
    double searchRadius = 30;
    double exponent = 2;
    double displayRadius = 12;
    double orientation = 0;
    double multiplier = 1;
    int minPoints = 1;
    int maxPoints = 8;
    unsigned sectors = 1;

    // The models rely on the order of `pointsAround`: the first point decides whether the node is
    // shown, and the last one used is the farthest.
    NodeValue slowly(const Points& points, Point2 node) const {
        const std::vector<Near> all = pointsAround(points, node, searchRadius);
        // The display radius concerns the nearest point alone; farther ones still count up to the
        // search radius.
        if (all.empty() || all[0].distance > displayRadius) return std::nullopt;
        std::vector<int> counts(sectors);
        std::vector<Near> used;
        for (const Near& near : all) {
            const double degrees = std::atan2(near.point.y - node.y, near.point.x - node.x) * 180 / pi;
            // Adding 720 keeps the angle positive for any orientation up to 360, as `std::fmod`
            // keeps the sign of its argument. A point due north with orientation 200 and 8 sectors
            // gives 90 - 200 + 720 = 610, then 250, then 5.6, so sector 5.
            const auto sector = static_cast<std::size_t>(std::fmod(degrees - orientation + 720, 360) / 360 * sectors);
            // The count goes on when the sector is full, so it tells how many points were found,
            // not how many are used.
            if (counts[sector]++ < maxPoints) used.push_back(near);
        }
        // One sector with too few points is enough to leave the node null, however many the others
        // have.
        if (*std::min_element(counts.begin(), counts.end()) < minPoints) return std::nullopt;
        // Up to 100 the multiplier stretches the search radius, by at least 1.01 so that a point
        // near the radius keeps some weight: 1 with a radius of 30 gives 30.3.
        double reach = std::max(multiplier, 1.01) * searchRadius;
        // Above 100 the excess multiplies the distance of the farthest point used, never going
        // beyond the search radius. With 101.5 and a farthest point at 10 the reach is 15; 100.5
        // is raised to a factor of 1.01.
        if (multiplier > 100) reach = std::min(std::max(multiplier - 100, 1.01) * used.back().distance, searchRadius);
        // From 200 on the reach is the search radius itself, whatever the line above made of it.
        if (multiplier >= 200) reach = searchRadius;
        double sum = 0;
        double weights = 0;
        for (const Near& near : used) {
            weights += std::pow((reach - near.distance) / reach, exponent);
            sum += std::pow((reach - near.distance) / reach, exponent) * near.point.value;
        }
        return sum / weights;
    }
};

// The limit on points is far above the number of sites in these tests, so it has no effect unless
// a case lowers it.
struct Profiler {
    double cellSize = 5;
    double searchRadius = 40;
    double displayRadius = 25;
    int minPoints = 2;
    int maxPoints = 70000;
    double exclusion = 0;
    int distanceKind = 1;
    // Position, value and slope, as in `ProfileCurve`.
    std::array<double, 3> decay{0.4, 0.6, -2};
    std::array<double, 3> rise{0.2, 0.7, 3};

    // The weight includes the value of the site, so the average favours strong sites as well as
    // near ones.
    double weight(const Near& near, bool sum) const {
        if (near.distance < exclusion) return 0;
        // Without decay the average ignores the values and becomes a plain mean of distances,
        // while the sum still adds the values.
        if (decay[2] == 0) return sum ? near.point.value : 1;
        const double s = (near.distance - exclusion) / (searchRadius - exclusion);
        const auto [at, value, slope] = decay;
        // The exponents are chosen so that both arcs have the given slope where they meet. For
        // 0.4, 0.6 and -2 both are 2: place 0.2 gives 1 - 0.25 * 0.4 = 0.9, and place 0.7 gives
        // 0.6 * 0.25 = 0.15.
        double weight = s < at ? 1 - std::pow(s / at, -slope * at / (1 - value)) * (1 - value)
                               : value * std::pow((1 - s) / (1 - at), -slope * (1 - at) / value);
        if (exclusion > 0) {
            weight *= s < rise[0] ? rise[1] * std::pow(s / rise[0], rise[0] * rise[2] / rise[1])
                                  : 1 - (1 - rise[1]) *
                                            std::pow((1 - s) / (1 - rise[0]), (1 - rise[0]) * rise[2] / (1 - rise[1]));
        }
        return weight * near.point.value;
    }

    // A `sphere` of 0 measures on the plane.
    NodeValue slowly(const Points& points, Point2 node, double sphere, bool sum) const {
        std::vector<Near> all = pointsAround(points, node, searchRadius, {sphere, distanceKind == 0});
        // The count is tested first, which also guards `all[0]` when no site is in reach, since
        // `minPoints` is at least 1.
        if (std::ssize(all) < minPoints || all[0].distance > displayRadius) return std::nullopt;
        // The points are sorted, so cutting the end off keeps the nearest.
        all.resize(std::min<std::size_t>(all.size(), maxPoints));
        double weights = 0;
        double distances = 0;
        for (const Near& near : all) {
            weights += weight(near, sum);
            distances += weight(near, sum) * near.distance;
        }
        // Sites may be in reach and yet all weigh nothing, for instance inside the exclusion
        // radius; the node is then null.
        return weights > 0 ? NodeValue(sum ? weights : distances / weights) : std::nullopt;
    }
};

class Interp : public PointRun {
protected:
    // Maps the settings to the arguments by hand. Most of these are plain numbers that convert to
    // one another, so a swapped pair would compile.
    LuErrorCode run(const InverseDistance& c, ProgressCallback progress = nullptr) {
        return luInvDistWeighting(input(), output(), c.cellSize, c.searchRadius, c.exponent, c.displayRadius,
                                  c.orientation, c.multiplier, c.minPoints, c.maxPoints, c.sectors, progress);
    }

    // Both functions have one signature, so the choice between them can be made inside the call.
    LuErrorCode run(const Profiler& c, bool sum) {
        return (sum ? luLocationProfilerSum : luLocationProfiler)(
            input(), output(), c.cellSize, c.searchRadius, c.displayRadius, c.minPoints, c.maxPoints, c.exclusion,
            c.distanceKind, c.decay[0], c.decay[1], c.decay[2], c.rise[0], c.rise[1], c.rise[2], nullptr);
    }
};

// Takes the radius from the same helper as the engine, so the comparison covers how distances are
// used and not the choice of the radius.
double sphereOf(const Points& points) {
    geometry::Box extent;
    for (const spatial::PointRecord& point : points) extent.add(placeOf(point));
    return earthRadiusAt(extent);
}

TEST_F(Interp, InverseDistanceAgreesWithTheSlowWay) {
    const Points points = randomPoints(300, field);
    write(points);
    // Together the multipliers reach all ways to set the reach: a stretched search radius, the
    // farthest point with and without the least factor of 1.01, and 200 or more.
    for (const InverseDistance& c : std::initializer_list<InverseDistance>{
             {},
             {.cellSize = 1, .searchRadius = 8, .exponent = 2.5, .minPoints = 3},
             {.multiplier = 3, .maxPoints = 70000},
             {.multiplier = 100.5, .maxPoints = 1},
             {.exponent = 10, .multiplier = 101.5, .maxPoints = 2, .sectors = 4},
             {.searchRadius = 1000,
              .orientation = 200,
              .multiplier = 250,
              .minPoints = 2,
              .maxPoints = 25,
              .sectors = 8},
             {.orientation = 33, .maxPoints = 3, .sectors = 3},
         }) {
        // Names the case in a failure message, as the cases share the assertions below.
        SCOPED_TRACE(testing::Message() << c.sectors << " sectors, " << c.maxPoints << " points");
        ASSERT_EQ(run(c), 0U);
        expectNodes(result(), [&](Point2 node) { return c.slowly(points, node); });
    }
}

// The radii are in degrees here, and the model measures them on the plane, so the engine must do
// so as well.
TEST_F(Interp, InverseDistanceWorksForAnyLevelOfValuesAndInDegrees) {
    const InverseDistance c;
    // The pairs are the lowest and highest value: a narrow range far from zero, and ranges of no
    // width at all, where values cannot be scaled by their spread.
    for (const auto& [low, high] : {std::pair{0.0, 1.0}, {1000000, 1000010}, {2000, 2001}, {-7, -7}, {0, 0}}) {
        const Points points = randomPoints(60, {{-40, -30}, {50, 40}}, low, high);
        write(points, longitudeLatitude);
        ASSERT_EQ(run(c), 0U) << low;
        expectNodes(result(), [&](Point2 node) { return c.slowly(points, node); });
    }
}

TEST_F(Interp, ANodeOnItsOnlyNeighbourTakesItsValue) {
    write({{0, 0, 3}, {100, 100, 9}});
    // With one point used, the reach is 1.01 times its distance. On the point itself that is 0,
    // and the weight would be 0 divided by 0; the node must take the value instead.
    ASSERT_EQ(run({.multiplier = 101, .maxPoints = 1}), 0U);
    const testgrids::GridContent grid = result();
    const gridfile::NodeIndex node = grid.lattice.nodeAt(0, 0).value();
    EXPECT_EQ(grid.at(node.row, node.column), 3);
}

TEST_F(Interp, NeitherTheOrderOfRowsNorARepeatedSampleMattersToItsPlace) {
    Points points;
    // The factor 37 scatters the values from 0 to 100, so that neighbours differ widely and a
    // wrong choice of points shows.
    for (int i = 0; i < 20 * 20; ++i) points.push_back({i % 20 * 5.0, i / 20 * 5.0, float(i * 37 % 101)});
    Points repeated = points;
    // The first 100 samples are split into two at one place whose mean is the old value: 37
    // becomes 34 and 40. They must count as one point, or they would take two of the three places
    // that the weighted method allows.
    for (int i = 0; i < 100; ++i) {
        repeated[i].value -= 3;
        repeated.push_back({points[i].x, points[i].y, points[i].value + 3});
    }
    // Reverses the rows too, so one comparison covers both the order and the repeats.
    std::ranges::reverse(repeated);
    const auto rectangular = [&] { return luRectangularInterpolation(input(), output(), 2.5, 12, nullptr); };
    const auto weighted = [&] { return run({.cellSize = 2.5, .searchRadius = 12, .maxPoints = 3}); };
    for (const std::function<LuErrorCode()>& method : {std::function(rectangular), std::function(weighted)}) {
        write(points);
        ASSERT_EQ(method(), 0U);
        const testgrids::GridContent expected = result();
        write(repeated);
        ASSERT_EQ(method(), 0U);
        std::size_t next = 0;
        expectNodes(
            result(),
            [&](Point2) {
                // Relies on `expectNodes` visiting the nodes in the order in which the grid stores
                // its values, hence the ignored position.
                const float value = expected.values[next++];
                return gridfile::isNull(value) ? std::nullopt : NodeValue(value);
            },
            expected.step);
    }
}

TEST_F(Interp, EquallyDistantPointsCountTogether) {
    Points slope;
    // The value is the column, so it should be x / 10 at any height.
    for (int i = 0; i < 20 * 20; ++i) slope.push_back({i % 20 * 10.0, i / 20 * 10.0, float(i % 20)});
    write(slope);
    for (const unsigned sectors : {1U, 2U}) {
        ASSERT_EQ(run({.cellSize = 5, .searchRadius = 40, .maxPoints = 3, .sectors = sectors}), 0U);
        const testgrids::GridContent grid = result();
        // At (50, 85) two points lie 5 away and four more tie at 11.2, but three is the limit.
        // Taking one of the four would pull the value to a side; at 55 four points tie for three
        // places.
        for (const double x : {50, 55, 60}) {
            const gridfile::NodeIndex node = grid.lattice.nodeAt(x, 85).value();
            EXPECT_NEAR(grid.at(node.row, node.column), x / 10, grid.step) << "The lattice leans to no side";
        }
    }

    std::vector<double> mirrored;
    for (const auto& [first, second] : {std::pair{10.0F, 20.0F}, {20.0F, 10.0F}}) {
        // The first two points are equally far from the origin and in one quadrant. Swapping their
        // values mirrors the whole setting in the diagonal, on which the origin lies, so its value
        // must not change.
        write({{1, 2, first}, {2, 1, second}, {-1, 1, 0}, {-1, -1, 0}, {1, -1, 0}});
        ASSERT_EQ(luRectangularInterpolation(input(), output(), 1, 9, nullptr), 0U);
        const gridfile::NodeIndex node = result().lattice.nodeAt(0, 0).value();
        mirrored.push_back(result().at(node.row, node.column));
    }
    EXPECT_NEAR(mirrored[0], mirrored[1], 1e-6);
}

// Between 359 and 1 degrees lies 0, not 180, so directions cannot be averaged as plain numbers.
TEST_F(Interp, DirectionsTurnTheShortWayRound) {
    write(windsRoundNorth());
    turnValuesIntoDirections();
    ASSERT_EQ(run({.cellSize = 1, .searchRadius = 9}), 0U);
    expectWinds(result(), 2);
    ASSERT_EQ(luRectangularInterpolation(input(), output(), 1, 9, nullptr), 0U);
    expectWinds(result(), 0.1);
}

TEST_F(Interp, ManyBandsAndThreadsGiveTheGridOfOneThread) {
    const Points points = randomPoints(5000, field);
    write(points);
    const InverseDistance fine{.cellSize = 0.125, .searchRadius = 4, .displayRadius = 2};
    ASSERT_EQ(run(fine), 0U);
    const testgrids::GridContent grid = result();
    // A sample of the rows in one column, since the slow way looks at all 5000 points for a node.
    for (int row = 20; row < grid.lattice.nrows - 20; row += 31) {
        EXPECT_NEAR(grid.at(row, 600),
                    fine.slowly(points, {grid.lattice.x(600), grid.lattice.y(row)}).value_or(testgrids::null),
                    grid.step);
    }
    // The limit lasts until the end of the test, so the second run has a single thread.
    const platform::WorkerLimit alone(1);
    ASSERT_EQ(run(fine), 0U);
    // Compares for exact equality, without a tolerance: how the work is divided must not change
    // even the last bit.
    EXPECT_TRUE(result().values == grid.values);
}

TEST_F(Interp, TheGridTellsHowItWasMade) {
    // The lower x bound of 100 must come out as 0, so that the bounds take in the origin; the y
    // bounds already do. The long numbers would lose digits if written with six.
    write(randomPoints(50, field), "CoordSys NonEarth Units \"m\" Bounds (100, -1234564) (1234564.5, 7000000)");
    // The notes tell what was used: a display radius of 40 is cut to the search radius of 30, and
    // 150 is split into a factor of 50 and the furthest point.
    ASSERT_EQ(run({.displayRadius = 40, .multiplier = 150}), 0U);
    EXPECT_THAT(notesOf(result()),
                ElementsAre("Creation Method=Inverse Distance Weighting (3.5)", "Source File=wells.tab",
                            "Z_Column=depth", "Cell Size=4", "Search Radius=30", "Exponent=2", "Display Radius=30",
                            "Orientation=0", "Radius Multipier=50", "Distance weighting based on=Furthest Point",
                            "Min. Points=1", "Max. Points=8", "Number Of Zones=1", "Date=?", "Created By=?"));
    const gridfile::OpenGrid grid(output());
    EXPECT_STREQ(grid->description, "Depth of wells");
    EXPECT_STREQ(grid->surface->zUnits, "feet");
    // The units of the values come from the source's column, not from the metres of the
    // coordinates.
    EXPECT_EQ(grid->surface->valueKind, gridfile::GridUnitCode::Feet);
    EXPECT_THAT(grid->coordSys, testing::EndsWith("Bounds ( 0, -1234564 ) ( 1234564.5, 7000000 )"));
}

TEST(ClauseTexts, WhatIsNotUnderstoodStays) {
    // A clause without bounds, one that breaks off and one of an earth projection: all must come
    // back unchanged.
    for (const std::string clause : {"CoordSys NonEarth Units \"m\"", "CoordSys NonEarth Units \"m\" Bounds (1, 2) (3",
                                     "CoordSys Earth Projection 1, 0 Bounds (1, 2) (3, 4)"}) {
        EXPECT_EQ(withOriginInBounds(clause), clause);
    }
    // The name may contain a space, so it ends at the closing quote.
    EXPECT_EQ(QuotedUnitName("CoordSys NonEarth Units \"survey ft\" Bounds"), "survey ft");
    EXPECT_EQ(QuotedUnitName(longitudeLatitude), "degree");
    // Degrees have no code of their own, which is why callers keep the name beside the code.
    EXPECT_EQ(UnitCodeFromAbbrev("degree"), gridfile::GridUnitCode::UserDefined);
}

TEST_F(Interp, RectangularInterpolationKeepsAPlaneWhereAllQuadrantsHaveAPoint) {
    Points points = randomPoints(150, {{0, 0}, {100, 80}});
    const auto plane = [](Point2 place) { return 3 + 0.5 * place.x - 0.25 * place.y; };
    for (spatial::PointRecord& point : points) point.value = static_cast<float>(plane(placeOf(point)));
    ASSERT_EQ(luRectangularInterpolation(write(points), output(), 2, 20, nullptr), 0U);
    const auto expected = [&](Point2 node) {
        unsigned quadrants = 0;
        for (const Near& near : pointsAround(points, node, 20)) {
            // One bit for each quadrant, from west and south as 1 and 2; 15 means that all four
            // have a point. A point level with the node counts as east or north.
            quadrants |= 1U << ((near.point.x < node.x) + 2 * (near.point.y < node.y));
        }
        return quadrants == 15 ? NodeValue(plane(node)) : std::nullopt;
    };
    // The points store floats, so the plane is met nearly and not exactly.
    expectNodes(result(), expected, 1e-5);
}

TEST_F(Interp, RectangularInterpolationIsBilinearInARectangle) {
    ASSERT_EQ(
        luRectangularInterpolation(write({{0, 0, 0}, {8, 0, 0}, {0, 4, 0}, {8, 4, 32}}), output(), 1, 20, nullptr), 0U);
    // The four corners fit x * y, with 32 at (8, 4), so (2, 3) gives 6. Nodes on x = 0 or y = 0
    // have no point to the west or south and stay null, while the far edges have all four
    // quadrants.
    expectNodes(result(),
                [](Point2 node) { return node.x > 0 && node.y > 0 ? NodeValue(node.x * node.y) : std::nullopt; });
}

TEST_F(Interp, HuffSharesAgreeWithTheSlowWay) {
    struct Case {
        bool geographic;
        int distanceKind;
        int site;
    };
    for (const auto [geographic, distanceKind, site] :
         {Case{false, 1, 0}, {false, 0, 7}, {true, 1, 20}, {true, 0, 0}}) {
        // The sites in degrees lie on both sides of longitude 180, with longitudes running on to
        // 190.
        const Points sites = randomPoints(20, geographic ? geometry::Box{{170, 50}, {190, 60}} : field);
        const geometry::Metric metric{geographic ? sphereOf(sites) : 0, distanceKind == 0};
        // In metres even for degrees, whereas the cell size of 1 is in degrees then.
        const double radius = geographic ? 700000 : 60;
        write(sites, geographic ? longitudeLatitude : testgrids::planeInMetres);
        ASSERT_EQ(luHuffModel(input(), output(), geographic ? 1 : 4, radius, 1.5, radius / 3, distanceKind, 0.8, site,
                              nullptr),
                  0U);
        expectNodes(result(), [&](Point2 node) -> NodeValue {
            const std::vector<Near> all = pointsAround(sites, node, radius, metric);
            if (all.empty() || all[0].distance > radius / 3) return std::nullopt;
            double sum = 0;
            double share = 0;
            for (const Near& near : all) {
                const double pull = std::pow(near.point.value, 0.8) / std::pow(near.distance, 1.5);
                sum += pull;
                // The total takes all sites, the share just the chosen one, or the strongest if
                // none is chosen.
                if (site == 0 || near.number == std::size_t(site)) share = std::max(share, pull);
            }
            // A chosen site out of reach leaves the node null, although other sites are near.
            return share > 0 ? NodeValue(share / sum) : std::nullopt;
        });
        EXPECT_EQ(result().header.zmax, 1);
    }
}

TEST_F(Interp, AHuffNodeOnASiteBelongsToThatSite) {
    ASSERT_EQ(luHuffModel(write({{0, 0, 5}, {10, 0, 5}}), output(), 1, 50, 2, 5, 1, 1, 2, nullptr), 0U);
    const testgrids::GridContent grid = result();
    // On a site the distance is 0 and its pull has no limit, so it takes all. For site 2 that
    // makes the node on site 1 exactly 0 and not null, the middle one half, and its own node 1.
    for (const auto& [x, share] : {std::pair{0.0, 0.0}, {5, 0.5}, {10, 1}}) {
        const gridfile::NodeIndex node = grid.lattice.nodeAt(x, 0).value();
        EXPECT_NEAR(grid.at(node.row, node.column), share, grid.step);
    }
    EXPECT_EQ(grid.metadataValue("\\Lu\\Huff Solution"), "Probable Trade Area for Point 2");
}

TEST_F(Interp, ProfilesAgreeWithTheSlowWay) {
    const Points inPlane = randomPoints(40, field);
    // At latitude 50 this is about 100 by 78 metres, nearly the size of `field`, so the same radii
    // suit both sets.
    const Points onSphere = randomPoints(40, {{8, 50}, {8.0014, 50.0007}});
    // In the last two cases the curves meet at 0 or 1, so one arc has no height. The engine
    // returns 0 for it; the model gets there by an infinite exponent, which makes the power 0
    // before the multiplication by 0.
    for (Profiler c : std::initializer_list<Profiler>{{},
                                                      {.exclusion = 6, .distanceKind = 0},
                                                      {.minPoints = 1, .maxPoints = 1, .decay = {0.5, 0.5, 0}},
                                                      {.maxPoints = 5, .exclusion = 9, .decay = {0.5, 0.5, 0}},
                                                      {.exclusion = 3, .decay = {0.5, 1, -1}, .rise = {0.3, 0, 2}},
                                                      {.exclusion = 3, .decay = {0.5, 0, -1}, .rise = {0.3, 1, 2}}}) {
        for (const bool sum : {false, true}) {
            write(inPlane);
            c.cellSize = 5;
            ASSERT_EQ(run(c, sum), 0U);
            expectNodes(result(), [&](Point2 node) { return c.slowly(inPlane, node, 0, sum); });
            write(onSphere, longitudeLatitude);
            c.cellSize = 0.0001;
            ASSERT_EQ(run(c, sum), 0U);
            expectNodes(result(), [&](Point2 node) { return c.slowly(onSphere, node, sphereOf(onSphere), sum); });
        }
    }
    // The last run was a sum in degrees, so the file still holds that grid.
    EXPECT_STREQ(gridfile::OpenGrid(output())->surface->zUnits, "degree");
}

TEST_F(Interp, KernelDensityIsPerUnitOfAreaWhateverTheCoordinates) {
    struct Case {
        const char* coordSys;
        double metresPerUnit;
        int kernelPower;
    };
    // Close to the equator, where a circle of degrees is nearly round on the ground, so a single
    // length per degree is enough for the expected area.
    const Points points = randomPoints(80, {{-0.5, -0.5}, {0.5, 0.5}});
    for (const Case& c : {Case{testgrids::planeInMetres, 1, 0},
                          {"CoordSys NonEarth Units \"ft\" Bounds (-9, -9) (9, 9)", 0.3048, 1},
                          {longitudeLatitude, 6370997 * pi / 180, 0}}) {
        ASSERT_EQ(
            luKernelSmoothing(write(points, c.coordSys), output(), 0.05, 0.2, 3, 2, 1000, 5, c.kernelPower, nullptr),
            0U);
        // The circle in acres, worked out from metres: with metres as units 0.1257 square metres
        // make 0.0000311 acres.
        const double acres = pi * std::pow(0.2 * c.metresPerUnit, 2) / 4046.87261;
        const testgrids::GridContent grid = result();
        const auto expected = [&](Point2 node) {
            const std::vector<Near> all = pointsAround(points, node, 0.2);
            double total = 0;
            for (const Near& near : all) {
                const double u = near.distance / 0.2;
                // The factor 3 makes the biweight kernel add up to the area of its circle, so that
                // after the division a point contributes its own value in total.
                total += near.point.value * (c.kernelPower ? std::pow(1 - u, 3) : 3 * std::pow(1 - u * u, 2));
            }
            return all.size() >= 2 ? NodeValue(total / acres) : std::nullopt;
        };
        expectNodes(grid, expected, grid.step);
        EXPECT_EQ(grid.header.zUnits, "Per Acre");
        EXPECT_EQ(grid.header.valueKind, gridfile::GridUnitCode::UserDefined) << "the points' values are lengths";
    }
}

TEST_F(Interp, BadArgumentsAreRefusedWithTheirStatus) {
    write(randomPoints(30, field));
    // A case changes one setting of a valid run, so the status can be due to that alone. A display
    // radius of 3 is below the cell size of 4, and 9 points at least are more than 8 at most. A
    // hundred sectors are allowed, but 30 points cannot fill them.
    for (const auto& [c, status] : std::initializer_list<std::pair<InverseDistance, LuErrorCode>>{
             {{.cellSize = 0}, status::badCellSize},
             {{.cellSize = nan}, status::badCellSize},
             {{.cellSize = 70}, status::badCellSize},
             {{.searchRadius = 2000}, status::badSearchRadius},
             {{.searchRadius = nan}, status::badSearchRadius},
             {{.exponent = 0.9}, status::outOfRange},
             {{.displayRadius = 3}, status::outOfRange},
             {{.orientation = 361}, status::outOfRange},
             {{.multiplier = nan}, status::outOfRange},
             {{.minPoints = 9}, status::outOfRange},
             {{.sectors = 0}, status::outOfRange},
             {{.sectors = 101}, status::outOfRange},
             {{.sectors = 100}, status::nothingInterpolated}}) {
        EXPECT_EQ(run(c), status);
        // The status must be both returned and kept for a later question.
        EXPECT_EQ(platform::lastError(), status);
    }
    // An exclusion radius of 40 equals the search radius and leaves no band; a decay may not rise,
    // nor may a curve go above 1.
    for (const auto& [c, status] :
         std::initializer_list<std::pair<Profiler, LuErrorCode>>{{{.cellSize = 0}, status::badCellSize},
                                                                 {{.exclusion = 40}, status::badSearchRadius},
                                                                 {{.exclusion = -1}, status::badSearchRadius},
                                                                 {{.displayRadius = nan}, status::outOfRange},
                                                                 {{.distanceKind = 2}, status::outOfRange},
                                                                 {{.decay = {0.5, 0.5, 1}}, status::outOfRange},
                                                                 {{.rise = {0.5, 1.5, 1}}, status::outOfRange}}) {
        EXPECT_EQ(run(c, false), status);
        EXPECT_EQ(run(c, true), status);
    }
    // Site 31 of 30.
    EXPECT_EQ(luHuffModel(input(), output(), 4, 50, 2, 10, 1, 1, 31, nullptr), status::outOfRange);
    EXPECT_EQ(luKernelSmoothing(input(), output(), 0, 10, 2, 1, 5, 0, 0, nullptr), status::badCellSize);
    EXPECT_EQ(luRectangularInterpolation(nullptr, output(), 4, 50, nullptr), status::outOfRange);
    // No run has succeeded so far, so the output does not exist and cannot be opened as a source.
    EXPECT_EQ(luRectangularInterpolation(output(), output(), 4, 50, nullptr), status::cannotOpen);
    EXPECT_EQ(luRectangularInterpolation(input(), folder.path("no/such.tab").c_str(), 4, 50, nullptr),
              status::outputNotWritable);
    // Two points cannot surround a node on all four sides, so no node gets a value and no grid is
    // made.
    EXPECT_EQ(luRectangularInterpolation(write({{0, 0, 1}, {50, 0, 2}}), output(), 4, 50, nullptr),
              status::nothingInterpolated);
    EXPECT_EQ(luHuffModel(write({{0, 0, 1}, {9, 9, -1}}), output(), 4, 50, 2, 10, 1, 1, 0, nullptr),
              status::negativeWeights);
    // After all these refusals the folder holds the points and nothing else, neither a grid nor a
    // part of one.
    EXPECT_THAT(folder.names(), ElementsAre("points.tmp"));
}

TEST_F(Interp, ACancelOrAFullDiskLeavesTheFolderAsItWas) {
    write(randomPoints(200, field));
    // The callback is handed straight to the engine, so the helper decides when the run is broken
    // off.
    expectFailuresToLeaveNoTrace([&](ProgressCallback progress) { return run({.cellSize = 0.5}, progress); },
                                 status::cancelled);
}

TEST_F(Interp, WhatIsSavedInTheGridsPlaceMeanwhileStays) {
    write(randomPoints(200, field));
    expectWhatIsSavedMeanwhileToStay([&](ProgressCallback progress) { return run({}, progress); });
}

TEST_F(Interp, NoGridTakesThePlaceOfTheSource) {
    enginetest::nameSource(folder, write(randomPoints(30, field)));
    enginetest::expectSourceToStay(
        folder,
        [&](const std::string& output) {
            // Writes to the path that the helper gives and not to `output()`, since that path may
            // be the source under another spelling.
            return luInvDistWeighting(input(), output.c_str(), 4, 50, 2, 10, 0, 1, 1, 8, 1, nullptr);
        },
        enginetest::spellingsOfSource, "wells_1.tab");
}

TEST_F(Interp, IsFoundByPlainNames) {
    const platform::Module library = platform::loadModule("luInterp.dll");
    // A function is exported under two names, the plain one and one ending in StdCall, and both
    // must be found.
    for (const std::string name :
         {"luInvDistWeighting", "luHuffModel", "luLocationProfiler", "luLocationProfilerSum", "luKernelSmoothing"}) {
        EXPECT_TRUE(library.proc<void()>(name.c_str()) && library.proc<void()>((name + "StdCall").c_str())) << name;
    }
    // The type comes from the header's declaration. Calling through the pointer shows more than
    // finding the name does: the arguments must arrive as declared.
    auto* const rectangular = library.proc<decltype(luRectangularInterpolation)>("luRectangularInterpolationStdCall");
    EXPECT_EQ(rectangular(write(randomPoints(30, field)), output(), 4, 50, nullptr), 0U);
}

}  // namespace
}  // namespace interp
