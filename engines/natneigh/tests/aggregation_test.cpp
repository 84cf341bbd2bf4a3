/*
 * Tests the point aggregation through its exported calls and the file it writes. SlowAggregation
 * repeats the techniques by plain loops and is the reference for scattered points; it takes the
 * bucket grid from the engine's own header. Other tests use sets small enough to work by hand, or
 * check properties such as a kept sum or equal bytes. Runs overwrite the same file, so a header or
 * a list of points read back belongs to the latest run.
 */
#include <numeric>

#include "engines/natneigh/exports.h"
#include "engines/natneigh/tests/project_fixture.h"
#include "platform/parallel.h"

namespace natneigh {
namespace {

using Aggregation = ProjectFixture;
using spatial::PointRecord;
using Members = std::vector<std::size_t>;

Point2 placeOf(const PointRecord& point) {
    return {point.x, point.y};
}

// Buckets are numbered row by row from the top left. With a box from -21 to 1029 both ways and
// buckets of 21 there are 50 columns, and the point (0, 1000) falls in column 1 of row 1, which is
// bucket 51. The 0.01 keeps a quotient such as 49.9999 from being cut to 49.
int bucketIn(const AggPointFileHeader& header, const PointRecord& point) {
    const auto columns = int(header.bucketBox.width() / header.bucketSize + 0.01);
    return int((point.x - header.bucketBox.low.x) / header.bucketSize) +
           int((header.bucketBox.high.y - point.y) / header.bucketSize) * columns;
}

/// All techniques by loops over all points, for points in general position. Merged values are sums.
class SlowAggregation {
public:
    // Seeds are tried in index order, so the points must first be sorted as the engine's file has
    // them, by bucket and then by x. used_ takes its size from the member points_, which is
    // declared earlier and already filled.
    SlowAggregation(Records points, const AggPointFileHeader& header)
        : points_(std::move(points)), header_(header), radius_(header.aggregationDistance), used_(points_.size()) {
        std::ranges::sort(points_, {},
                          [&](const PointRecord& point) { return std::pair(bucketIn(header, point), point.x); });
    }

    Records result() {
        if (header_.technique == Technique::ClusterDensity) takeDensestGroups();
        // After takeDensestGroups no point is free, so this loop adds groups only for the other
        // techniques. Both circleOf and squareOf include their seed, so the seed is used up at
        // once.
        for (std::size_t seed = 0; seed < points_.size(); ++seed) {
            if (!used_[seed]) take(header_.technique == Technique::SquareCell ? squareOf(seed) : circleOf(seed));
        }
        return result_;
    }

private:
    double distance(std::size_t point, Point2 place) const {
        return std::sqrt(squaredDistance(placeOf(points_[point]), place));
    }

    Members freeWhere(auto holds) const {
        Members members;
        for (std::size_t i = 0; i < points_.size(); ++i) {
            if (!used_[i] && holds(i)) members.push_back(i);
        }
        return members;
    }

    // The members must not be empty, as their number is the divisor.
    Point2 centroid(const Members& members) const {
        Point2 sum{0, 0};
        for (const std::size_t member : members) sum = sum + placeOf(points_[member]);
        return 1.0 / double(members.size()) * sum;
    }

    // Starts from the free points less than two radii from the seed, nearest first, and alternates
    // two steps: it drops the farthest from the seed until all members lie within the radius of
    // their centroid, then takes every gathered point within the radius of that centroid. The seed
    // sorts first and a single member is its own centroid, so the trimming never empties the
    // group.
    Members circleOf(std::size_t seed) const {
        const auto fromSeed = [&](std::size_t point) { return distance(point, placeOf(points_[seed])); };
        Members gathered = freeWhere([&](std::size_t point) { return fromSeed(point) < 2 * radius_; });
        std::ranges::sort(gathered, {}, fromSeed);
        Members members = gathered;
        std::size_t fewest = members.size();
        for (int idleRounds = 0; idleRounds < 3;) {
            const auto isOutside = [&](std::size_t point) { return distance(point, centroid(members)) >= radius_; };
            while (std::ranges::any_of(members, isOutside)) members.pop_back();
            // The trimmed members all pass this filter, so a round can only win points back here.
            // members must stay unchanged until the filter is done, because isOutside works out
            // its centroid from them.
            Members kept = gathered;
            std::erase_if(kept, isOutside);
            members = kept;
            // The group can grow again between rounds, so its size alone does not show an end. The
            // search stops after three rounds in a row without a new smallest size.
            idleRounds = members.size() < fewest ? 0 : idleRounds + 1;
            fewest = std::min(fewest, members.size());
        }
        return members;
    }

