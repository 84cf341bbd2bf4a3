/*
 * Checks the model curves, the rules for their structures, and the fits of variograms and
 * correlograms. Most fit cases compute a series from a known curve, sometimes spoil a lag or add a
 * wave, and ask the fit for the parameters or the curve again. seriesOf takes its values from the
 * library's own curve, so those cases rest on the first one, which compares each type with its
 * formula. raggedSeries has a formula of its own, for series that no model meets exactly.
 */
#include <gmock/gmock.h>

#include "engines/geostat/semivar/luSemivar.h"
#include "engines/geostat/semivar/model_fit.h"

namespace semivar {
namespace {

using testing::ElementsAre;

// The expected numbers are shares of the sill at half the range and at the range. Exponential and
// Gaussian reach 1 - 1/e, about 63%, at the range. For Power the range is the exponent, and the 3
// given here acts as 2: 1.5 squared is 2.25 and 3 squared is 9.
TEST(VariogramModel, EachTypeHasItsShape) {
    const double e = std::exp(1.0);
    for (const auto& [type, atHalfRange, atRange] : {std::tuple{NoModel, 0.0, 0.0},
                                                     {Spherical, 0.6875, 1},
                                                     {Exponential, 1 - std::pow(e, -0.5), 1 - 1 / e},
                                                     {Gaussian, 1 - std::pow(e, -0.25), 1 - 1 / e},
                                                     {Power, 2.25, 9},
                                                     {HoleEffect, 1 - 2 * std::sin(0.5), 1 - std::sin(1)},
                                                     {Quadratic, 0.75, 1},
                                                     {RationalQuadratic, 0.2, 0.5}}) {
        const VariogramModel model(VMD_Trans{1, 2, {type}, {3}, {10}, {30}, {1}});
        // At distance 0 the curve gives the nugget of 2, not 0.
        EXPECT_EQ(model.OmniDirVarModel(0), 2) << type;
        EXPECT_FLOAT_EQ(model.OmniDirVarModel(1.5), static_cast<float>(2 + 10 * atHalfRange)) << type;
        // The offset (1.8, -2.4) is 3 long, exactly the range, and a ratio of 1 makes its
        // direction irrelevant.
        EXPECT_FLOAT_EQ(model.AnisVarModel(1.8F, -2.4F), static_cast<float>(2 + 10 * atRange)) << type;
    }
}

TEST(VariogramModel, HoldsOneToSixStructures) {
    VariogramModel model;
    for (int type = 1; type <= 6; ++type) EXPECT_TRUE(model.AddStructure(type));
    EXPECT_FALSE(model.AddStructure(Spherical));
    // An exponent of 3 is accepted but stored as 2, which the last line of this case sees.
    EXPECT_TRUE(model.SetStructure(3, Power, 3, 1, 0, 1, 0));
    EXPECT_FALSE(model.SetStructure(6, Power, 1, 1, 0, 1, 0));
    // Three removals at the front bring the Power structure from index 3 to 0. Two at index 1 then
    // take those behind it, and the last one left cannot be removed.
    for (const int index : {0, 0, 0, 1, 1}) EXPECT_TRUE(model.RemoveStructure(index));
    EXPECT_FALSE(model.RemoveStructure(0));
    EXPECT_EQ(std::tie(model.count, model.type[0], model.range[0]), std::tuple(1, Power, 2));
}

// The distances are 0, 0.001 and 0.002 with a range of 0.002, so the curve gives 1, then 1 + 16 *
// 0.6875 = 12, then 17. Across the main azimuth the ratio of 0.5 halves the range, and 17 is
// reached one lag earlier.
TEST(VariogramModel, CurvesFollowTheAnisotropyAlsoInDegrees) {
    const VCD_Trans request{2, 1, 3, 0.001F, 0, {30, 120}, {45, 45}, 0, 1};
    VMD_Trans model{1, 1, {Spherical}, {0.002F}, {16}, {30}, {0.5}, 0};
    float out[6][3] = {};
    const auto run = [&] { return luVariogramModel(&request, &model, out[0], out[1], out[2], out[3], out[4], out[5]); };
    ASSERT_EQ(run(), 0U);
    EXPECT_THAT(out[0], ElementsAre(1, 12, 17));
    // Without anisotropy the second output is not written.
    EXPECT_THAT(out[1], ElementsAre(0, 0, 0));
    model.anisotropic = 1;
    ASSERT_EQ(run(), 0U);
    EXPECT_THAT(out[0], ElementsAre(1, 12, 17));
    EXPECT_THAT(out[1], ElementsAre(1, 17, 17));

    // Each breaks one rule: no structure, too many, a negative nugget, an exponent above 2, an
    // unknown type, a range that is no number, and anisotropy with a ratio of 0.
    for (const VMD_Trans& unsound : {VMD_Trans{0},
                                     {7},
                                     {1, -0.1F, {1}, {1}, {1}},
                                     {1, 0, {Power}, {2.5}, {1}},
                                     {1, 0, {8}, {1}, {1}},
                                     {1, 0, {1}, {NAN}, {1}},
                                     {1, 0, {1}, {1}, {1}, {0}, {0}, 1}}) {
        model = unsound;
        EXPECT_EQ(run(), status::outOfRange);
    }
}

TEST(Model, DecaysAsTheExponentialFunction) {
    // The steps are tiny near 0 and grow by 1% later. Beyond about 708 exp(-x) is no longer a
    // normal double, and the ratio would lose its digits.
    for (double x = 0; x < 700; x = x * 1.01 + 1e-9) ASSERT_NEAR(decay(x) / std::exp(-x), 1, 1e-15) << x;
    EXPECT_EQ(decay(0), 1);
    EXPECT_LT(decay(1e300), 1e-300);
}

// Gives a series as the builder would: lag 0 is 0, and the nugget shows from lag 1 on.
Series seriesOf(const VMD_Trans& record, int lagCount, float lagSize) {
    Series series{0};
    for (int lag = 1; lag < lagCount; ++lag) {
        series.push_back(VariogramModel(record).OmniDirVarModel(static_cast<float>(lagDistance(lag, lagSize))));
    }
    return series;
}

TEST(ModelFit, FindsExactModelsAgainAtEveryScale) {
    for (const float lagSize : {0.0001F, 1.0F, 100.0F, 5000.0F}) {
        for (const auto& [type, rangeInLags] : {std::pair{Spherical, 30.0F},
                                                {Spherical, 6},
                                                {Exponential, 8},
                                                {Gaussian, 15},
                                                {HoleEffect, 8},
                                                {Quadratic, 25}}) {
            SCOPED_TRACE(testing::Message() << "type " << type << ", lag size " << lagSize);
            Series series = seriesOf({1, 10, {type}, {rangeInLags * lagSize}, {100}}, 60, lagSize);
            // A 0 stands for a lag without pairs. The fit must pass over it and not take it for a
            // semivariance that drops to 0.
            for (const int empty : {9, 10, 33}) series[empty] = 0;
            const VariogramModel fit = VariogramModeling({&series, 1}, 60, lagSize);
            EXPECT_EQ(fit.fitStatus, FitStatus::Fitted);
            EXPECT_EQ(fit.type[0], type);
            EXPECT_NEAR(fit.nugget, 10, 1);
            EXPECT_NEAR(fit.sill[0], 100, 1);
            EXPECT_NEAR(fit.range[0] / lagSize, rangeInLags, 0.02 * rangeInLags);
        }
    }
}

TEST(ModelFit, FindsAPowerModelAtEveryScale) {
    for (const float lagSize : {0.0001F, 1.0F, 5000.0F}) {
        // This sill makes the value at distance h equal (h / lagSize) to the power 1.5, so the
        // series has the same numbers at each scale. At 25 lags that is 125. The range is an
        // exponent here and does not grow with the lag size.
        const Series series = seriesOf({1, 0, {Power}, {1.5}, {std::pow(lagSize, -1.5F)}}, 40, lagSize);
        const VariogramModel fit = VariogramModeling({&series, 1}, 40, lagSize);
        EXPECT_EQ(fit.type[0], Power) << lagSize;
        EXPECT_NEAR(fit.range[0], 1.5, 0.02) << lagSize;
        EXPECT_NEAR(fit.OmniDirVarModel(25 * lagSize), 125, 1) << lagSize;
    }
}

TEST(ModelFit, FindsTheSillOfSmallValuesButNeverASillOf0) {
    const Series small = seriesOf({1, 1e-8F, {Spherical}, {20}, {1e-7F}}, 40, 1);
    EXPECT_NEAR(VariogramModeling({&small, 1}, 40, 1).sill[0], 1e-7, 1e-9);
    // Values below 0 allow no positive sill, so 0.0001 takes its place. That is no lower bound for
    // other sills, as the 1e-7 above shows.
    const Series negative(40, -1);
    EXPECT_FLOAT_EQ(VariogramModeling({&negative, 1}, 40, 1).sill[0], 0.0001F);
}

TEST(ModelFit, TakesTheLongestDirectionWhenTheFirstIsShort) {
    std::vector<Series> directions{Series(40, noLagValue), seriesOf({1, 0, {Gaussian}, {12}, {200}}, 40, 1)};
    // The first direction has three lags and then none. A fit that took it because it comes first
    // would have nothing to go on.
    std::ranges::copy(Series{0, 5, 5}, directions[0].begin());
    const VariogramModel fit = VariogramModeling(directions, 40, 1);
    EXPECT_EQ(fit.type[0], Gaussian);
    EXPECT_NEAR(fit.sill[0], 200, 1);

    // The same short direction alone cannot be fitted and gives the default model, whose range of
    // 10 does not depend on the lag size.
    const VariogramModel fallback = VariogramModeling({directions.data(), 1}, 3, 1);
    EXPECT_EQ(fallback.fitStatus, FitStatus::Failed);
    EXPECT_TRUE(fallback == (VMD_Trans{1, 0.05F, {Spherical}, {10}, {32}, {0}, {1}}));
}

/// The semivariogram of samples whose values rise and fall a little at great distances, as real ones do.
Series raggedSeries(double nugget, double range, double ripple) {
    Series series{0};
    for (int lag = 1; lag < 60; ++lag) {
        const double distance = lagDistance(lag, 1);
        // An exponential rise to 100, with a wave that repeats every 31 units (5 times 2 pi). The
        // wave is scaled by the rise, so it fades towards the origin; a ripple of 0.14 moves the
        // level by up to 14.
        const double rise = 1 - std::exp(-distance / range);
        series.push_back(static_cast<float>(nugget + 100 * rise * (1 + ripple * std::sin(distance / 5 - 2))));
    }
    return series;
}

TEST(ModelFit, TakesAWaveOnlyWhereItIsClear) {
    const Series slight = raggedSeries(10, 4, 0.14);
    EXPECT_NE(VariogramModeling({&slight, 1}, 60, 1).type[0], HoleEffect);
    const Series strong = raggedSeries(10, 4, 0.3);
    EXPECT_EQ(VariogramModeling({&strong, 1}, 60, 1).type[0], HoleEffect);
}

// The later lags alone would allow a higher nugget, but 1000 pairs at lag 1 say that near values
// differ by little.
TEST(ModelFit, HasNoNuggetThatTheNearestPairsLack) {
    Series series = raggedSeries(0, 3, 0.16);
    series[1] = 2;
    const PairCounts counts(60, 1000);
    EXPECT_LE(VariogramModeling({&series, 1}, 60, 1, {&counts, 1}).nugget, 3);
}

TEST(ModelFit, OneRepeatedSampleDoesNotDecideTheModel) {
    Series series = raggedSeries(10, 8, 0);
    PairCounts counts(60);
    for (int lag = 1; lag < 60; ++lag) counts[lag] = 20 * lag;
    const VariogramModel usual = VariogramModeling({&series, 1}, 60, 1, {&counts, 1});
    // With a single pair, lag 1 must count for next to nothing, whether its value is far too low
    // or far too high. The usual model is fitted before this, with 20 pairs there.
    counts[1] = 1;
    for (const float difference : {0.01F, 300.0F}) {
        series[1] = difference;
        const VariogramModel fit = VariogramModeling({&series, 1}, 60, 1, {&counts, 1});
        for (const float distance : {2.0F, 8.0F, 40.0F}) {
            const float expected = usual.OmniDirVarModel(distance);
            EXPECT_NEAR(fit.OmniDirVarModel(distance), expected, 0.1 * expected) << difference << " " << distance;
        }
    }
}

// A level series could be explained by a nugget alone. The single lag of 400 must not lift the
// level much either.
TEST(ModelFit, LeavesMostOfALevelSeriesToTheStructure) {
    Series series(60, 100);
    series[40] = 400;
    const VariogramModel fit = VariogramModeling({&series, 1}, 60, 1, {}, 2);
    EXPECT_LT(fit.nugget, 50) << "kriging would give the mean of the neighbours";
    EXPECT_NEAR(fit.OmniDirVarModel(20), 100, 30);
}

TEST(ModelFit, SlightRipplesDoNotHideAUsualType) {
    for (const auto& [nugget, range, ripple] : {std::tuple{0.0, 8.0, 0.06}, {10, 8, 0.06}, {10, 12, 0.1}}) {
        const Series series = raggedSeries(nugget, range, ripple);
        EXPECT_EQ(VariogramModeling({&series, 1}, 60, 1).type[0], Exponential) << nugget << " " << range;
    }
}

// The series is nearly level from the first lags on, while the samples are 6 apart.
TEST(ModelFit, SeesNothingFinerThanTheSamplesAreApart) {
    const Series series = raggedSeries(0, 0.5, 0);
    const VariogramModel fit = VariogramModeling({&series, 1}, 60, 1, {}, 6);
    EXPECT_GT(fit.OmniDirVarModel(1), 50) << "as a nugget";
    // The rise must not be complete at the spacing of 6. An exponential curve reaches 97% at 3.5
    // ranges, so its range would have to exceed about 1.7.
    EXPECT_LT(fit.OmniDirVarModel(6) - fit.nugget, 0.97 * (fit.OmniDirVarModel(50) - fit.nugget));
}

TEST(ModelFit, FindsACorrelogramInMetresAndInDegrees) {
    for (const float lagSize : {0.001F, 1000.0F}) {
        Series series;
        for (int lag = 0; lag < 40; ++lag) {
            // The correlogram falls as exp(-a h) + b h. The series is computed in lags and the fit
            // answers per unit of distance, hence the products with the lag size below.
            series.push_back(static_cast<float>(std::exp(-0.2 * lagDistance(lag, 1)) - 0.004 * lagDistance(lag, 1)));
        }
        const CRModel fit = FitCorrelogram({&series, 1}, 40, lagSize).value();
        EXPECT_NEAR(fit.a * lagSize, 0.2, 0.004);
        EXPECT_NEAR(fit.b * lagSize, -0.004, 0.0002);
    }
}

// After 36 of the 700 lags the curve is below 0.001. The long level tail must not draw the fit
// away from the few lags that hold the decay.
TEST(ModelFit, FindsACorrelogramThatDiesOutWithinTheFirstLags) {
    Series series;
    for (int lag = 0; lag < 700; ++lag) series.push_back(static_cast<float>(std::exp(-0.193 * lagDistance(lag, 1))));
    const CRModel fit = FitCorrelogram({&series, 1}, 700, 1).value();
    EXPECT_NEAR(fit.a, 0.193, 0.001);
    EXPECT_NEAR(fit.b, 0, 1e-6);
}

}  // namespace
}  // namespace semivar
