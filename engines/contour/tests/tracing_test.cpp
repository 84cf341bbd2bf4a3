// What must hold for lines and bands on any grid.
#include <gmock/gmock.h>

#include <numeric>
#include <random>

#include "engines/contour/band_builder.h"
#include "engines/contour/contour_tracer.h"
#include "engines/geometry/rings/indexed_ring.h"
#include "platform/parallel.h"

namespace contour {
namespace {

using geometry::clockwiseArea;
using geometry::orientation;
using geometry::Point2;
using testing::ElementsAre;

constexpr float null = gridfile::readNullValue;

// A grid in memory, traced without any file. The data nodes have the places 1 to width() and 1 to
// height(), with y counted from the south, inside a frame of nulls.
struct Grid {
    /// Rows from the north.
    Grid(std::vector<std::vector<float>> cells) : rows(std::move(cells)) {
        for (const auto& row : rows) range.include(row);
    }

    int width() const { return int(rows[0].size()); }
    int height() const { return int(rows.size()); }
    /// By the places of the framed grid.
    float at(int x, int y) const {
        // The rows are stored from the north, so y = 1 reads the last row and y = height() reads
        // rows[0]. Places outside the data give null, which lets callers look past the border
        // without a check.
        return x < 1 || y < 1 || x > width() || y > height() ? null : rows[height() - y][x - 1];
    }

    // Returns the levels in the order they are delivered, as copies. A segmentsInMemory of 1
    // forces the tracer into many passes.
    std::vector<TracedLevel> trace(const std::vector<double>& values, GapRule rule,
                                   std::size_t segmentsInMemory = 1000) const {
        std::vector<ContourLevel> records;
        for (const double value : values) records.push_back({value});
        // The callback gets the first row wanted and a span that may cover several rows: at width
        // 5, cell 7 of the span is column 2 of row first + 1.
        const Surface surface{width(), height(), range.lo, range.hi, [&](int first, std::span<float> cells) {
                                  for (std::size_t i = 0; i < cells.size(); ++i)
                                      cells[i] = rows.at(first + i / width())[i % width()];
                              }};
        platform::Progress progress;
        std::vector<TracedLevel> traced;
        traceContours(surface, LevelSet(records, range.lo, range.hi, rule), rule, progress,
                      {[](std::size_t) { return 0; }, [&](const TracedLevel& level) { traced.push_back(level); }},
                      segmentsInMemory);
        return traced;
    }