    // Squares have the radius as their side and are counted from the low corner of the bucket box,
    // but a group does not spread over a whole square that buckets cut. From another bucket only
    // points less than 1% of the side away join. Within the bucket, points of the same column of
    // squares also join across a horizontal border if they are that close in x and y.
    Members squareOf(std::size_t seed) const {
        const auto square = [&](std::size_t point) {
            const Point2 offset = placeOf(points_[point]) - header_.bucketBox.low;
            return Point2{std::floor(offset.x / radius_), std::floor(offset.y / radius_)};
        };
        return freeWhere([&](std::size_t point) {
            if (bucketIn(header_, points_[point]) != bucketIn(header_, points_[seed])) {
                return distance(point, placeOf(points_[seed])) < 0.01 * radius_;
            }
            const bool isClose = std::abs(points_[point].x - points_[seed].x) < 0.01 * radius_ &&
                                 std::abs(points_[point].y - points_[seed].y) < 0.01 * radius_;
            return square(point).x == square(seed).x && (square(point).y == square(seed).y || isClose);
        });
    }

    // With n members this is n^exponent divided by the square of their mean distance from the
    // centroid, since spread is n times that mean. Four members at distance 1 with the exponent
    // 1.5 give 4^3.5 / 4^2 = 8. A negative exponent ranks groups by their size alone, and a point
    // without company gets 0.
    double density(std::size_t seed) const {
        const Members members = circleOf(seed);
        if (members.size() < 2) return 0;
        if (header_.densityExponent < 0) return double(members.size());
        double spread = 0;
        for (const std::size_t member : members) spread += distance(member, centroid(members));
        return std::pow(members.size(), header_.densityExponent + 2) / (spread * spread);
    }

    // Takes the group of the highest density until no free point has company. Of equal densities
    // the first in index order wins. Each round uses up at least its seed, whose density becomes
    // 0, so the loop ends.
    void takeDensestGroups() {
        std::vector<double> densities(points_.size());
        for (std::size_t i = 0; i < points_.size(); ++i) densities[i] = density(i);
        for (auto top = std::ranges::max_element(densities); *top > 0; top = std::ranges::max_element(densities)) {
            const Members members = circleOf(top - densities.begin());
            take(members);
            for (std::size_t i = 0; i < points_.size(); ++i) {
                // A circle gathers points up to two radii from its seed, and the members just
                // taken lie about one radius at most from their centroid. Only seeds within three
                // radii can therefore have lost a candidate, and the other densities still hold.
                if (used_[i] || distance(i, centroid(members)) < 3 * radius_) densities[i] = used_[i] ? 0 : density(i);
            }
        }
        // The list of singles is complete before the first take marks anything as used. The braces
        // make a list of one index, not a list of that length.
        for (const std::size_t single : freeWhere([](std::size_t) { return true; })) take({single});
    }

    void take(const Members& members) {
        PointRecord merged{centroid(members).x, centroid(members).y, 0};
        for (const std::size_t member : members) {
            merged.value += points_[member].value;
            used_[member] = true;
        }
        result_.push_back(merged);
    }

