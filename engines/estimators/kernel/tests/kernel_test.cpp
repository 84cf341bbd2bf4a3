/*
 * Compares the kernel smoothing and custom estimator engines with plain reference calculations
 * that visit each point for each node. A Scene holds points with the metric and settings to use,
 * and finds neighbours by measuring and sorting; SlowSmoothing builds density, variance and bias
 * fields from them on the lattice of the grid the engine has just written. The smoothing fields
 * are rescaled to 0 to 1 before they are compared, so constant factors drop out. Further tests
 * cover the units and notes of the grids, refused arguments, interrupted runs, protection of the
 * source file, and the functions for a single place.
 */
#include <gmock/gmock.h>

#include <algorithm>
#include <numbers>
#include <numeric>

#include "engines/estimators/kernel/luKernel.h"
#include "engines/estimators/status.h"
#include "engines/estimators/tests/point_runs.h"
#include "engines/geometry/search/metric.h"
#include "engines/geometry/tests/source_guard.h"
#include "gridfile/format/cell_interpolation.h"
#include "platform/module.h"

namespace kernel {
namespace {

namespace status = estimators::status;
using estimators::expectNodes;
using estimators::NodeValue;
using estimators::Point2;
using estimators::Points;
using std::numbers::pi;
using testing::ElementsAre;

struct Scene {
    Points points;
    const char* coordSys;
    geometry::Metric metric;
    double cellSize;
    double radius;

    /// Distances and point numbers, the nearest first; none when there are too few.
    std::vector<std::pair<double, std::size_t>> neighbours(Point2 node, int mode, std::size_t least,
                                                           std::size_t most) const {
        // Pairs sort by distance and then by point number, which makes the order of equally near
        // points definite.
        std::vector<std::pair<double, std::size_t>> all;
        for (std::size_t i = 0; i < points.size(); ++i) {
            const double distance = metric.distance(node, estimators::placeOf(points[i]));
            // The radius is exclusive, as in luSelectPoints: a point exactly at reach() is no
            // neighbour.
            if (mode == NearestNeighbours || distance < reach()) all.emplace_back(distance, i);
        }
        std::sort(all.begin(), all.end());
        if (mode == NearestNeighbours) {
            // All points as far away as the last one wanted stay, so more than `most` can be
            // returned. The index needs at least `most` points in the scene; `least` plays no part
            // in this mode.
            std::erase_if(all, [last = all[most - 1].first](const auto& other) { return other.first > last; });
        } else if (all.size() < least) {
            all.clear();
        }
        return all;
    }

    // On the sphere the radius is given in degrees while distances come in the unit of the
    // sphere's radius, so it is turned into an arc length: 0.3 degrees on 6367444.65705 is about
    // 33340.
    double reach() const { return metric.onSphere() ? radius * pi / 180 * metric.sphereRadius : radius; }
};

std::vector<Scene> scenes() {
    // The first and last scenes are measured in the plane, the middle one on a sphere. The last
    // has the same coordinate system text as the middle one, so the choice of metric has to come
    // from the coordinates too.
    return {{estimators::randomPoints(120, {{500000, 6200000}, {500005, 6200004}}, -5, 10),
             testgrids::planeInMetres,
             {},
             0.2,
             0.6},
            {estimators::randomPoints(90, {{10, 60}, {14, 62}}, 1000000, 1000010),
             estimators::longitudeLatitude,
             {6367444.65705},
             0.15,
             0.3},
            // Metres, taken for degrees where a file doesn't name its system.
            {estimators::randomPoints(100, {{500000, 6200000}, {501000, 6200800}}, -5, 10),
             estimators::longitudeLatitude,
             {},
             40,
             120}};
}

// Takes u, the distance as a share of the bandwidth, which callers keep between 0 and 1; beyond 1
// the triangular value would turn negative. The shape indexes the array and must be 0 to 5. Each
// shape but the Gaussian has a volume of 1 over the unit disc; the Gaussian reaches 1 only over
// the whole plane, so cutting it at u = 1 leaves about 0.39.
double kernelAt(int shape, double u) {
    const double bell = 1 - u * u;
    return std::array{
               1.0, std::exp(-u * u / 2) / 2, 3 * (1 - u), 2 * bell, 3 * bell * bell, 4 * bell * bell * bell}[shape] /
           pi;
}

using Field = std::vector<NodeValue>;  ///< row after row from the north

// Empty nodes leave both bounds alone and stay empty. The field needs two different values, or the
// division is by zero. Values 2, empty, 6 and 4 become 0, empty, 1 and 0.5.
Field rescaled(Field field) {
    double low = INFINITY;
    double high = -INFINITY;
    for (const NodeValue& value : field) {
        low = std::min(low, value.value_or(low));
        high = std::max(high, value.value_or(high));
    }
    for (NodeValue& value : field) {
        if (value) value = (*value - low) / (high - low);
    }
    return field;
}

/// Kernel smoothing, node by node and point by point.
struct SlowSmoothing {
    const Scene& scene;
    gridfile::Lattice lattice;
    int mode;
    int shape;
    int weightMode;