    std::vector<std::vector<float>> rows;
    gridfile::ValueRange range;
};

/// Rough ground of few different values, so that saddles, flats and nodes on levels abound; some of it far from zero.
std::pair<Grid, std::vector<double>> randomCase(int seed) {
    // The seed alone fixes the case, so a failing seed can be run again. Every fifth case lies
    // near 100000, the share of nulls is 0, 15 or 30 percent, and odd seeds use whole heights,
    // which often fall exactly on a level.
    std::mt19937 random(seed);
    const auto upTo = [&](int most) { return int(random() % (most + 1)); };
    const double base = seed % 5 == 0 ? 100000 : -3;
    const int nullPercent = seed % 3 * 15;
    std::vector<std::vector<float>> rows(2 + upTo(6), std::vector<float>(2 + upTo(7)));
    for (auto& row : rows)
        for (float& value : row)
            value = upTo(99) < nullPercent ? null : float(base + (seed % 2 ? upTo(6) : upTo(6000) / 1000.0));
    std::vector<double> levels;
    for (double level = base - 1; level < base + 7; level += 0.5 * (1 + upTo(3))) levels.push_back(level);
    return {rows, levels};
}

// Touching counts as meeting, since a product of 0 passes. The boxes are needed for strokes on one
// straight line: there all orientations are 0, and the boxes alone tell strokes that are apart.
bool strokesMeet(Point2 a, Point2 b, Point2 c, Point2 d) {
    return geometry::Box::around(std::array{a, b}).meets(geometry::Box::around(std::array{c, d})) &&
           orientation(a, b, c) * orientation(a, b, d) <= 0 && orientation(c, d, a) * orientation(c, d, b) <= 0;
}

bool linesMeet(const Line& one, const Line& other) {
    for (std::size_t i = 1; i < one.size(); ++i)
        for (std::size_t j = 1; j < other.size(); ++j)
            if (strokesMeet(one[i - 1], one[i], other[j - 1], other[j])) return true;
    return false;
}

TEST(Lines, NeverMeetAndLieWhereTheGroundHasTheirLevel) {
    for (int seed = 0; seed < 4000; ++seed) {
        const auto [grid, levels] = randomCase(seed);
        std::vector<const Line*> before;
        const std::vector<TracedLevel> traced = grid.trace(levels, GapRule::Lines);
        for (const TracedLevel& level : traced) {
            for (const Line& line : level.lines) {
                // A closed line repeats its first point, so 4 points are the least that enclose an
                // area, a triangle.
                ASSERT_GE(line.size(), line.front() == line.back() ? 4u : 2u) << seed;
                // Lines of the same level are compared as well as those of other levels. A line
                // joins the list after its own checks and so is not compared with itself. The
                // pointers stay valid because traced is not changed.
                for (const Line* other : before) ASSERT_FALSE(linesMeet(line, *other)) << seed;
                before.push_back(&line);

                for (const Point2 point : line) {
                    const float from = grid.at(int(point.x), int(point.y)),
                                to = grid.at(int(std::ceil(point.x)), int(std::ceil(point.y)));
                    // A stroke around a gap or along the frame has no ground on one side, so there
                    // is no height to compare.
                    if (from == null || to == null) continue;
                    // A point on a grid edge has at most one broken coordinate, so the sum is its
                    // distance from the first node: (2.25, 3) gives 0.25 between the nodes (2, 3)
                    // and (3, 3).
                    const double along = point.x - std::floor(point.x) + point.y - std::floor(point.y);
                    // Near 100000 neighbouring floats are 1/128 apart, hence the wider tolerance
                    // there.
                    ASSERT_NEAR(std::lerp(double(from), to, along), level.level.value, from > 1000 ? 0.035 : 0.005)
                        << seed;
                }
            }
        }
    }
}

TEST(Lines, CrossEveryEdgeThatTheirLevelPassesWithinTheData) {
    // Steps of 6 pick the seeds without nulls and with heights in thousandths. The added 0.0105
    // puts the level halfway between two such heights, away from the nodes, where the ground is
    // near zero.
    for (int seed = 0; seed < 3000; seed += 6) {
        const auto [grid, levels] = randomCase(seed);
        for (const TracedLevel& level : grid.trace({levels[2] + 0.0105}, GapRule::Lines)) {
            std::size_t edges = 0, points = 0, closedAtTheBorder = 0;
            // A node a little below the level, within its tolerance, counts as high, so this test
            // has to draw the same border between high and low.
            const auto isHigh = [&](int x, int y) { return grid.at(x, y) > level.level.value - level.level.tolerance; };
            for (int y = 1; y <= grid.height(); ++y)
                for (int x = 1; x <= grid.width(); ++x)
                    edges += (x < grid.width() && isHigh(x, y) != isHigh(x + 1, y)) +
                             (y < grid.height() && isHigh(x, y) != isHigh(x, y + 1));
            for (const Line& line : level.lines) {
                const Point2 start = line.front();
                const bool atBorder =
                    start.x == 1 || start.y == 1 || start.x == grid.width() || start.y == grid.height();
                // Without gaps in the data a line has nowhere to end except at the border.
                ASSERT_TRUE(atBorder || start == line.back()) << seed;
                points += line.size() - (start == line.back());
                // A line that was closed at the border has its last point set on its first. It
                // crossed as many edges as it has points, so the one taken off above is given back
                // here.
                closedAtTheBorder += atBorder && start == line.back();
            }
            ASSERT_EQ(points + closedAtTheBorder, edges) << seed;
        }
    }
}

// Holes run clockwise like the outer ring, so their areas are positive and can be subtracted.
double areaOf(const Region& region) {
    double area = clockwiseArea(region.outer);
    for (const geometry::Ring& hole : region.holes) area -= clockwiseArea(hole);
    return area;
}

bool holds(const Region& region, Point2 point) {
    const auto inside = [&](const geometry::Ring& ring) { return geometry::IndexedRing(ring).contains(point); };
    return inside(region.outer) && std::none_of(region.holes.begin(), region.holes.end(), inside);
}

/// The area within a quarter of a cell's side of the data, cell by cell.
double areaOfData(const Grid& grid) {
    // Starts at place 0 to take in the frame's cells, where the bands reach a quarter of a side
    // beyond the data. A full grid of 2 by 2 nodes gives 1 + 4 * 0.25 + 4 / 32 = 2.125.
    double area = 0;
    for (int y = 0; y <= grid.height(); ++y) {
        for (int x = 0; x <= grid.width(); ++x) {
            const bool a = grid.at(x, y) != null, b = grid.at(x + 1, y) != null, c = grid.at(x + 1, y + 1) != null,
                       d = grid.at(x, y + 1) != null;
            // Indexed by the corners with data. One gives a triangle with legs of 1/4, so 1/32;
            // two neighbours a strip of 1/4; three lack a triangle with legs of 3/4, so 9/32. Two
            // opposite corners are told apart below and give two small triangles.
            constexpr double byCorners[] = {0, 1.0 / 32, 0.25, 1 - 9.0 / 32, 1};
            area += a == c && b == d && a != b ? 2.0 / 32 : byCorners[a + b + c + d];
        }
    }
    return area;
}

TEST(Bands, TileTheDataAndHoldTheirNodes) {
    std::mt19937 random(1);
    for (int seed = 0; seed < 4000; ++seed) {
        const auto [grid, levels] = randomCase(seed);
        const std::vector<TracedLevel> traced = grid.trace(levels, GapRule::Bands);
        if (traced.empty()) continue;

        std::vector<std::pair<std::size_t, Region>> regions;
        double area = 0;
        for (std::size_t band = 0; band < traced.size(); ++band) {
            // A band is bounded above by the lines of the next level; the last band has nothing
            // above it and gets empty rings.
            const LevelRings upper = band + 1 < traced.size() ? LevelRings(traced[band + 1].lines, 0) : LevelRings();
            for (Region& region : buildBand(LevelRings(traced[band].lines, 0), upper)) {
                ASSERT_GT(areaOf(region), 0) << seed;
                area += areaOf(region);
                regions.emplace_back(band, std::move(region));
            }
        }
        // The right sum alone would not rule out an overlap that makes up for a gap, so the probes
        // below look at single points.
        ASSERT_NEAR(area, areaOfData(grid), 1e-9) << seed;

        const auto bandsAt = [&](Point2 point) {
            std::vector<std::size_t> bands;
            for (const auto& [band, region] : regions)
                if (holds(region, point)) bands.push_back(band);
            return bands;
        };
        for (int probe = 0; probe < 4; ++probe) {
            const int x = 1 + int(random() % grid.width()), y = 1 + int(random() % grid.height());
            const std::vector<std::size_t> bands = bandsAt({double(x), double(y)});
            // The comparison turns into 1 or 0: a node with data lies in exactly one region, a
            // null node in none.
            ASSERT_EQ(bands.size(), grid.at(x, y) != null) << seed;
            for (const std::size_t band : bands) {
                // A node slightly below a level counts as high and falls into the band above it,
                // hence the 0.02. The upper bound needs no such allowance.
                ASSERT_GE(grid.at(x, y), traced[band].level.value - 0.02) << seed;
                ASSERT_TRUE(band + 1 == traced.size() || grid.at(x, y) < traced[band + 1].level.value) << seed;
            }
            // A random point within the cell may lie outside the data, so no region is fine but
            // two are not.
            ASSERT_LE(bandsAt({x + random() / 0x1p32, y + random() / 0x1p32}).size(), 1u) << seed;
        }
    }
}

TEST(Lines, AreTheSameOnOneThreadAndAcrossStrips) {
    std::vector<std::vector<float>> rows(200, std::vector<float>(90));
    // A cone stretched 2.2 times along y: level r is an ellipse with the half axes r and 2.2 * r
    // and an area of pi * r * r * 2.2. Even at 40 it stays inside the 90 by 200 nodes, so each
    // level is one closed line.
    for (int y = 0; y < 200; ++y)
        for (int x = 0; x < 90; ++x) rows[y][x] = float(std::hypot(x - 45.3, (y - 100.2) / 2.2));
    const Grid cone(rows);
    const std::vector<TracedLevel> many = cone.trace({10, 20, 40}, GapRule::Lines);
    // Lasts to the end of the scope, so the run with several workers has to come before it.
    const platform::WorkerLimit limit(1);
    const std::vector<TracedLevel> one = cone.trace({10, 20, 40}, GapRule::Lines);
    for (std::size_t i = 0; i < 3; ++i) {
        ASSERT_EQ(many[i].lines, one[i].lines);
        ASSERT_EQ(many[i].lines.size(), 1u);
        const double radius = many[i].level.value;
        EXPECT_NEAR(clockwiseArea(many[i].lines[0]) / (M_PI * radius * radius * 2.2), 1, 0.005);
    }
}

TEST(Lines, AreTheSameInOnePassAndInMany) {
    for (int seed = 0; seed < 1000; ++seed) {
        const auto [grid, levels] = randomCase(seed);
        for (const GapRule rule : {GapRule::Lines, GapRule::Bands}) {
            const std::vector<TracedLevel> together = grid.trace(levels, rule);
            const std::vector<TracedLevel> oneByOne = grid.trace(levels, rule, 1);
            ASSERT_EQ(oneByOne.size(), together.size()) << seed;
            // Exact equality, order and starting points included: how much fits in memory must not
            // show in the result.
            for (std::size_t i = 0; i < together.size(); ++i) ASSERT_EQ(oneByOne[i].lines, together[i].lines) << seed;
        }
    }
}

MATCHER_P2(IsAt, x, y, "") {
    return std::abs(arg.x - x) < 0.011 && std::abs(arg.y - y) < 0.011;
}

// With 10 at (1, 1) and 0 at (2, 1), level 4 crosses the bottom edge at 1.6, and its line cuts off
// the low corner at (2, 1). Level 6 crosses at 1.4, and its line cuts off the high corner at (1,
// 1).
TEST(Lines, TakeASaddleByItsBottomEdge) {
    const Grid saddle({{0, 10}, {10, 0}});
    using testing::UnorderedElementsAre;
    EXPECT_THAT(saddle.trace({4}, GapRule::Lines)[0].lines,
                UnorderedElementsAre(ElementsAre(IsAt(1.6, 1), IsAt(2, 1.4)), ElementsAre(IsAt(1.4, 2), IsAt(1, 1.6))));
    EXPECT_THAT(saddle.trace({6}, GapRule::Lines)[0].lines,
                UnorderedElementsAre(ElementsAre(IsAt(1.4, 1), IsAt(1, 1.4)), ElementsAre(IsAt(1.6, 2), IsAt(2, 1.6))));
}

TEST(Lines, RingOnlyNarrowGapsAndOnlyAtTheLevelBelowTheData) {
    for (const int gap : {10, 11}) {
        std::vector<std::vector<float>> rows(15, std::vector<float>(15, 25));
        rows[0][0] = 0;
        rows[0][14] = 40;
        // A square hole in ground of 25. Level 20 is the highest below that ground and so the one
        // to get the ring: a second line beside the one around the corner of 0. At 11 nodes the
        // hole is too wide.
        for (int y = 2; y < 2 + gap; ++y) std::fill_n(rows[y].begin() + 2, gap, null);
        const std::vector<TracedLevel> traced = Grid(rows).trace({10, 20, 30}, GapRule::Lines);
        EXPECT_THAT((std::vector{traced[0].lines.size(), traced[1].lines.size(), traced[2].lines.size()}),
                    ElementsAre(1, gap == 10 ? 2 : 1, 1));
    }
}

TEST(Lines, WithEndsHalfACellApartAreClosedUnlessAnotherLiesBetween) {
    // Level 8 meets the bottom edge at 1.8 and 2.2, 0.4 of a cell apart, and is closed there.
    // Level 9 meets it at 1.9 and 2.1, between those ends, so the outer line has to stay open.
    const Grid ridge({{0, 0, 0}, {0, 10, 0}, {0, 10, 0}});
    const Line alone = ridge.trace({8}, GapRule::Lines)[0].lines.at(0);
    EXPECT_EQ(alone.front(), alone.back());
    const Line outer = ridge.trace({8, 9}, GapRule::Lines)[0].lines.at(0);
    EXPECT_NE(outer.front(), outer.back());
}

TEST(Levels, AreKeptWithinTheRangeAndKeepTheirRecords) {
    const auto kept = [](std::vector<double> values, GapRule rule) {
        std::vector<ContourLevel> records;
        for (const double value : values) records.push_back({value});
        std::vector<std::pair<float, std::size_t>> levels;
        const LevelSet set(records, 100, 200, rule);
        for (const Level& level : set.levels()) levels.emplace_back(level.value, level.record);
        return levels;
    };
    using testing::Pair;
    // The first level is raised to just under the minimum of 100 and 200.0005 is pulled down to
    // the maximum, both with their own records. 50 is dropped, as are 120 and 180, which follow a
    // higher level.
    EXPECT_THAT(kept({0, 50, 150, 120, 200.0005, 180}, GapRule::Lines),
                ElementsAre(Pair(99.999f, 0), Pair(150, 2), Pair(200, 4)));
    // No band begins at the maximum, so 200 is dropped here, and 180 goes too because it follows
    // 200.
    EXPECT_THAT(kept({110, 200, 180}, GapRule::Bands), ElementsAre(Pair(110, 0)));
    EXPECT_THAT(kept({110, 200.01}, GapRule::Lines), ElementsAre(Pair(110, 0)));

    // A span of 2000 in the heights must not shift the crossing between 0.5 and -0.5 from the
    // middle of its edge.
    const Grid step({{0.5, -0.5}, {0.5, -0.5}, {2000, 2000}});
    EXPECT_THAT(step.trace({0, 1, 1000}, GapRule::Lines)[0].lines.at(0), testing::Contains(IsAt(1.5, 3)));
    // Labels keep the digits that matter and lose the noise of a float: 10000010 is not shortened,
    // while 0.1f, a little more than 0.1 as a double, becomes 0.1 exactly.
    EXPECT_EQ(levelLabel(10000010, 0.01), 10000010);
    EXPECT_EQ(levelLabel(100000.5, 0.02), 100000.5);
    EXPECT_EQ(levelLabel(0.1f, 1e-4), 0.1);
}

}  // namespace
}  // namespace contour
