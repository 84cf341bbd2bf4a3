#include "engines/geometry/ring.h"
#include "engines/natneigh/tests/gridding_fixture.h"
#include "platform/parallel.h"

namespace natneigh {
namespace {

using geometry::Ring;
using Surfaces = GriddingFixture;

/// What remains of a convex ring that is nearer to one place than to another.
Ring nearerTo(Point2 site, Point2 rival, const Ring& ring) {
    const auto excess = [&](Point2 corner) { return squaredDistance(corner, site) - squaredDistance(corner, rival); };
    Ring rest;
    for (std::size_t i = 0; i < ring.size(); ++i) {
        const Point2 a = ring[i];
        const Point2 b = ring[(i + 1) % ring.size()];
        if (excess(a) <= 0) rest.push_back(a);
        if (excess(a) * excess(b) < 0) rest.push_back(a + excess(a) / (excess(a) - excess(b)) * (b - a));
    }
    return rest;
}

Ring cellOf(Point2 site, const Points& rivals, Ring ring = {{-500, -500}, {-500, 500}, {500, 500}, {500, -500}}) {
    for (const Point2 rival : rivals) ring = nearerTo(site, rival, ring);
    return ring;
}

bool isNear(const Ring& cell, const Point2 centre, double reach) {
    return std::ranges::all_of(cell, [&](Point2 corner) { return squaredDistance(corner, centre) < reach * reach; });
}

/// The whole method by cutting polygons with half-planes: no mesh, no circles. It knows no ghosts, so it holds inside,
/// and the slopes of the outermost points are not numbers.
class SlowSurface {
public:
    SlowSurface(const Points& places, const NatNeighParams& params) : places_(places), params_(params) {
        for (const Point2 place : places)
            gradients_.push_back(params.solutionMethod == 2 ? gradientAt(place) : Point2{0, 0});
    }

    double valueAt(Point2 node) const {
        const Point2 owner = std::ranges::min(places_, {}, [&](Point2 place) { return squaredDistance(place, node); });
        const bool isOnOwner = Box{owner, owner}.grownBy(params_.cellSize / 100).contains(node);
        if (isOnOwner || params_.solutionMethod == SolutionMethod::Constant) return rough(owner);

        const Ring cell = cellOf(node, places_);
        const double nearness = params_.skewness == 1 ? 0 : 1 - shareOfWay(owner, node);
        double weights = 0;
        double sum = 0;
        for (std::size_t i = 0; i < places_.size(); ++i) {
            double weight = clockwiseArea(cellOf(places_[i], places_, cell)) / clockwiseArea(cell);
            if (weight == 0) continue;
            if (params_.hermitianSmoothing == 1) weight = (3 - 2 * weight) * weight * weight;
            if (places_[i] == owner && params_.skewness > 1) weight *= 1 + nearness * (params_.skewness - 1);
            if (places_[i] != owner && params_.skewness < 1) weight *= 1 + nearness * (1 / params_.skewness - 1);
            weights += weight;
            sum += weight * (rough(places_[i]) + dot(gradients_[i], node - places_[i]));
        }
        return sum / weights;
    }

private:
    double shareOfWay(Point2 owner, Point2 node) const {
        double inside = 1;
        double outside = 1e6;
        for (int step = 0; step < 50; ++step) {
            const double middle = (inside + outside) / 2;
            const Point2 probe = owner + middle * (node - owner);
            const bool isOwned =
                std::ranges::min(places_, {}, [&](Point2 p) { return squaredDistance(p, probe); }) == owner;
            (isOwned ? inside : outside) = middle;
        }
        return 1 / inside;
    }

    /// Each corner of a cell is as far from two neighbours as from the point; those three make a triangle.
    Point2 gradientAt(Point2 place) const {
        const Ring cell = cellOf(place, places_);
        if (!isNear(cell, place, 100)) return {NAN, NAN};
        std::vector<std::pair<Point2, double>> facets;
        Points neighbours;
        for (const Point2 corner : cell) {
            Points near = places_;
            std::erase(near, place);
            std::ranges::sort(near, {}, [&](Point2 other) { return squaredDistance(other, corner); });
            const Point2 a = near[0] - place;
            const Point2 b = near[1] - place;
            const Point2 normal = (rough(near[0]) - rough(place)) * b - (rough(near[1]) - rough(place)) * a;
            facets.emplace_back(1 / cross(a, b) * Point2{normal.y, -normal.x}, std::sqrt(dot(a + b, a + b)) / 3);
            neighbours.insert(neighbours.end(), {near[0], near[1]});
        }
        const double reach =
            params_.slopeWeight * std::ranges::max(facets, {}, [](auto facet) { return facet.second; }).second;
        Point2 sum{0, 0};
        double weights = 0;
        for (const auto& [gradient, distance] : facets) {
            const double weight = reach == 0 ? 1 : std::pow(1 - distance / reach, params_.slopeExponent);
            sum = sum + weight * gradient;
            weights += weight;
        }
        const Point2 mean = 1 / weights * sum;
        return params_.restrictOvershoot == 1 ? allowedShare(mean, place, cell, neighbours) * mean : mean;
    }