    // The limits 2 and 9 must match those the tests hand to the engine. A radius search ignores
    // the 9, which is why a test with another maximum can use this too.
    auto neighboursAt(int row, int column) const {
        return scene.neighbours({lattice.x(column), lattice.y(row)}, mode, 2, 9);
    }

    // With nearest neighbours the bandwidth changes from node to node: it is the distance of the
    // farthest neighbour, ties included. In that mode the list is never empty for these scenes, so
    // back() is valid.
    double bandwidthAt(int row, int column) const {
        return mode == RadiusSearch ? scene.reach() : neighboursAt(row, column).back().first;
    }

    // Indices beyond the edge are moved to the nearest edge node, so differences taken across an
    // edge come out as 0.
    NodeValue at(const Field& field, int row, int column) const {
        return field[std::clamp(row, 0, lattice.nrows - 1) * lattice.ncols + std::clamp(column, 0, lattice.ncols - 1)];
    }

    Field map(const std::function<NodeValue(int row, int column)>& valueAt) const {
        Field field;
        for (std::size_t i = 0; i < lattice.cellCount(); ++i)
            field.push_back(valueAt(int(i) / lattice.ncols, int(i) % lattice.ncols));
        return field;
    }

    // Interpolates the pilot field at a point, with -1 meaning that there is no usable value. At
    // least three of the four surrounding nodes must have one; density() then leaves that point's
    // bandwidth unchanged.
    double pilotAt(const Field& pilot, const spatial::PointRecord& point) const {
        gridfile::CellNode place{(point.x - lattice.xmin) / scene.cellSize, (point.y - lattice.ymin) / scene.cellSize};
        std::vector<gridfile::CellNode> corners;
        for (const auto& [east, north] : {std::pair{0, 1}, {1, 1}, {0, 0}, {1, 0}}) {
            // Place counts cells from the south, rows count from the north. With 21 rows and
            // place.y = 0.25, the southern corners are in row 20 and the northern ones in row 19.
            const NodeValue value = at(pilot, lattice.nrows - 1 - int(place.y) - north, int(place.x) + east);
            corners.push_back(
                {std::floor(place.x) + east, std::floor(place.y) + north, value.value_or(0), value.has_value()});
        }
        gridfile::InterpolateCellValue(place, corners[0], corners[1], corners[2], corners[3]);
        return place.valid && std::ranges::count(corners, 1, &gridfile::CellNode::valid) >= 3 ? place.z : -1;
    }

