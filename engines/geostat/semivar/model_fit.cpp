#include "engines/geostat/semivar/model_fit.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numeric>
#include <vector>

#include "platform/parallel.h"

namespace semivar {
namespace {

using geostat::vectN;

/// Nugget and sill trade against each other along a narrow valley, in which coarser steps stop several percent short.
constexpr double fitPrecision = 1e-5;
constexpr int maxStall = 20;

/// So many pairs tell their semivariance within half of it.
constexpr double telling = 30;

struct FitData {
    vectN lags;
    vectN values;
    vectN pairs;
    vectN weights;
    double leastReach = 0;  ///< the shortest distance over which a structure may rise

    /// The mean squared residual of a curve, in proportion to the values.
    template <class Curve>
    double misfitOf(const Curve& curve) const {
        const auto count = static_cast<double>(values.size());
        const double meanValue = std::accumulate(values.begin(), values.end(), 0.0) / count;
        double squares = 0;
        for (std::size_t i = 0; i < lags.size(); ++i) {
            const double residual = curve(lags[i]) - values[i];
            squares += weights[i] * residual * residual;
        }
        return squares / (count - 1) / (meanValue != 0 ? meanValue * meanValue : 1);
    }
};

/// All lags weigh alike.
std::optional<FitData> fitDataOf(std::span<const Series> directions, int lagCount, float lagSize,
                                 std::span<const PairCounts> counts = {}) {
    constexpr std::size_t leastValues = 3;
    if (directions.empty()) return std::nullopt;
    const auto lengthOf = [](const Series& series) {
        return std::find(series.begin(), series.end(), noLagValue) - series.begin();
    };
    const bool isShort = 2 * lengthOf(directions[0]) < lagCount;
    const auto number = isShort ? std::ranges::max_element(directions, {}, lengthOf) - directions.begin() : 0;
    const Series& series = directions[number];

    FitData data;
    for (int lag = 1; lag < lagCount - 1 && lag < std::ssize(series); ++lag) {
        if (series[lag] == 0 || series[lag] == noLagValue) continue;
        data.lags.push_back(lagDistance(lag, lagSize));
        data.values.push_back(series[lag]);
        // Without counts there are taken to be enough pairs, and the points to be evenly spread: the pairs of a lag
        // then grow with its distance.
        data.pairs.push_back(counts.empty() ? telling * lag : static_cast<double>(counts[number][lag]));
        data.weights.push_back(1);
    }
    return data.lags.size() < leastValues ? std::nullopt : std::optional(data);
}

/// The mean over the first so many pairs.
double meanOfNearest(double pairs, const FitData& data) {
    double count = 0;
    double sum = 0;
    for (std::size_t i = 0; i < data.pairs.size() && count < pairs; ++i) {
        count += data.pairs[i];
        sum += data.pairs[i] * data.values[i];
    }
    return sum / count;
}

/// A nugget cannot exceed what the nearest pairs differ by. Few samples, or
/// samples in clusters, make that as much as the far pairs differ by: the nugget would take the whole sill, and kriging
/// would give the mean of the neighbours. So it also leaves most of the level to the structure. One lag alone says
/// nothing about that level, least of all the largest.
double mostNuggetFor(const FitData& data) {
    const double level = meanOfNearest(std::numeric_limits<double>::infinity(), data);
    return std::max(std::min(1.5 * meanOfNearest(telling, data), level / 3), 0.0);
}

/// The places of a candidate's parameters.
enum Parameter { Nugget, Sill, Range };

constexpr auto usualTypes = {Spherical, Exponential};
constexpr auto otherTypes = {Gaussian, Power, Quadratic, RationalQuadratic};

struct Candidate {
    std::int32_t type;
    bool withNugget;
    std::optional<geostat::Minimum> fit{};
};

/// The distance at which a structure of range 1 has all but reached its sill, or a wave its crest.
double reachOf(std::int32_t type) {
    switch (type) {
        case Exponential: return 3;
        case Gaussian: return 1.7;
        case HoleEffect:
        case RationalQuadratic: return 4.4;
        default: return 1;
    }
}

/// A power structure is searched by its value at the last lag: its slope would change by orders of magnitude with the
/// exponent, in a valley too narrow to follow.
std::optional<geostat::Minimum> fitOf(const Candidate& candidate, const FitData& data) {
    constexpr double stepsPerStart = 64;
    constexpr double leastExponent = 0.1;
    const double largest = std::max(geostat::ArrayMax(data.values), 0.0);
    const double last = data.lags.back();
    const double beforeLast = data.lags[data.lags.size() - 2];
    const double mostNugget = candidate.withNugget ? mostNuggetFor(data) : 0;

    const bool power = candidate.type == Power;
    const vectN start = power ? vectN{0, largest, 1} : vectN{0, largest / 2, beforeLast};
    const double leastRange = std::max(std::min(0.1, beforeLast / 100), data.leastReach / reachOf(candidate.type));
    const vectN lower{0, 0, power ? leastExponent : std::min(leastRange, beforeLast / 2)};
    const vectN upper{mostNugget, 2 * start[Sill], power ? maxPowerExponent : last};
    const vectN steps{2 * mostNugget / stepsPerStart, start[Sill] / stepsPerStart, start[Range] / stepsPerStart};

    const auto objective = [&](const vectN& guess) {
        const double unit = power ? last : guess[Range];
        return data.misfitOf([&](double lag) {
            return guess[Nugget] + guess[Sill] * unitShape(candidate.type, lag / unit, guess[Range]);
        });
    };
    std::optional<geostat::Minimum> fit =
        geostat::HookeJeeves(objective, start, steps, lower, upper, fitPrecision, maxStall);
    if (fit && power) fit->point[Sill] /= std::pow(last, fit->point[Range]);
    return fit;
}

/// Of equally good candidates the simpler type wins, and then the one without a nugget.
std::optional<Candidate> bestCandidate(const FitData& data, std::initializer_list<ModelType> types) {
    std::vector<Candidate> candidates;
    for (const ModelType type : types) candidates.insert(candidates.end(), {{type, false}, {type, true}});
    platform::parallelFor(candidates.size(), 1, [&](platform::Share share) {
        candidates[share.begin].fit = fitOf(candidates[share.begin], data);
    });
    std::erase_if(candidates, [](const Candidate& candidate) { return !candidate.fit; });
    if (candidates.empty()) return std::nullopt;
    return *std::ranges::min_element(candidates, {}, [](const Candidate& candidate) { return candidate.fit->value; });
}

/// Whether the misfit is lower by a share. On a ragged series the misfits of all types are alike, and chance would
/// choose among them.
bool isBetter(const std::optional<Candidate>& candidate, const std::optional<Candidate>& other, double share) {
    return candidate && (!other || candidate->fit->value < (1 - share) * other->fit->value);
}

/// Most things measured on the ground vary as the usual types do: in proportion to the distance at first. The others
/// promise more, such as a smooth surface, and must earn it.
std::optional<Candidate> bestWithoutWave(const FitData& data) {
    const std::optional<Candidate> usual = bestCandidate(data, usualTypes);
    const std::optional<Candidate> other = bestCandidate(data, otherTypes);
    return isBetter(other, usual, 0.1) ? other : usual;
}

/// A wave follows any ragged series a little better than a curve that only rises, and kriging then draws rings round
/// the samples. So it must be clearly better, over near and far lags alike.
std::optional<Candidate> clearWave(const FitData& data) {
    const std::optional<Candidate> wave = bestCandidate(data, {HoleEffect});
    const bool isClear =
        isBetter(wave, bestCandidate(data, usualTypes), 0.2) && isBetter(wave, bestCandidate(data, otherTypes), 0.2);
    return isClear ? wave : std::nullopt;
}

/// Kriging draws on near samples, so the model must fit best near the origin: a lag weighs its pairs over its squared
/// distance (Zhang, van Eijkeren and Heemink, 1995). None counts as nearer than the one by which there are enough
/// pairs, or a single repeated sample would decide the model.
void weighNearLags(FitData& data) {
    std::size_t nearest = 0;
    for (double pairs = data.pairs[0]; pairs < telling && nearest + 1 < data.lags.size(); pairs += data.pairs[nearest])
        ++nearest;
    for (std::size_t i = 0; i < data.lags.size(); ++i) {
        const double inNearest = std::max(data.lags[i] / data.lags[nearest], 1.0);
        data.weights[i] = data.pairs[i] / (inNearest * inNearest);
    }
}

VariogramModel modelOf(std::int32_t type, const vectN& parameters, FitStatus status) {
    VariogramModel model;
    model.AddStructure(type);
    model.SetStructure(0, type, static_cast<float>(parameters[Range]), static_cast<float>(parameters[Sill]), 0, 1,
                       static_cast<float>(parameters[Nugget]));
    model.fitStatus = status;
    return model;
}

VariogramModel defaultModel() {
    return modelOf(Spherical, {0.05, 32, 10}, FitStatus::Failed);
}

/// Keeps a sill above 0 without drowning semivariances that are small themselves.
double leastSillFor(const FitData& data) {
    const double largest = geostat::ArrayMax(data.values);
    return 0.0001 * (largest > 0 ? std::min(largest, 1.0) : 1);
}

/// A model that leaves the origin level promises a perfectly smooth surface. Without a nugget, kriging then blows the
/// least noise between close samples up into spikes, and calls them exact.
double leastNuggetFor(std::int32_t type, const vectN& parameters, const FitData& data) {
    constexpr double smoothExponent = 1.5;
    if (type == Gaussian || type == HoleEffect || type == RationalQuadratic) return parameters[Sill] / 100;
    if (type != Power || parameters[Range] <= smoothExponent) return 0;
    return parameters[Sill] * std::pow(data.lags.back(), parameters[Range]) / 1000;
}

}  // namespace

VariogramModel VariogramModeling(std::span<const Series> directions, int lagCount, float lagSize,
                                 std::span<const PairCounts> counts, double spacing) {
    std::optional<FitData> data = fitDataOf(directions, lagCount, lagSize, counts);
    if (!data) return defaultModel();
    // With a range that ends before the next sample, kriging draws a spot round each one on a level ground.
    constexpr double leastSpacings = 3;
    data->leastReach = leastSpacings * spacing;
    std::optional<Candidate> best = clearWave(*data);
    if (!best) {
        weighNearLags(*data);
        best = bestWithoutWave(*data);
    }
    if (!best) return defaultModel();

    vectN parameters = best->fit->point;
    parameters[Nugget] = std::max(parameters[Nugget], leastNuggetFor(best->type, parameters, *data));
    // A slope is per unit of distance, and may rightly be tiny.
    if (best->type != Power || parameters[Sill] == 0) {
        parameters[Sill] = std::max(parameters[Sill], leastSillFor(*data));
    }
    const VariogramModel model = modelOf(best->type, parameters, FitStatus::Fitted);
    return isSound(model) ? model : defaultModel();
}

std::optional<CRModel> FitCorrelogram(std::span<const Series> directions, int lagCount, float lagSize) {
    std::optional<FitData> data = fitDataOf(directions, lagCount, lagSize);
    if (!data) return std::nullopt;

    // With the last lag as the unit of distance, the fixed steps and bounds suit metres as well as degrees.
    const double unit = data->lags.back();
    data->lags *= 1 / unit;
    const auto objective = [&](const vectN& guess) {
        return data->misfitOf([&](double lag) { return std::exp(-guess[0] * lag) + guess[1] * lag; });
    };
    // At the fastest decay nothing is left at the first lag. The search starts from the best of ever faster ones.
    const double fastest = 50 / data->lags.front();
    double start = 0.1;
    for (int doublings = 1; std::ldexp(0.1, doublings) < fastest; ++doublings) {
        const double decay = std::ldexp(0.1, doublings);
        if (objective({decay, 0}) < objective({start, 0})) start = decay;
    }
    const auto fit = geostat::HookeJeeves(objective, {start, 0}, {start / 10, 0.01}, {1e-10, -1}, {fastest, 1},
                                          fitPrecision, maxStall);
    if (!fit) return std::nullopt;
    return CRModel{fit->point[0] / unit, fit->point[1] / unit};
}

}  // namespace semivar