    static double allowedShare(Point2 gradient, Point2 place, const Ring& cell, const Points& neighbours) {
        const auto [lowest, highest] = std::ranges::minmax(neighbours, {}, rough);
        if (rough(lowest) >= rough(place) || rough(highest) <= rough(place)) return 0;
        double share = 1;
        for (const Point2 neighbour : neighbours) {
            const auto limitAt = [&](Point2 spot) {
                const double ratio = (rough(neighbour) - rough(place)) / dot(gradient, spot - place);
                if (ratio > 0) share = std::min(share, ratio);
            };
            limitAt(0.5 * (place + neighbour));
            for (std::size_t i = 0; i < cell.size(); ++i) {
                const Point2 a = cell[i];
                const Point2 b = cell[(i + 1) % cell.size()];
                const double sideOfA = cross(neighbour - place, a - place);
                const double sideOfB = cross(neighbour - place, b - place);
                const bool passesBetween = cross(b - a, place - a) * cross(b - a, neighbour - a) <= 0;
                if (sideOfA * sideOfB <= 0 || (passesBetween && std::abs(sideOfA) < std::abs(sideOfB))) limitAt(a);
                if (sideOfA * sideOfB <= 0 || (passesBetween && std::abs(sideOfA) > std::abs(sideOfB))) limitAt(b);
            }
        }
        return share;
    }