    // Without a pilot each point keeps the bandwidth of the node. With one, points where the pilot
    // is high get narrower kernels and points where it is low get wider ones. The pilot is looked
    // up again for each use, which is slow but keeps the calculation plain.
    Field density(const Field* pilot = nullptr, double exponent = 0) const {
        return map([&](int row, int column) {
            const auto neighbours = neighboursAt(row, column);
            const auto pilotOf = [&](std::size_t point) { return pilot ? pilotAt(*pilot, scene.points[point]) : -1; };
            double product = 1;
            int factors = 0;
            // The geometric mean is taken over this node's neighbours with a positive pilot, not
            // over the whole field, so one point can have different factors at different nodes.
            for (const auto& [distance, point] : neighbours) {
                if (pilotOf(point) > 0) product *= pilotOf(point), ++factors;
            }
            const double h = bandwidthAt(row, column);
            double sum = 0;
            for (const auto& [distance, point] : neighbours) {
                // Pilots of 0.2 and 0.8 have the geometric mean 0.4. With the exponent 0.5 their
                // factors are 0.5 to the power -0.5, about 1.41, and 2 to the power -0.5, about
                // 0.71. The root is safe from a factor count of 0, since a positive pilot has been
                // counted above.
                const double factor =
                    pilotOf(point) > 0 ? std::pow(pilotOf(point) / std::pow(product, 1.0 / factors), -exponent) : 1;
                const double weight = weightMode == 1 ? std::abs(scene.points[point].value) : 1;
                // The edge belongs to the kernel. Otherwise the farthest of the nearest
                // neighbours, whose distance is the bandwidth itself, would be lost to the unit
                // kernel. Dividing by the squared factor keeps the volume of a widened or narrowed
                // kernel the same.
                if (distance <= factor * h)
                    sum += kernelAt(shape, distance / (factor * h)) * weight / (factor * factor);
            }
            return sum > 0 ? NodeValue(sum / (pi * h * h)) : std::nullopt;
        });
    }

    // Divides the density by the squared bandwidth of the node. In a radius search that is the
    // same number everywhere, so after rescaling the field equals the density.
    Field variance(const Field& density) const {
        return map([&](int row, int column) {
            const NodeValue value = at(density, row, column);
            return value ? NodeValue(*value / std::pow(bandwidthAt(row, column), 2)) : std::nullopt;
        });
    }

