/*
 * Tests variograms from points or grids to the status and the arrays a caller receives. Statistics
 * are compared with a slow computation by definition, a choice of points with all of them, and
 * fitted models with simulated fields of known parameters. The Variogram fixture holds one
 * request, one model and one set of outputs. A successful run replaces the request's lag count and
 * size by those kept, so a second run in a case starts from these unless they are set again. The
 * last cases call the library through its exported names and free the blocks it hands out.
 */
#include <gmock/gmock.h>

#include <numbers>

#include "engines/estimators/tests/point_runs.h"
#include "engines/geostat/semivar/foreign_records.h"
#include "engines/geostat/semivar/luSemivar.h"
#include "platform/module.h"
#include "platform/parallel.h"

namespace semivar {
namespace {

using estimators::Points;
using std::numbers::pi;
using testing::ElementsAre;
using ValuePairs = std::vector<std::pair<double, double>>;

/// By its definition, with the values as both variables.
double statisticOf(int type, const ValuePairs& pairs) {
    // Needs at least one pair: an empty bin would give NaN, which ASSERT_NEAR refuses, so the
    // points must fill each bin that is compared.
    const auto mean = [&](auto term) {
        double sum = 0;
        for (const auto& [tail, head] : pairs) sum += term(tail, head);
        return sum / static_cast<double>(pairs.size());
    };
    // Tails and heads have means of their own, because the two ends of the pairs in one direction
    // are not the same set of samples.
    const double tails = mean([](double a, double) { return a; });
    const double heads = mean([](double, double b) { return b; });
    const double squares = mean([](double a, double b) { return (a - b) * (a - b); });
    const double covariance = mean([&](double a, double b) { return (a - tails) * (b - heads); });
    const double deviations = std::sqrt(mean([&](double a, double) { return (a - tails) * (a - tails); }) *
                                        mean([&](double, double b) { return (b - heads) * (b - heads); }));
    switch (type) {
        case Covariance: return covariance;
        case Correlogram: return deviations < 1e-5 ? 0 : covariance / deviations;
        // The semivariance divided by the square of the mean of both ends.
        case GeneralRelative: return squares / (2 * std::pow((tails + heads) / 2, 2));
        case PairwiseRelative: return mean([](double a, double b) { return std::pow(2 * (a - b) / (a + b), 2); }) / 2;
        case OfLogarithms:
            // A pair with a value of 0 or less adds nothing but still counts in the divisor.
            return mean([](double a, double b) { return a > 0 && b > 0 ? std::pow(std::log(a / b), 2) : 0; }) / 2;
        case Rodogram: return mean([](double a, double b) { return std::sqrt(std::abs(a - b)); }) / 2;
        case Madogram: return mean([](double a, double b) { return std::abs(a - b); }) / 2;
        // Two of the nine types end here. With the same values as both variables, the product of
        // the two differences is the squared difference.
        default: return squares / 2;
    }
}

/// The pairs of each direction and lag, from all ordered pairs of points.
std::vector<std::vector<ValuePairs>> slowPairs(const Points& points, const VariogramControl& control) {
    std::vector bins(control.directions(), std::vector<ValuePairs>(control.lagCount));
    // Both orders of a pair are visited, and each point meets itself at lag 0, so the counts can
    // be compared with the builder's for equality.
    for (const spatial::PointRecord& tail : points) {
        for (const spatial::PointRecord& head : points) {
            if (std::min(tail.value, head.value) < control.lower || std::max(tail.value, head.value) > control.upper)
                continue;
            const double distance = std::hypot(head.x - tail.x, head.y - tail.y);
            // With a lag size of 4, a distance of 2 gives 1 and falls in lag 1, 3 gives 1.25 and
            // falls in lag 2, and 6.1 falls in lag 3. Lag 1 is thus half as wide as the others.
            const int lag = distance > 1e-5 ? static_cast<int>(std::ceil(distance / control.lagSize + 0.5)) : 0;
            // East comes first in atan2, so the angle runs clockwise from north.
            const double azimuth = std::atan2(head.x - tail.x, head.y - tail.y) * 180 / pi;
            for (int d = 0; d < control.directions() && lag < control.lagCount; ++d) {
                // The remainder takes the short way round: -170 against an azimuth of 200 differ
                // by 10, not by 370.
                if (lag > 0 && std::abs(std::remainder(azimuth - control.azimuths[d], 360)) > control.tolerances[d])
                    continue;
                bins[d][lag].emplace_back(tail.value, head.value);
                // Windows may overlap, and the first that holds a pair takes it. A pair at lag 0
                // has no direction and goes into all of them.
                if (lag > 0) break;
            }
        }
    }
    return bins;
}

class Variogram : public estimators::PointRun {
protected:
    // Uses the point file that the case wrote last, and writes over the request, the model and the
    // outputs.
    LuErrorCode run(ProgressCallback progress = nullptr) {
        return luVariogram(input(), &request, &model, out[0], out[1], out[2], out[3], out[4], out[5], progress);
    }