    Records points_;
    AggPointFileHeader header_;
    double radius_;
    std::vector<bool> used_;
    Records result_;
};

// Sorts both sets by x alone, so points that share an x could be paired wrongly; the sets given
// here must avoid that. The tolerance of the values grows with their size, from 0.0001 at 0 to
// 0.0013 at 120, because they are single-precision.
void expectSamePoints(Records found, Records expected) {
    for (Records* records : {&found, &expected}) std::ranges::sort(*records, {}, &PointRecord::x);
    ASSERT_EQ(found.size(), expected.size());
    for (std::size_t i = 0; i < found.size(); ++i) {
        ASSERT_NEAR(found[i].x, expected[i].x, 1e-7) << i;
        ASSERT_NEAR(found[i].y, expected[i].y, 1e-7) << i;
        ASSERT_NEAR(found[i].value, expected[i].value, 1e-5 * (10 + std::abs(expected[i].value))) << i;
    }
}

TEST_F(Aggregation, AgreesWithTheSlowVersion) {
    // Joins a wide scatter of 700 points with a dense patch of 200, so that one distance meets
    // both sparse and crowded places. The values are whole numbers, which keeps their sums free of
    // rounding.
    const Points places = joined(placed(scattered(700), 1000), placed(scattered(200, 2), 60, {300, 700}));
    const Records records = sampled(places, [](Point2 place) { return std::round(rough(place)) - 120; });
    const std::pair<std::int16_t, double> techniques[] = {{Technique::ForwardStepping, 0},
                                                          {Technique::ClusterDensity, 1.5},
                                                          {Technique::ClusterDensity, -1},
                                                          {Technique::SquareCell, 0}};
    for (const auto& [technique, exponent] : techniques) {
        for (const double distance : {3.0, 25.0, 70.0}) {
            SCOPED_TRACE(testing::PrintToString(std::tuple(technique, exponent, distance)));
            ASSERT_EQ(aggregate(records, {.technique = technique,
                                          .densityExponent = exponent,
                                          .aggregationDistance = distance,
                                          .statistics = statisticsWord(Statistic::Sum)}),
                      0U);
            const AggPointFileHeader header = readAggHeader(projectPath);
            EXPECT_GT(header.aggregated.groups, 10);
            // Each group leaves one point, so the file loses its members less one. The check for
            // more than ten groups keeps the comparison from passing on a run that merged next to
            // nothing.
            EXPECT_EQ(header.pointCount, 900 - (header.aggregated.members - header.aggregated.groups));
            expectSamePoints(aggregatedPoints(), SlowAggregation(records, header).result());
        }
    }
}

TEST_F(Aggregation, GivesAGroupItsStatistic) {
    const Records records{{0, 0, 1}, {2, 0, 2}, {1, 3, 4}, {1, -3, 9}, {100, 100, 5}};
    // In the order of the statistics from Minimum to Number. The group centres on (1, 0) with
    // squared distances of 1, 1, 9 and 9, which are the weights of the seventh value: 120 / 20 =
    // 6. The lone point keeps its 5 under every statistic, even Number.
    const double values[] = {1, 4, 9, 3, 5, 16, (1 + 2 + 9 * 4 + 9 * 9) / 20.0, 4};
    for (int statistic = Statistic::Minimum; statistic <= Statistic::Number; ++statistic) {
        // The statistic need not have a column.
        const auto word = static_cast<std::int16_t>(statistic);
        ASSERT_EQ(aggregate(records, {.aggregationDistance = 5, .statistics = word, .expectedExponent = 2}), 0U);
        expectSamePoints(aggregatedPoints(), {{1, 0, float(values[statistic])}, {100, 100, 5}});
    }
}

TEST_F(Aggregation, ThreePointsInARowMeetAtTheMiddleOne) {
    // The outer points are 1.8 apart, farther than the distance of 1, yet each lies only 0.9 from
    // the common centre. What counts is the distance from the centre, and the value is the average
    // 9 / 3.
    ASSERT_EQ(aggregate({{0, 0, 1}, {0.9, 0, 2}, {1.8, 0, 6}}, {.aggregationDistance = 1}), 0U);
    expectSamePoints(aggregatedPoints(), {{0.9, 0, 3}});
    EXPECT_EQ(readAggHeader(projectPath).aggregated, (MergeCounts{3, 1, 3}));
}

TEST_F(Aggregation, MergesCoincidentPointsAcrossEveryBucketBorder) {
    Records records = sampled(placed(lattice(30, 30), 10), [](Point2) { return 1; });
    ASSERT_EQ(aggregate(records), 0U);
    const double bucket = readAggHeader(projectPath).bucketSize;
    // Four points make way for four new ones, so the count stays 900 and the bucket size learned
    // above still applies, as a later check confirms. Each pair lies diagonally across a bucket
    // corner, about 0.028 apart and so within 0.05; the two pairs use opposite diagonals.
    records.resize(records.size() - 4);
    records.push_back({20 * bucket + 0.01, 20 * bucket + 0.01, 2});
    records.push_back({20 * bucket - 0.01, 20 * bucket - 0.01, 7});
    records.push_back({25 * bucket - 0.01, 25 * bucket + 0.01, 2});
    records.push_back({25 * bucket + 0.01, 25 * bucket - 0.01, 7});
    const auto countsWith = [&](std::int16_t method, double aggregationDistance) {
        EXPECT_EQ(aggregate(records, {.coincidentDistance = 0.05,
                                      .coincidentMethod = method,
                                      .aggregationDistance = aggregationDistance}),
                  0U);
        return readAggHeader(projectPath).coincident;
    };
    EXPECT_EQ(countsWith(Statistic::None, 0), MergeCounts{});
    EXPECT_EQ(countsWith(Statistic::Sum, 0.05), MergeCounts{});
    // This run must come last of the three, because the checks below read its file. Each pair sums
    // to 2 + 7 = 9, while the lattice points have the value 1.
    EXPECT_EQ(countsWith(Statistic::Sum, 0), (MergeCounts{4, 2, 2}));
    EXPECT_EQ(readAggHeader(projectPath).bucketSize, bucket);
    EXPECT_EQ(std::ranges::count_if(aggregatedPoints(), [](auto point) { return std::round(point.value) == 9; }), 2);
}

TEST_F(Aggregation, CoincidentGroupsGoOnAsOnePoint) {
    // The three points at the origin first become one with the maximum 8. That one and (2, 0) then
    // meet at (1, 0) with the average (8 + 2) / 2 = 5. Had all four counted singly, the centre
    // would be at 0.5 and the average 3.5.
    const Records records{{0, 0, 1}, {0, 0, 3}, {0, 0, 8}, {2, 0, 2}, {90, 90, 0}};
    ASSERT_EQ(aggregate(records,
                        {.coincidentDistance = 0.1, .coincidentMethod = Statistic::Maximum, .aggregationDistance = 3}),
              0U);
    expectSamePoints(aggregatedPoints(), {{1, 0, 5}, {90, 90, 0}});
}

TEST_F(Aggregation, KeepsTheSumOnAwkwardSets) {
    // Points all in one place, coordinates of 1e15, a single line, spacing of a millionth at five
    // million, and a crowd with one distant outlier, which strain the choice of box and bucket
    // size.
    const Points sets[] = {Points(5, {100, 200}),
                           Points(3, {1e15, -1e15}),
                           {{0, 0}, {1, 1}},
                           lattice(1, 3000),
                           placed(lattice(40, 40), 1e-6, {5e6, 5e6}),
                           joined(scattered(70'000), {{1000, 1000}})};
    for (const Points& places : sets) {
        for (const std::int16_t technique : {0, 1, 2}) {
            // The square of 1e-300 underflows to 0 although the distance itself is positive.
            for (const double distance : {0.0, 1e-300, 0.001, 1.0, 1e9}) {
                if (technique == Technique::ClusterDensity && places.size() > 2000 && distance >= 1) continue;
                SCOPED_TRACE(testing::PrintToString(std::tuple(places.size(), technique, distance)));
                ASSERT_EQ(aggregate(sampled(places, [](Point2) { return -2; }),
                                    {.technique = technique,
                                     .aggregationDistance = distance,
                                     .statistics = statisticsWord(Statistic::Sum)}),
                          0U);
                double sum = 0;
                for (const PointRecord& point : aggregatedPoints()) sum += point.value;
                EXPECT_NEAR(sum, -2.0 * double(places.size()), 0.1);
                const AggPointFileHeader header = readAggHeader(projectPath);
                // The area of the box over that of a bucket is the number of buckets, held here to
                // 2^18 with one to spare.
                EXPECT_LE(header.bucketBox.width() * header.bucketBox.height() / std::pow(header.bucketSize, 2),
                          262145);
                EXPECT_TRUE(distance > 0 || header.aggregated.groups == 0);
            }
        }
    }
}

TEST_F(Aggregation, CountsAGreatManyPointsInOnePlace) {
    // 200,000 does not fit in 16 bits, so a short counter for members or group size would show
    // here.
    const Points places = joined(Points(200'000, {5, 5}), {{0, 0}});
    ASSERT_EQ(aggregate(sampled(places, [](Point2) { return 1; }),
                        {.coincidentDistance = 0.1, .coincidentMethod = Statistic::Sum}),
              0U);
    EXPECT_EQ(readAggHeader(projectPath).coincident, (MergeCounts{200'000, 1, 200'000}));
}

TEST_F(Aggregation, WritesTheBytesOfTheFile) {
    const Records records = sampled(placed(scattered(500), 1000), rough);
    writePoints(records);
    // The technique arrives as 0x10002 and the header below holds 2, so only its low 16 bits
    // count. The ending of the output name is replaced as well: merged.x becomes merged.BAG.
    ASSERT_EQ(::luComplexAggregationStdCall(pointPath.c_str(), folder.path("merged.x").c_str(), 0x10002, 1.5, 0.25, 3,
                                            7, 518, 2.5, 0, 0, nullptr),
              0U);
    EXPECT_THAT(folder.names(), testing::ElementsAre("merged.BAG", "points.pnt"));
    const std::string bytes = folder.read("merged.BAG");
    // The header's fields lie at offsets such as 13 and 37, which are not aligned for their types,
    // so they are read through the platform's helpers.
    const auto whole = [&](std::size_t offset) { return platform::get<std::int32_t>(&bytes[offset]); };
    const auto real = [&](std::size_t offset) { return platform::getF64(&bytes[offset]); };
    const auto word = [&](std::size_t offset) { return platform::get16(&bytes[offset]); };
    const auto text = [&](std::size_t offset) { return std::string(&bytes[offset]); };
    EXPECT_EQ(bytes.substr(0, 5), "VIZO7");
    EXPECT_EQ(real(13), std::ranges::max(records, {}, &PointRecord::x).x);
    EXPECT_EQ(platform::getF32(&bytes[37]), std::ranges::min(records, {}, &PointRecord::value).value);
    EXPECT_EQ(std::tuple(whole(45), word(49), real(51), real(59), word(67), real(69), word(77), real(79)),
              std::tuple(500, 2, 1.5, 0.25, 3, 7, 518, 2.5));
    EXPECT_EQ(std::tuple(text(91), text(123), bytes[155], text(156), text(188), text(512), text(768)),
              std::tuple("Water table", "fathoms", 'A', "Depth", "m", flatClause, "/data/wells.tab"));
    // For 500 points on a square kilometre the first size tried, three squares, is large enough.
    EXPECT_EQ(std::tuple(real(220), real(228), real(252), real(260)), std::tuple(-21, 1029, 525, 21));
    EXPECT_EQ(whole(268), 500 - (whole(272) - whole(280)) - (whole(276) - whole(284)));
    EXPECT_EQ(bytes.substr(296, 216), std::string(216, '\0'));
    EXPECT_EQ(bytes.size(), 1024U + 20 * whole(268));

    const AggPointFileHeader header = readAggHeader(projectPath);
    const auto order = [&](const PointRecord& point) { return std::pair(bucketIn(header, point), point.x); };
    EXPECT_TRUE(std::ranges::is_sorted(aggregatedPoints(), {}, order));
}

TEST_F(Aggregation, EqualValuesAreStoredAsAHalf) {
    for (const float value : {0.0F, -3.0F, 1e30F}) {
        ASSERT_EQ(aggregate({{0, 0, value}, {5, 5, value}}), 0U);
        // Records of 20 bytes follow the 1024 bytes of the header, so this is byte 12 of the
        // second record. It holds 0.5 for all three values.
        EXPECT_EQ(platform::getF32(&folder.read("merged.BAG")[1024 + 32]), 0.5F);
    }
}

TEST_F(Aggregation, TheOrderOfRowsDecidesNothing) {
    // On a lattice many points share an x or are equally far apart; some places were sampled twice.
    Records records = sampled(placed(lattice(30, 30), 10), [](Point2 place) { return std::round(rough(place)); });
    // The first 200 places get a second point with another value, so the coincident step has to
    // merge them whichever of the two comes first.
    for (std::size_t i = 0; i < 200; ++i) records.push_back({records[i].x, records[i].y, static_cast<float>(i % 7)});
    Records reversed = records;
    std::ranges::reverse(reversed);
    for (const std::int16_t technique : {0, 1, 2}) {
        const ComplexAggregationParams params{.technique = technique,
                                              .coincidentDistance = 0.1,
                                              .coincidentMethod = Statistic::Average,
                                              .aggregationDistance = 14};
        ASSERT_EQ(aggregate(records, params), 0U);
        const std::string bytes = folder.read("merged.BAG");
        ASSERT_EQ(aggregate(reversed, params), 0U);
        EXPECT_TRUE(folder.read("merged.BAG") == bytes) << technique;
    }
}

TEST_F(Aggregation, IsTheSameOnOneThread) {
    const ComplexAggregationParams params{.technique = Technique::ClusterDensity, .aggregationDistance = 0.02};
    ASSERT_EQ(aggregate(sampled(scattered(5000), rough), params), 0U);
    const std::string bytes = folder.read("merged.BAG");
    // The limit lasts as long as this object, so it needs a name and must stand after the first
    // run. The second run reads the points that the first one left.
    const platform::WorkerLimit one(1);
    ASSERT_EQ(natneigh::luComplexAggregationVarA(withPaths(params)), 0U);
    EXPECT_TRUE(folder.read("merged.BAG") == bytes);
}

TEST_F(Aggregation, RefusesBadInput) {
    const Records two{{0, 0, 1}, {1, 1, 2}};
    // Each entry spoils one parameter and leaves the rest at their defaults. The coincident method
    // 6 is a valid statistic for groups, the weighted one, but is refused for coincident points.
    const ComplexAggregationParams refused[] = {{.technique = 3},
                                                {.technique = -1},
                                                {.densityExponent = NAN},
                                                {.coincidentDistance = -1},
                                                {.coincidentMethod = 6},
                                                {.coincidentMethod = -2},
                                                {.aggregationDistance = -1},
                                                {.aggregationDistance = NAN},
                                                {.aggregationDistance = INFINITY}};
    for (const ComplexAggregationParams& params : refused) EXPECT_EQ(aggregate(two, params), outOfRange);
    const auto run = [](const std::string& input, const std::string& output) {
        return natneigh::luComplexAggregationVarA({.pointFile = input.c_str(), .outputName = output.c_str()});
    };
    EXPECT_EQ(natneigh::luComplexAggregationVarA({}), outOfRange);
    EXPECT_EQ(run(folder.path("none"), projectPath), status::cannotOpen);
    EXPECT_EQ(run(pointPath, folder.path("none/merged.BAG")), status::cannotCreateAggFile);
    // The output own.tab turns into own.BAG, which is the input itself, so the run is refused
    // before it can overwrite its own points.
    EXPECT_EQ(run(folder.write("own.BAG", folder.read("points.pnt")), folder.path("own.tab")), outOfRange);
    EXPECT_EQ(run(folder.write("own.BAG", folder.read("points.pnt").substr(0, 720)), projectPath), status::readFailed);
    EXPECT_EQ(run(folder.write("own.BAG", std::string(800, 'x')), projectPath), status::wrongFileKind);
    EXPECT_EQ(aggregate({{0, 0, 1}}), status::fewerThanTwoPoints);
    EXPECT_EQ(platform::lastError(), status::fewerThanTwoPoints);
    // None of the refused runs may leave an output behind; own.BAG is the input written above.
    EXPECT_THAT(folder.names(), testing::ElementsAre("own.BAG", "points.pnt"));
}

TEST_F(Aggregation, LeavesNothingAfterACancelOrOnAFullDisk) {
    writePoints(sampled(scattered(300), rough));
    for (const std::int16_t technique : {0, 1, 2}) {
        // Asks for both merging steps, the point table and both extra tables, so that a cancel or
        // a full disk can strike while any of these outputs is being made.
        auto params = withPaths({.technique = technique,
                                 .coincidentDistance = 0.001,
                                 .coincidentMethod = Statistic::Average,
                                 .aggregationDistance = 0.05,
                                 .writePointTable = 1,
                                 .extraTables = ExtraTable::Regions | ExtraTable::Ellipses});
        const auto run = [&](ProgressCallback progress) {
            params.progress = progress;
            return natneigh::luComplexAggregationVarA(params);
        };
        expectCleanCancels(run);
        expectCleanFailuresOnFullDisk([&] { return run(nullptr); });
    }
}

TEST(Status, CallersKnowTheCodesByTheseNumbers) {
    // The numbers are written out in full, so a change in errorCode or in a constant shows here.
    // Row 3 appears as the 3 above the low 12 bits in 0x2000311E.
    const std::pair<LuErrorCode, LuErrorCode> codes[] = {{status::unreadableBoundaryRow(3), 0x2000311E},
                                                         {status::unreadableBoundaryRow(70'000), 0x23FFF11E},
                                                         {status::fewerThanTwoPoints, 0x24399154},
                                                         {status::cannotCreateAggFile, 0x206A6102},
                                                         {status::noMemoryToRead, 0x20391105},
                                                         {status::noMemoryToAggregate, 0x206AF105},
                                                         {status::apiNotLoaded, 0x202701DF},
                                                         {status::cannotOpenProject, 0x20270102},
                                                         {status::fewerThanThreePoints, 0x207AD1DF},
                                                         {status::pointsOnOneLine, 0x207BF1DF},
                                                         {status::pointWithoutNeighbour, 0x207B21DF},
                                                         {status::noMemoryToInterpolate, 0x20781105},
                                                         {status::boundaryNotRegion, 0x201AF11D},
                                                         {status::badCoordSys, 0x20000179},
                                                         {status::cannotCreateHullTable, 0x207CE102}};
    for (const auto& [code, number] : codes) EXPECT_EQ(code, number);
}

}  // namespace
}  // namespace natneigh