    Points places_;
    NatNeighParams params_;
    Points gradients_;
};

TEST_F(Surfaces, AgreeWithAreasCutFromPolygons) {
    const NatNeighParams cases[] = {
        {.solutionMethod = 0},
        {},
        {.hermitianSmoothing = 1},
        {.skewness = 7},
        {.skewness = 0.2, .hermitianSmoothing = 1},
        {.solutionMethod = 2},
        {.solutionMethod = 2, .slopeWeight = 0, .slopeExponent = 0},
        {.solutionMethod = 2, .slopeWeight = 1.5, .slopeExponent = 4, .restrictOvershoot = 1},
    };
    unsigned seed = 0;
    for (NatNeighParams params : cases) {
        SCOPED_TRACE(++seed);
        params.hullMargin = 100;
        params.cellSize = 0.75;
        const Points places = joined(placed(scattered(80, seed), 20, {-10, -10}), jittered(placed(polar(16), 16), 0.1));
        const GridContent grid = gridOf(sampled(places, rough), params);
        const SlowSurface slow(places, params);
        const auto [lowest, highest] = std::ranges::minmax(places, {}, rough);
        int compared = 0;
        forEachNode(grid, [&](Point2 node, std::optional<double> value) {
            if (dot(node, node) > 49) return;
            double expected = slow.valueAt(node);
            if (std::isnan(expected)) return;
            ++compared;
            if (params.restrictOvershoot == 1) expected = std::clamp(expected, rough(lowest), rough(highest));
            ASSERT_NEAR(value.value(), expected, grid.step + 1e-3) << node.x << " " << node.y;
        });
        EXPECT_GT(compared, 250);
    }
}

TEST_F(Surfaces, APlaneStaysAPlane) {
    const Point2 origin{500'000, 5'000'000};
    const auto plane = [&](Point2 place) { return 1012 + dot(place - origin, {0.004, -0.006}); };
    const Points frame = placed(lattice(11, 11), 10);
    const Points sets[] = {
        frame,
        jittered(frame, 1e-9),
        joined(frame, frame),
        joined(frame, placed(scattered(3000), 100)),
        joined(frame, placed(polar(720, 3), 1.5, {55, 55})),
    };
    for (const Points& places : sets) {
        SCOPED_TRACE(places.size());
        const GridContent grid = gridOf(sampled(placed(places, 1, origin), plane), {.hullMargin = 5, .cellSize = 1.25});
        forEachNode(grid, [&](Point2 node, std::optional<double> value) {
            if (!Box{{10, 10}, {90, 90}}.contains(node - origin)) return;
            ASSERT_NEAR(value.value(), plane(node), 3e-4);
        });
    }
}

TEST_F(Surfaces, SlopesCarryAPlaneIntoTheMarginEvenFromATightCluster) {
    const auto plane = [](Point2 place) { return 2 * place.x - 3 * place.y; };
    // On multiples of a power of two, so that single precision leaves the values on the plane.
    const Points places =
        joined(placed(lattice(60, 60), 1.0 / 1024, {16, 16}), placed(lattice(5, 5), 16, {-0.5, -0.5}));
    const GridContent grid = gridOf(sampled(places, plane), {.hullMargin = 6, .cellSize = 1.3, .solutionMethod = 2});
    forEachNode(grid, [&](Point2 node, std::optional<double> value) {
        if (Box{{-4, -4}, {67, 67}}.contains(node)) {
            ASSERT_NEAR(value.value(), plane(node), 0.1);
        }
    });
}

TEST_F(Surfaces, PassThroughTheirPointsAndHaveNoSteps) {
    Points places = placed(scattered(12), 400);
    for (Point2& place : places) place = {std::round(place.x / 20) * 20, std::round(place.y / 20) * 20};
    const NatNeighParams cases[] = {
        {}, {.skewness = 3, .hermitianSmoothing = 1}, {.solutionMethod = 2, .skewness = 0.5}};
    for (NatNeighParams params : cases) {
        params.hullMargin = 40;
        std::vector<double> largestSteps;
        for (const double cellSize : {4.0, 1.0}) {
            params.cellSize = cellSize;
            const GridContent grid = gridOf(sampled(places, rough), params);
            for (const Point2 place : places) {
                const auto [row, column] = grid.lattice.nodeAt(place.x, place.y).value();
                EXPECT_NEAR(grid.at(row, column), rough(place), grid.step);
            }
            double& largest = largestSteps.emplace_back(0);
            std::optional<double> before;
            forEachNode(grid, [&](Point2, std::optional<double> value) {
                if (before && value) largest = std::max(largest, std::abs(*value - *before));
                before = value;
            });
        }
        // A step in the surface would not shrink with the cells.
        EXPECT_LT(largestSteps[1], 0.5 * largestSteps[0]);
    }
}

TEST_F(Surfaces, OvershootOnlyWhereAllowed) {
    const Records cliff = sampled(placed(scattered(200), 100), [](Point2 place) { return place.x < 50 ? -5 : -1; });
    for (const std::int16_t restricted : {0, 1}) {
        const GridContent grid =
            gridOf(cliff, {.hullMargin = 5, .cellSize = 1, .solutionMethod = 2, .restrictOvershoot = restricted});
        bool overshoots = false;
        forEachNode(grid, [&](Point2, auto value) { overshoots |= value && (*value < -5 || *value > -1); });
        EXPECT_EQ(overshoots, restricted == 0);
    }
}

TEST_F(Surfaces, EqualPointsCountOnceWithTheirMean) {
    const GridContent grid = gridOf({{0, 0, 1}, {0, 0, 2}, {0, 0, 9}, {10, 0, 0}, {0, 10, 20}},
                                    {.hullMargin = 2, .cellSize = 1, .solutionMethod = 2});
    const auto [row, column] = grid.lattice.nodeAt(0, 0).value();
    EXPECT_NEAR(grid.at(row, column), 4, grid.step);
}

TEST_F(Surfaces, EqualValuesGiveALevelGrid) {
    for (const double level : {-7.0, 0.0, 1000.0}) {
        const GridContent grid = gridOf(sampled(scattered(30), [&](Point2) { return level; }),
                                        {.hullMargin = 0.1, .cellSize = 0.1, .solutionMethod = 2});
        EXPECT_NEAR(grid.step * 65534, 2e-5 * std::max(std::abs(level), 1.0), 1e-7 * std::max(std::abs(level), 1.0));
        forEachNode(grid, [&](Point2, auto value) { ASSERT_FLOAT_EQ(value.value_or(level) + 1, level + 1); });
    }
}

TEST_F(Surfaces, AreTheSameOnOneThread) {
    const Records records = sampled(joined(scattered(3000), placed(lattice(11, 11), 0.1)), rough);
    const NatNeighParams params{.hullMargin = 0.05, .cellSize = 0.005, .solutionMethod = 2, .restrictOvershoot = 1};
    const GridContent grid = gridOf(records, params);
    const platform::WorkerLimit one(1);
    EXPECT_TRUE(gridOf(records, params).values == grid.values);
}

TEST_F(Surfaces, DirectionsTurnTheShortWayRound) {
    const auto windAt = [](double x) { return std::fmod(340 + x, 360); };
    Records records = sampled(placed(lattice(9, 9), 5), [&](Point2 place) { return windAt(place.x); });
    records.push_back({20, 20, 352});
    records.push_back({20, 20, 8});
    for (const double distance : {0.0, 0.1}) {
        for (const std::int16_t method : {SolutionMethod::Linear, SolutionMethod::Slope}) {
            writePoints(records);
            turnValuesIntoDirections();
            ASSERT_EQ(luComplexAggregationVarA(withPaths({.aggregationDistance = distance})), 0U);
            ASSERT_EQ(interpolate({.hullMargin = 1, .cellSize = 1, .solutionMethod = method}), 0U);
            forEachNode(testgrids::readGrid(outputPath), [&](Point2 node, std::optional<double> value) {
                if (!Box{{5, 5}, {35, 35}}.contains(node)) return;
                ASSERT_NEAR(fromNorth(value.value() - windAt(node.x)), 0, 0.2) << node.x;
            });
        }
    }
}

}  // namespace
}  // namespace natneigh