    // Two directions, north and east, each 45 degrees to either side, with 20 lags of size 5. The
    // limits let ordinary values through.
    VCD_Trans request{2, 1, 20, 5, 0, {0, 90}, {45, 45}, -1e9F, 1e9F, {Semivariogram}};
    VMD_Trans model;
    // Room for 300 lags in each direction. A case that leaves the lag count open must stay below
    // that; the strip comes to about 250.
    float out[6][300] = {};
};

TEST_F(Variogram, EveryStatisticAgreesWithTheSlowWay) {
    // Around 1e6 the differences are small against the values, so sums of plain squares would lose
    // the digits that matter.
    for (const double level : {0.0, 1e6}) {
        Points points = estimators::randomPoints(400, {{500000, 6200000}, {500100, 6200060}}, level - 1, level + 10);
        // A second sample at the place of the first, so that lag 0 can hold more than samples
        // paired with themselves.
        points.push_back({points[0].x, points[0].y, static_cast<float>(level + 5)});
        const geostat::LoadedTable table(write(points));
        VariogramIrregularly builder(3, 9, nullptr);
        // The windows overlap between 40 and 60 degrees, which tests that a pair counts once, in
        // the first that holds it.
        builder.SetAzimuths(std::array{10.0F, 70.0F, 200.0F}.data());
        builder.SetTolerances(std::array{50.0F, 30.0F, 90.0F}.data());
        // The values run from level - 1 to level + 10, so both limits drop some of them.
        builder.SetTrimmingLimits(static_cast<float>(level - 0.5), static_cast<float>(level + 9));
        builder.lagSize = 4;
        builder.lagCount = 12;
        ASSERT_EQ(builder.VariogramBuilder(table.table(), nullptr), 12);

        const auto bins = slowPairs(points, builder);
        // One number for direction and lag: bin 17 is direction 1, lag 5.
        for (int bin = 0; bin < 3 * 12; ++bin) {
            const ValuePairs& pairs = bins[bin / 12][bin % 12];
            ASSERT_EQ(builder.counts[bin / 12][bin % 12], std::ssize(pairs));
            for (int type = 1; type <= 9; ++type) {
                const double expected = statisticOf(type, pairs);
                ASSERT_NEAR(builder.results[type - 1][bin / 12][bin % 12], expected, 1e-5 * std::abs(expected))
                    << type << " " << bin;
            }
        }
        // The comparison is exact, not within a tolerance. The sums must be joined in an order
        // that does not depend on the number of workers.
        const VariogramResults byMany = builder.results;
        const platform::WorkerLimit alone(1);
        builder.VariogramBuilder(table.table(), nullptr);
        EXPECT_TRUE(builder.results == byMany);
    }
}

/// Readings close together along lines that lie far apart, of which a plain choice has next to no near pairs.
Points readingsAlongLines() {
    Points points = estimators::randomPoints(6000, {{0, 0}, {1000, 1000}}, 0, 0.2);
    for (spatial::PointRecord& point : points) {
        point.y = 100 * std::floor(point.y / 100);
        point.value += static_cast<float>(std::sin(point.x / 15) + std::cos(point.y / 130 + point.x / 90));
    }
    return points;
}

TEST_F(Variogram, AChoiceOfManyPointsTellsWhatAllWouldTell) {
    const geostat::LoadedTable table(write(readingsAlongLines()));
    VariogramIrregularly all(1, 1, nullptr);
    all.tolerances = {90};
    all.lagSize = 4;
    all.lagCount = 100;
    // Copied before either is built, so the two differ in the number of samples paired and in
    // nothing else.
    VariogramIrregularly some = all;
    some.mostPaired = 1000;
    ASSERT_EQ(all.VariogramBuilder(table.table(), nullptr), 100);
    ASSERT_EQ(some.VariogramBuilder(table.table(), nullptr), 100);
    // Near counts come from whole neighbourhoods and far ones from the choice, then are brought to
    // one scale. The share found at lag 50 must therefore hold at each lag.
    const double share = static_cast<double>(some.counts[0][50]) / all.counts[0][50];
    for (int lag = 1; lag < 100; ++lag) {
        const double expected = all.results[0][0][lag];
        ASSERT_NEAR(some.results[0][0][lag], expected, 0.1 * expected) << lag;
        ASSERT_NEAR(some.counts[0][lag], share * all.counts[0][lag], 0.2 * share * all.counts[0][lag]) << lag;
    }

    // The choice comes from a generator that starts alike each time, so another run, with one
    // worker, has to give identical results.
    const VariogramResults byMany = some.results;
    const platform::WorkerLimit alone(1);
    some.VariogramBuilder(table.table(), nullptr);
    EXPECT_TRUE(some.results == byMany);
}

/// A sum of waves whose frequencies are drawn so that the variogram is Gaussian (the spectral method), plus noise.
Points gaussianField(double nugget, double sill, double range, double side) {
    constexpr int waves = 1500;
    Points points = estimators::randomPoints(3000, {{0, 0}, {side, side}}, 0, 0);
    // A fixed seed, so the tolerances of the cases meet the same field at each run.
    std::mt19937 random(5);
    std::normal_distribution normal;
    for (int wave = 0; wave < waves; ++wave) {
        // Normal frequencies with deviation sqrt(2) / range give the covariance sill * exp(-(h /
        // range)^2), which is the library's Gaussian type.
        const geometry::Point2 frequency =
            std::numbers::sqrt2 / range * geometry::Point2{normal(random), normal(random)};
        const double phase = std::uniform_real_distribution(0.0, 2 * pi)(random);
        // A cosine of amplitude A has variance A * A / 2. With sqrt(2 * sill / waves) each wave
        // adds sill / waves, and together they add the sill.
        for (spatial::PointRecord& point : points) {
            point.value +=
                static_cast<float>(std::sqrt(2 * sill / waves) * std::cos(dot(frequency, {point.x, point.y}) + phase));
        }
    }
    // Noise without regard to place raises the semivariance by the nugget at any distance above 0.
    for (spatial::PointRecord& point : points) point.value += static_cast<float>(std::sqrt(nugget) * normal(random));
    return points;
}

TEST_F(Variogram, RecoversTheModelOfSimulatedData) {
    for (const double side : {1000.0, 0.1}) {
        write(gaussianField(20, 100, side / 30, side));
        // For a side of 1000 the range is 33.3 and the lag size 3.33: the curve rises over ten
        // lags, and 60 lags reach six ranges. The range may be off by one lag size.
        request = {1, 1, 60, static_cast<float>(side / 300), 0, {0}, {90}, -1e9F, 1e9F, {Semivariogram}};
        ASSERT_EQ(run(), 0U);
        EXPECT_EQ(model.type[0], Gaussian);
        EXPECT_NEAR(model.nugget, 20, 4);
        EXPECT_NEAR(model.sill[0], 100, 12);
        EXPECT_NEAR(model.range[0], side / 30, side / 300);
    }
}

TEST_F(Variogram, AStripKeepsTheLagsOfItsLongDirection) {
    write(estimators::randomPoints(300, {{0, 0}, {1000, 10}}));
    // With both at 0 the builder chooses the lag size, then takes as many lags as fit in half the
    // diagonal, plus one. Half of 1000 at a size of 2 gives about 250.
    request.lagCount = 0;
    request.lagSize = 0;
    ASSERT_EQ(run(), 0U);
    EXPECT_NEAR(request.lagSize, 2, 0.03);
    EXPECT_NEAR(request.lagCount, 250, 2);
    // Within 45 degrees of north a strip 10 wide has no pair farther apart than 14.1, which is lag
    // 8. The direction is filled up to the length of the longer one.
    EXPECT_EQ(out[0][30], noLagValue);
    // The nearest few hundred pairs decide the level.
    EXPECT_NEAR(VariogramModel(model).OmniDirVarModel(10), 81.0 / 12, 1.5);
}

TEST_F(Variogram, DegenerateInputsEndWithAStatus) {
    const auto statusFor = [&](const Points& points, int lagCount) {
        write(points);
        request.lagCount = lagCount;
        return run();
    };
    // Equal values give 0 at each lag, and zeros at the end are cut off as lags without pairs, so
    // none remains.
    EXPECT_EQ(statusFor(estimators::randomPoints(50, {{0, 0}, {100, 100}}, 4, 4), 20), status::noLagKept);
    EXPECT_EQ(statusFor({}, 0), status::noLagKept);
    // A single sample has an extent of 0, which makes one lag, and its pair with itself gives 0.
    EXPECT_EQ(statusFor({{1, 1, 1}}, 0), status::noLagKept);
    // The diagonal of 42.4 reaches lag 9 at a lag size of 5, so at most ten lags are kept, and 120
    // / 10 = 12 is above the limit of 10.
    EXPECT_EQ(statusFor(estimators::randomPoints(50, {{0, 0}, {30, 30}}), 120), status::tooFewLagsKept);
    // Samples in a line have no area, yet their spacing must not come out as 0.
    EXPECT_EQ(statusFor(estimators::randomPoints(50, {{3, 0}, {3, 100}}), 20), 0U);
    // The pair to the north is 10 apart, lag 3, with (2 - 1)^2 / 2 = 0.5. The other two, 30 and
    // 31.6 apart, fall in lag 7 of the east direction, so eight lags are kept, too few filled ones
    // for a fit.
    EXPECT_EQ(statusFor({{0, 0, 1}, {0, 10, 2}, {30, 0, 4}}, 20), status::fitFailed);
    EXPECT_EQ(request.lagCount, 8);
    EXPECT_THAT(std::vector(out[0], out[0] + 5), ElementsAre(0, 0, 0, 0.5, noLagValue));
    EXPECT_EQ(model.range[0], 10);
    // A callback that answers 0 cancels the run.
    EXPECT_EQ(run([](int) { return 0; }), status::plainCancel);

    // Each change is made to a fresh copy, so one wrong setting at a time is tested. The huge lag
    // count passes the first check and is refused by the builder's own limit.
    const VCD_Trans sound = request;
    for (const auto& spoil : std::vector<std::function<void()>>{
             [&] { request.directions = 7; }, [&] { request.statistics = 0; }, [&] { request.lagSize = NAN; },
             [&] { request.tolerance[1] = 0.5; }, [&] { request.upper = request.lower; },
             [&] { request.lagCount = 1 << 30; }}) {
        request = sound;
        spoil();
        EXPECT_EQ(run(), status::outOfRange);
    }
}

TEST_F(Variogram, OfDirectionsIsTheSameWhereverNorthLies) {
    VMD_Trans modelAcrossNorth;
    float acrossNorth[300];
    for (const float turn : {0.0F, 100.0F}) {
        Points winds = estimators::windsRoundNorth();
        // Turned by 100, values of 350 and 10 become 90 and 110, so the jump at north is gone.
        // Differences measured on the circle are the same before and after.
        for (spatial::PointRecord& wind : winds) wind.value = std::fmod(wind.value + turn, 360.0F);
        write(winds);
        turnValuesIntoDirections();
        request = {1, 1, 10, 5, 0, {0}, {90}, 0, 360, {Semivariogram}};
        ASSERT_EQ(run(), 0U);
        // The first pass is kept, because the second writes over the same outputs and model.
        if (turn == 0) {
            std::copy_n(out[0], 300, acrossNorth);
            modelAcrossNorth = model;
        }
    }
    EXPECT_THAT(out[0], testing::Pointwise(testing::FloatNear(1e-3F), acrossNorth));
    EXPECT_EQ(model.type[0], modelAcrossNorth.type[0]);
    EXPECT_NEAR(model.sill[0], modelAcrossNorth.sill[0], 0.01 * model.sill[0]);
}

TEST_F(Variogram, SemivariancesTooLargeToHoldAreNotFitted) {
    Points points = estimators::randomPoints(200, {{0, 0}, {100, 100}});
    // The value fits in a float, but its squared difference from the others does not.
    points[7].value = -3e38F;
    write(points);
    // The usual lower limit of -1e9 would drop the sample before it could do harm.
    request.lower = points[7].value;
    EXPECT_EQ(run(), status::fitFailed);
    // Even after a failed fit the caller receives a model that luVariogramModel would accept.
    EXPECT_TRUE(isSound(model));
}

TEST_F(Variogram, TheCorrelogramChangesTheRequest) {
    write(gaussianField(0, 100, 20, 300));
    // Fetched by its exported name, so this also tests that the library offers it to callers that
    // load it.
    auto* const correlogram = platform::loadModule("luSemivar.dll").proc<decltype(luCorrelogram)>("luCorrelogram");
    CRModel fit;
    ASSERT_EQ(correlogram(input(), &request, out[0], out[1], out[2], out[3], out[4], out[5], &fit, nullptr), 0U);
    EXPECT_EQ(request.type[0], 4);
    // Lag 0 pairs each sample with itself, which correlates perfectly.
    EXPECT_FLOAT_EQ(out[1][0], 1);
    EXPECT_NEAR(fit.a, 1.0 / 20, 0.02);
    EXPECT_EQ(correlogram(input(), &request, out[0], out[1], out[2], out[3], out[4], out[5], nullptr, nullptr),
              status::outOfRange);
}

geostat::T_net_parm slopeOf(double perEast, double perNorth) {
    geostat::T_net_parm net;
    net.place(0, 0, 10, 7, 1, 1);
    net.InitHeight();
    // The height is linear in column and row, so the difference between two nodes depends on their
    // offset alone, and each lag has one exact value.
    for (int i = 0; i < 70; ++i)
        net.heights[i / 10][i % 10] = static_cast<float>(perEast * (i % 10) + perNorth * int{i / 10});
    return net;
}

TEST(GriddedVariogram, OnASlopeEveryDirectionGivesItsParabola) {
    geostat::T_net_parm net = slopeOf(2, 3);
    geostat::T_net_parm doubled = slopeOf(4, 6);
    // One node without a value, away from the border. It belongs to two pairs of lag 1 in each
    // direction, hence the - 2 in the counts below.
    net.heights[3][4] = net.nullValue;
    geostat::TNet record{};
    geostat::SetTNet(net, record);
    // The second variable is twice the first, which gives the second statistic a known value.
    record.secondRows = doubled.heights.table();

    VariogramGridded builder(7, 2, nullptr);
    builder.azimuths = {0, 45, 90, 160, 250, 315, 360};
    builder.VariogramBuilder(record);
    EXPECT_FLOAT_EQ(builder.directionLag[1], std::numbers::sqrt2_v<float>);
    // Ten columns with six steps each from row to row. On the diagonal there are nine by six.
    EXPECT_EQ(builder.counts[0][1], 60 - 2);
    EXPECT_EQ(builder.counts[1][1], 54 - 2);
    // Seven rows allow no more than six steps north.
    EXPECT_EQ(builder.results[0][0][7], noLagValue);
    for (int d = 0; d < builder.directions(); ++d) {
        EXPECT_EQ(builder.results[0][d][0], noLagValue);
        // Three steps north rise by 9, which gives 81 / 2 = 40.5. For the second statistic one of
        // the two differences is doubled, so the half falls away.
        const double rise = 3 * builder.directionLag[d] * dot(directionOf(builder.azimuths[d]), {2, 3});
        EXPECT_NEAR(builder.results[0][d][3], rise * rise / 2, 1e-3) << d;
        EXPECT_NEAR(builder.results[1][d][3], rise * rise, 1e-3) << d;
    }
}

TEST(GriddedVariogram, UnevenLagsAreCastOntoTheShortest) {
    const Series ramp{0, 1, 2, 3, 4, 5, 6, 7, 8, 9};
    std::array<float, 2> lags{2, 1};
    // Both series are brought to a lag size of 1. The first, of ten values 2 apart, becomes 19:
    // its entry 3 lies between 1 and 2, at 1.5. The second ends at entry 9 and is filled up with
    // noLagValue.
    const VariogramResults cast = CastVarArray({{ramp, ramp}}, lags);
    ASSERT_EQ(cast[0][0].size(), 19U);
    EXPECT_THAT((Series{cast[0][0][3], cast[0][0][18], cast[0][1][9], cast[0][1][10]}),
                ElementsAre(1.5, 9, 9, noLagValue));
    EXPECT_EQ(lags[0], 1);
}

TEST_F(Variogram, ForeignCallersGetBlocksToFree) {
    const platform::Module library = platform::loadModule("luSemivar.dll");
    VCData settings{};
    library.proc<void(VCData*)>("VCDInitOrto")(&settings);
    const geostat::LoadedTable points(write(estimators::randomPoints(200, {{0, 0}, {100, 100}})));
    float*** results = library.proc<float***(const geostat::TTable*, VCData*, ProgressCallback)>(
        "VariogramIrregularlyBuilder")(&points.table(), &settings, nullptr);
    // Null pointers mark the ends: one statistic, with two directions.
    ASSERT_TRUE(results && !results[1] && !results[0][2]);
    VMData* const fit = library.proc<VMData*(float***, const VCData*)>("VariogramModeling")(results, &settings);
    EXPECT_EQ(fit->fitStatus, FitStatus::Fitted);
    EXPECT_TRUE(isSound(modelOf(*fit)));
    // What the record holds is released before the record itself.
    DelVMD(*fit);
    std::free(fit);
    freeResults(results);

    geostat::T_net_parm net = slopeOf(2, 3);
    geostat::TNet record{};
    geostat::SetTNet(net, record);
    results = library.proc<float***(const geostat::TNet*, VCData*)>("VariogramGriddedBuilder")(&record, &settings);
    // The returned block takes the place of the one passed in, and the lag count is updated
    // through its address.
    results = library.proc<float***(float***, float*, int, int, int*)>("CastVarArray")(results, settings.directionLag,
                                                                                       1, 2, &settings.lagCount);
    EXPECT_EQ(settings.lagCount, 9);
    // Direction 1 is east, where two steps rise by 4: 16 / 2 = 8.
    EXPECT_EQ(results[0][1][2], 8);
    freeResults(results);
    for (float* block : {settings.azimuths, settings.tolerances, settings.directionLag}) std::free(block);
}

// Callers built apart compare plain numbers, so a changed code would go unnoticed by the compiler.
// The bits from 26 up hold the class: 1 for the warning, 8 for the errors.
TEST(Status, CallersKnowTheCodesByTheseNumbers) {
    const std::pair<LuErrorCode, LuErrorCode> codes[] = {
        {status::noLagKept, 0x2000011F}, {status::tooFewLagsKept, 0x20000120}, {status::fitFailed, 0x04000130}};
    for (const auto& [code, number] : codes) EXPECT_EQ(code, number);
}

}  // namespace
}  // namespace semivar