    // Sums the differences to the four adjoining nodes and multiplies by the squared bandwidth. A
    // node of 0.5 beside 0.6, 0.6, 0.5 and 0.4 gives 0.1 times that square. One empty neighbour
    // empties the node.
    Field bias(const Field& pilot) const {
        return map([&](int row, int column) -> NodeValue {
            double sum = 0;
            for (const auto& [down, right] : {std::pair{0, 1}, {0, -1}, {1, 0}, {-1, 0}}) {
                if (!at(pilot, row, column) || !at(pilot, row + down, column + right)) return std::nullopt;
                sum += *at(pilot, row + down, column + right) - *at(pilot, row, column);
            }
            return sum * std::pow(bandwidthAt(row, column), 2);
        });
    }
};

class Kernel : public estimators::PointRun {
protected:
    // The expected values are consumed in turn without looking at the node's place, so this relies
    // on expectNodes asking for each node once, row after row from the north.
    void expectField(const std::string& name, const Field& field) {
        SCOPED_TRACE(name);
        const Field expected = rescaled(field);
        std::size_t next = 0;
        expectNodes(testgrids::readGrid(folder.path(name)), [&](Point2) { return expected[next++]; }, 2e-5);
    }
};

TEST_F(Kernel, SmoothingAgreesWithTheSlowWay) {
    for (const Scene& scene : scenes()) {
        write(scene.points, scene.coordSys);
        for (int variant = 0; variant < 12; ++variant) {
            SCOPED_TRACE(testing::Message() << scene.coordSys << ", variant " << variant);
            // Twelve variants pair each of the six shapes with both search modes, while weights
            // and exponents vary alongside. Variant 7, for example, has shape 3, mode 1, weight
            // mode 1 and the exponent 0.5.
            const int shape = variant / 2;
            const int mode = variant % 2;
            const int weightMode = variant / 4 % 2;
            const double exponent = std::array{0.0, 0.5, 3.0}[variant % 3];
            ASSERT_EQ(luKernelSmooth(input(), output(), scene.cellSize, scene.radius, exponent, mode, 2, 9, shape,
                                     weightMode, 1, 1, nullptr),
                      0U);
            // The lattice is read back from the engine's own grid, so this test doesn't check
            // where the nodes lie; tests further down do.
            const SlowSmoothing slow{scene, result().lattice, mode, shape, weightMode};
            const Field pilot = rescaled(slow.density());
            // Exponents above 1 are expected to act as 1, which the value 3.0 is there to show.
            // The bias further down comes from the pilot and not from this adapted density.
            const Field density = slow.density(&pilot, std::min(exponent, 1.0));
            expectField("surface.tab", density);
            expectField("surface_Variance.tab", slow.variance(density));
            expectField("surface_Bias.tab", slow.bias(pilot));
        }
    }
}

TEST_F(Kernel, AWideRadiusOverManyPointsAgreesWithTheSlowWay) {
    Points points = estimators::randomPoints(900, {{500000, 6200000}, {500100, 6200080}});
    // A dense cluster, and below it fifty points at a single place, make the number of neighbours
    // differ strongly between nodes.
    const Points cluster = estimators::randomPoints(600, {{500010, 6200010}, {500014, 6200012}}, 0, 3);
    points.insert(points.end(), cluster.begin(), cluster.end());
    points.insert(points.end(), 50, {500090, 6200070, 4});
    points.push_back({500160, 6200080, 1});  // reaches some nodes alone, and where two are needed gives no value
    const Scene scene{points, testgrids::planeInMetres, {}, 4, 33};
    write(points);
    // These four shapes are polynomials in the squared distance, unlike the Gaussian and the
    // triangular one.
    for (const int shape : {Unit, Epanechnikov, BiWeight, TriWeight}) {
        ASSERT_EQ(luKernelSmooth(input(), output(), scene.cellSize, scene.radius, 0, RadiusSearch, 2, 2, shape, 1, 0, 1,
                                 nullptr),
                  0U);
        const SlowSmoothing slow{scene, result().lattice, RadiusSearch, shape, 1};
        const Field density = slow.density();
        expectField("surface.tab", density);
        // With the exponent 0 no kernel adapts, so the rescaled density is itself the pilot from
        // which the bias is taken.
        expectField("surface_Bias.tab", slow.bias(rescaled(density)));
    }
}

// The geometric mean of one pilot value is that value, so the factor is 1 whatever the exponent,
// and both grids must be exactly equal.
TEST_F(Kernel, AnOnlyNeighbourKeepsItsBandwidthWhenKernelsAdapt) {
    write(estimators::randomPoints(50, {{0, 0}, {40, 30}}));
    const auto smoothed = [&](double exponent) {
        EXPECT_EQ(luKernelSmooth(input(), output(), 1, 0, exponent, NearestNeighbours, 1, 1, Unit, 0, 0, 0, nullptr),
                  0U);
        return result().values;
    };
    EXPECT_TRUE(smoothed(0.3) == smoothed(0));
}

// An event with the value 3.7 is written once with the weight 3 and once as three events of weight
// 1 at the same place. Both files must give identical grids, even though the search is limited to
// ten neighbours and the kernels adapt.
TEST_F(Kernel, EventsOfOnePlaceWeighTogether) {
    const Points weighted = estimators::randomPoints(40, {{0, 0}, {100, 80}}, 1, 20);
    Points single;
    Points apart;
    for (const spatial::PointRecord& event : weighted) {
        single.push_back({event.x, event.y, std::floor(event.value)});
        for (int i = 0; i < int(event.value); ++i) apart.push_back({event.x, event.y, 1});
    }
    std::vector<testgrids::GridContent> grids;
    for (const Points& events : {single, apart}) {
        ASSERT_EQ(luKernelSmooth(write(events), output(), 5, 1, 0.5, NearestNeighbours, 1, 10, Epanechnikov, 1, 0, 0,
                                 nullptr),
                  0U);
        grids.push_back(result());
    }
    EXPECT_EQ(grids[0].values, grids[1].values);
}

TEST_F(Kernel, CustomEstimatesAgreeWithTheSlowWay) {
    std::vector<Scene> all = scenes();
    // On a lattice, and at some of its places several times.
    all.push_back({estimators::randomPoints(110, {{0, 0}, {9, 7}}, -5, 10), testgrids::planeInMetres, {}, 0.5, 1.5});
    // Rounding leaves at most 10 by 8 = 80 places for 110 points, so some must share a place, and
    // many nodes have several points equally far away. That tries the rule that ties with the last
    // neighbour are kept.
    for (spatial::PointRecord& point : all.back().points) {
        point = {std::round(point.x), std::round(point.y), point.value};
    }
    for (const Scene& scene : all) {
        write(scene.points, scene.coordSys);
        for (int variant = 0; variant < 12; ++variant) {
            const int statistic = variant / 2;
            const int mode = variant % 2;
            ASSERT_EQ(
                luCustomEstimator(input(), output(), scene.cellSize, scene.radius, mode, 3, 4, statistic, nullptr), 0U);
            expectNodes(result(), [&](Point2 node) -> NodeValue {
                std::vector<double> values;
                for (const auto& [distance, point] : scene.neighbours(node, mode, 3, 4))
                    values.push_back(scene.points[point].value);
                if (values.empty()) return std::nullopt;
                // Sorting puts the minimum first and the maximum last. For an even count the
                // median is the upper of the two middle values: of 1, 2, 3 and 4 it is 3. The
                // array follows the numbering of the statistics.
                std::sort(values.begin(), values.end());
                const double sum = std::accumulate(values.begin(), values.end(), 0.0);
                const auto count = static_cast<double>(values.size());
                return std::array{
                    sum, values.front(), sum / count, values.back(), count, values[values.size() / 2]}[statistic];
            });
        }
    }
}

TEST_F(Kernel, AllSamplesOfADrillHoleCount) {
    Points samples;
    for (int depth = 1; depth <= 20; ++depth) {
        for (const auto& [x, y] : {std::pair{0, 0}, {100, 0}, {0, 100}, {100, 100}}) {
            samples.push_back({double(x), double(y), float(depth)});
        }
    }
    // Writes the samples anew on each call, so the signs and the order set in the loop below reach
    // the engine. The node asked for lies exactly on the hole at the corner.
    const auto estimate = [&](int statistic) {
        EXPECT_EQ(luCustomEstimator(write(samples), output(), 20, 0, NearestNeighbours, 1, 10, statistic, nullptr), 0U);
        return result().at(0, 0);
    };
    std::mt19937 random(1);
    for (const int sign : {1, -1}) {
        for (spatial::PointRecord& sample : samples) sample.value = sign * std::abs(sample.value);
        // A hole's samples are all at one distance, so no order of the file may decide which of
        // them count.
        std::ranges::shuffle(samples, random);
        // Although ten neighbours are asked for, all twenty at distance 0 are used: 1 to 20 sum to
        // 210 and average 10.5. With negative values the minimum and maximum change roles, hence
        // the swapped statistics below.
        EXPECT_EQ(estimate(Average), sign * 10.5);
        EXPECT_EQ(estimate(sign > 0 ? Minimum : Maximum), sign * 1);
        EXPECT_EQ(estimate(sign > 0 ? Maximum : Minimum), sign * 20);
        EXPECT_EQ(estimate(Sum), sign * 210);
        EXPECT_EQ(estimate(Count), 20);
    }
    EXPECT_EQ(
        luKernelSmooth(write(samples), output(), 20, 1, 0, NearestNeighbours, 10, 10, Triangular, 0, 0, 0, nullptr), 0U)
        << "Four places hold ten samples";
}

TEST_F(Kernel, OnlyStatisticsOfDirectionsAreDirections) {
    write(estimators::windsRoundNorth());
    turnValuesIntoDirections();
    ASSERT_EQ(luCustomEstimator(input(), output(), 5, 6, RadiusSearch, 1, 1, Average, nullptr), 0U);
    estimators::expectWinds(result(), 0.1);
    // A sum or a number of directions is no angle, so these grids must not carry the direction
    // kind of the source.
    for (const Statistic statistic : {Sum, Count}) {
        ASSERT_EQ(luCustomEstimator(input(), output(), 5, 6, RadiusSearch, 1, 1, statistic, nullptr), 0U);
        EXPECT_EQ(result().header.valueKind, gridfile::GridUnitCode::UserDefined);
    }
}

TEST_F(Kernel, NumbersOfPointsHaveNotTheUnitOfTheirValues) {
    write({{0, 0, 1}, {10, 0, 2}, {20, 5, 3}});
    const std::string variance = folder.path("surface_Variance.tab");
    ASSERT_EQ(luCustomEstimator(input(), output(), 2, 20, RadiusSearch, 1, 1, Sum, nullptr), 0U);
    EXPECT_EQ(result().header.zUnits, "feet");
    ASSERT_EQ(luCustomEstimator(input(), output(), 2, 20, RadiusSearch, 1, 1, Count, nullptr), 0U);
    EXPECT_EQ(result().header.zUnits, "");
    ASSERT_EQ(luKernelSmooth(input(), output(), 2, 20, 0, RadiusSearch, 1, 1, Unit, 0, 1, 0, nullptr), 0U);
    for (const testgrids::GridContent& grid : {result(), testgrids::readGrid(variance)}) {
        EXPECT_EQ(grid.header.valueKind, gridfile::GridUnitCode::UserDefined) << "no length to convert";
        EXPECT_EQ(grid.header.zUnits, "");
    }

    // Without a column the user can only have named the points.
    std::string bytes = platform::readWholeFile(input());
    // Five bytes are overwritten with as many zeros, so the file keeps its length and everything
    // behind them its offset.
    bytes.replace(313, 5, 5, '\0');
    platform::writeWholeFile(input(), bytes);
    ASSERT_EQ(luCustomEstimator(input(), output(), 2, 20, RadiusSearch, 1, 1, Count, nullptr), 0U);
    EXPECT_EQ(result().header.zUnits, "feet");
}

TEST_F(Kernel, GridsTellHowTheyWereMade) {
    write({{0, 0, 1}, {10, 0, 2}, {20, 0.5, 3}});
    ASSERT_EQ(luKernelSmooth(input(), output(), 2, 7.5, 0.25, RadiusSearch, 1, 0, BiWeight, 0, 1, 0, nullptr), 0U);
    // The extent of 20 by 0.5 with cells of 2 gives 20 / 2 + 1 = 11 columns, and a single row that
    // is raised to the minimum of two, so the grid reaches up to y = 2.
    EXPECT_EQ(result().lattice, (gridfile::Lattice{0, 20, 0, 2, 11, 2}));
    EXPECT_THAT(estimators::notesOf(result()),
                ElementsAre("Creation Method=Kernel Smoothing (3.0)", "Source File=wells.tab", "Z_Column=depth",
                            "Cell Size=2", "Kernel Smoothing\\Kernel Mode=Radius Search",
                            "Kernel Smoothing\\Kernel Name=Bi-Weight", "Min. Points=1", "Search Radius=7.5",
                            "Kernel Smoothing\\Adaptive Exponent=0.25", "Date=?", "Created By=?"));
    EXPECT_TRUE(estimators::notesOf(testgrids::readGrid(folder.path("surface_Variance.tab"))).empty());

    ASSERT_EQ(luCustomEstimator(input(), output(), 2, 0, NearestNeighbours, 1, 2, Median, nullptr), 0U);
    // Only the limits that the mode uses are noted: the maximum here, the minimum and the radius
    // for the search above. The custom estimator has no exponent to note.
    EXPECT_THAT(estimators::notesOf(result()),
                ElementsAre("Creation Method=Kernel Smoothing (2.5)", "Source File=wells.tab", "Z_Column=depth",
                            "Cell Size=2", "Kernel Smoothing\\Kernel Mode=Nearest Neighbors",
                            "Kernel Smoothing\\Kernel Name=Median Value", "Max. Points=2", "Date=?", "Created By=?"));
    EXPECT_EQ(result().header.description, "Depth of wells");
}

TEST_F(Kernel, TheNodesLieOverThePointsWhateverTheHeaderSays) {
    write({{0, 0, 1}, {10, 0, 2}, {20, 6, 3}});
    ASSERT_EQ(luCustomEstimator(widenHeader(), output(), 2, 0, NearestNeighbours, 1, 2, Sum, nullptr), 0U);
    // The points span 20 by 6, which with cells of 2 makes 11 columns and 4 rows from the corner
    // (0, 0).
    EXPECT_EQ(result().lattice, (gridfile::Lattice{0, 20, 0, 6, 11, 4}));
}

TEST_F(Kernel, BadArgumentsAreRefusedWithTheirStatus) {
    struct Case {
        double cellSize;
        double radius;
        int mode;
        int minPoints;
        int maxPoints;
        LuErrorCode status;
    };
    write(estimators::randomPoints(10, {{0, 0}, {10, 10}}));
    // Mode 0 is the nearest neighbour search and mode 1 the radius search. Cells of 1e-5 would
    // need far too many nodes per side. The last three are valid settings that no node can
    // satisfy: 11 neighbours out of 10 points, a maximum below the minimum, and nine of ten
    // scattered points within a radius of 1.
    for (const Case& c : {Case{0, 1, 1, 1, 1, status::badCellSize},
                          {NAN, 1, 1, 1, 1, status::badCellSize},
                          {1, 0, 1, 1, 1, status::badSearchRadius},
                          {1, 1, 2, 1, 1, status::outOfRange},
                          {1, 1, 0, 1, -1, status::outOfRange},
                          {1e-5, 1, 1, 1, 1, status::gridTooLarge},
                          {1, 1, 0, 1, 11, status::nothingEstimated},
                          {1, 1, 0, 3, 2, status::nothingEstimated},
                          {1, 1, 1, 9, 9, status::nothingEstimated}}) {
        EXPECT_EQ(
            luCustomEstimator(input(), output(), c.cellSize, c.radius, c.mode, c.minPoints, c.maxPoints, Sum, nullptr),
            c.status);
        EXPECT_EQ(luKernelSmooth(input(), output(), c.cellSize, c.radius, 0, c.mode, c.minPoints, c.maxPoints, Unit, 0,
                                 1, 1, nullptr),
                  c.status);
    }
    // Shapes are numbered 0 to 5, so 6 is the first number out of range.
    EXPECT_EQ(luKernelSmooth(input(), output(), 1, 1, 0, 1, 1, 1, 6, 0, 0, 0, nullptr), status::outOfRange);
    // The output serves as a missing input here, which holds only because each call above was
    // refused before leaving a grid. The list of names confirms that nothing but the points
    // remains.
    EXPECT_EQ(luCustomEstimator(output(), output(), 1, 1, 1, 1, 1, Sum, nullptr), status::pointsUnreadable);
    EXPECT_THAT(folder.names(), ElementsAre("points.tmp"));
}

TEST_F(Kernel, ACancelOrAFullDiskLeavesTheFolderAsItWas) {
    write(estimators::randomPoints(200, {{0, 0}, {100, 100}}));
    // Variance and bias are switched on, so a failure has three grids to clear away instead of
    // one.
    expectFailuresToLeaveNoTrace(
        [&](ProgressCallback progress) {
            return luKernelSmooth(input(), output(), 0.5, 10, 0.5, RadiusSearch, 1, 1, Gaussian, 0, 1, 1, progress);
        },
        status::plainCancel);
    expectFailuresToLeaveNoTrace(
        [&](ProgressCallback progress) {
            return luCustomEstimator(input(), output(), 0.5, 10, RadiusSearch, 1, 1, Count, progress);
        },
        status::plainCancel);
}

TEST_F(Kernel, WhatIsSavedInTheGridsPlaceMeanwhileStays) {
    write(estimators::randomPoints(200, {{0, 0}, {100, 100}}));
    // The helper supplies the progress callback, through which it gets control while the engine is
    // still at work.
    expectWhatIsSavedMeanwhileToStay([&](ProgressCallback progress) {
        return luKernelSmooth(input(), output(), 0.5, 10, 0, RadiusSearch, 1, 1, Gaussian, 0, 0, 0, progress);
    });
    expectWhatIsSavedMeanwhileToStay([&](ProgressCallback progress) {
        return luCustomEstimator(input(), output(), 0.5, 10, RadiusSearch, 1, 1, Count, progress);
    });
}

TEST_F(Kernel, NoGridTakesThePlaceOfTheSource) {
    // Inside both lambdas `output` is the path being tried and hides the fixture's output().
    const auto smoothInto = [&](const std::string& output) {
        return luKernelSmooth(input(), output.c_str(), 5, 10, 0, RadiusSearch, 1, 1, Gaussian, 0, 0, 0, nullptr);
    };
    const auto estimateInto = [&](const std::string& output) {
        return luCustomEstimator(input(), output.c_str(), 5, 10, RadiusSearch, 1, 1, Sum, nullptr);
    };
    enginetest::nameSource(folder, write(estimators::randomPoints(30, {{0, 0}, {100, 100}})));
    enginetest::expectSourceToStay(folder, smoothInto, enginetest::spellingsOfSource, "density.tab");
    // The second check needs the folder without the link left from the first.
    platform::removeFile(folder.path("link.tab"));
    enginetest::expectSourceToStay(folder, estimateInto, enginetest::spellingsOfSource, "wells_1.tab");
}

TEST_F(Kernel, OnePlaceIsServedByPlainNames) {
    const platform::Module library = platform::loadModule("luKernel.dll");
    // The types come from the declarations in the header, so a change of signature there carries
    // over to these calls.
    auto* const estimate = library.proc<decltype(luCustomEstimator)>("luCustomEstimatorStdCall");
    auto* const select = library.proc<decltype(luSelectPoints)>("luSelectPointsStdCall");
    auto* const value = library.proc<decltype(luKernelValue)>("luKernelValueStdCall");
    const double xy[] = {0, 3, 1, 0, 0, -2};
    const float z[] = {10, 20, 30};
    NeighbourRecord records[3];
    // Callers allocate the records themselves, so the size is part of the library's binary
    // interface.
    static_assert(sizeof records == 3 * 36);

    // luSelectPoints takes no coordinate system and measures as the latest estimate did. This run
    // over longitudes and latitudes therefore has to come first: 1.5 then means degrees, and the
    // point one degree away is about 111133 metres off. The plane file written below switches
    // back.
    ASSERT_EQ(
        estimate(write({{0, 0, 1}, {1, 1, 1}}, estimators::longitudeLatitude), output(), 1, 1, 0, 1, 1, Sum, nullptr),
        0U);
    float radius = 1.5;
    ASSERT_EQ(select(0, 0, xy, z, 3, &radius, 1, 1, RadiusSearch, records), 1);
    EXPECT_NEAR(double{records[0].distance}, 111133, 1);

    ASSERT_EQ(estimate(write({{0, 0, 1}, {1, 1, 1}}), output(), 1, 1, 0, 1, 1, Sum, nullptr), 0U);
    radius = 3;
    // The distances from the origin are 3, 1 and 2. The point at exactly 3 is outside the radius,
    // so two remain, and asking for at least three fails.
    EXPECT_EQ(select(0, 0, xy, z, 3, &radius, 1, 1, RadiusSearch, records), 2);
    EXPECT_EQ(select(0, 0, xy, z, 3, &radius, 3, 1, RadiusSearch, records), -1);
    EXPECT_EQ(select(0, 0, xy, z, 3, &radius, 1, 4, NearestNeighbours, records), -1);
    ASSERT_EQ(select(0, 0, xy, z, 3, &radius, 1, 2, NearestNeighbours, records), 2);
    EXPECT_EQ(radius, 2);
    EXPECT_EQ(records[0].pointNumber, 1);
    EXPECT_EQ(select(0, -0.5, xy, z, 3, &radius, 1, 1, NearestNeighbours, records), 1);
    // From (0.5, -1) the points (1, 0) and (0, -2) are both the root of 1.25 away, so the tie is
    // returned beyond the maximum of 1.
    EXPECT_EQ(select(0.5, -1, xy, z, 3, &radius, 1, 1, NearestNeighbours, records), 2) << "Both are equally near";
    // The calls above have overwritten the records, so the two nearest are selected again before
    // their kernel value is taken.
    ASSERT_EQ(select(0, 0, xy, z, 3, &radius, 1, 2, NearestNeighbours, records), 2);
    // The value 20 at distance 1 is halfway to the bandwidth and weighs 3 * 0.5 / pi. The value 30
    // at distance 2 lies on the edge and adds nothing, yet still counts in the divisor of 2 * 10.
    EXPECT_FLOAT_EQ(value(Triangular, 2, 10, records, 2), static_cast<float>(1.5 / pi * 20 / (2 * 10)));
    // A bandwidth of 0.5 reaches neither record, which gives no estimate instead of 0.
    EXPECT_EQ(value(Unit, 0.5, 10, records, 2), noEstimate);
}

}  // namespace
}  // namespace kernel
