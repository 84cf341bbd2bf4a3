#include "engines/geostat/semivar/model_fit.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace semivar {
namespace {

using geostat::vectN;

constexpr double fitPrecision = 0.001;

struct FitData {
    vectN lags;
    vectN values;

    /// The mean squared residual of a curve, in proportion to the values.
    template <class Curve>
    double misfitOf(const Curve& curve) const {
        const auto count = static_cast<double>(values.size());
        const double meanValue = std::accumulate(values.begin(), values.end(), 0.0) / count;
        double squares = 0;
        for (std::size_t i = 0; i < lags.size(); ++i) {
            const double residual = curve(lags[i]) - values[i];
            squares += residual * residual;
        }
        return squares / (count - 1) / (meanValue != 0 ? meanValue * meanValue : 1);
    }
};

std::optional<FitData> fitDataOf(std::span<const Series> directions, int lagCount, float lagSize) {
    constexpr std::size_t leastValues = 3;
    if (directions.empty()) return std::nullopt;
    const auto lengthOf = [](const Series& series) {
        return std::find(series.begin(), series.end(), noLagValue) - series.begin();
    };
    const Series& series =
        2 * lengthOf(directions[0]) < lagCount ? *std::ranges::max_element(directions, {}, lengthOf) : directions[0];

    FitData data;
    for (int lag = 1; lag < lagCount - 1 && lag < std::ssize(series); ++lag) {
        if (series[lag] == 0 || series[lag] == noLagValue) continue;
        data.lags.push_back(lagDistance(lag, lagSize));
        data.values.push_back(series[lag]);
    }
    return data.lags.size() < leastValues ? std::nullopt : std::optional(data);
}

/// The places of a candidate's parameters.
enum Parameter { Nugget, Sill, Range };

std::optional<geostat::Minimum> fitCandidate(const FitData& data, std::int32_t type, bool withNugget) {
    constexpr int maxStall = 4;
    constexpr double stepsPerStart = 64;
    constexpr double leastExponent = 0.1;
    const double largest = std::max(geostat::ArrayMax(data.values), 0.0);
    const double last = data.lags.back();
    const double beforeLast = data.lags[data.lags.size() - 2];
    const double mostNugget = withNugget ? largest / 2 : 0;

    const bool power = type == Power;
    const vectN start = power ? vectN{0, largest / last, 1} : vectN{0, largest / 2, beforeLast};
    const vectN lower{0, 0, power ? leastExponent : std::min(0.1, beforeLast / 100)};
    const double steepest = largest / std::min(std::pow(last, leastExponent), last * last);
    const vectN upper = power ? vectN{mostNugget, steepest, maxPowerExponent} : vectN{mostNugget, largest, last};
    const vectN steps{2 * mostNugget / stepsPerStart, start[Sill] / stepsPerStart, start[Range] / stepsPerStart};

    const auto objective = [&](const vectN& guess) {
        return data.misfitOf([&](double lag) {
            return guess[Nugget] + guess[Sill] * unitShape(type, power ? lag : lag / guess[Range], guess[Range]);
        });
    };
    return geostat::HookeJeeves(objective, start, steps, lower, upper, fitPrecision, maxStall);
}

VariogramModel modelOf(std::int32_t type, const vectN& parameters, FitStatus status) {
    VariogramModel model;
    model.AddStructure(type);
    model.SetStructure(0, type, static_cast<float>(parameters[Range]), static_cast<float>(parameters[Sill]), 0, 1,
                       static_cast<float>(parameters[Nugget]));
    model.fitStatus = status;
    return model;
}

}  // namespace

VariogramModel VariogramModeling(std::span<const Series> directions, int lagCount, float lagSize) {
    constexpr double leastSill = 0.0001;
    VariogramModel best = modelOf(Spherical, {0.05, 32, 10}, FitStatus::Failed);
    const std::optional<FitData> data = fitDataOf(directions, lagCount, lagSize);
    if (!data) return best;

    double leastMisfit = INFINITY;
    for (std::int32_t type = Spherical; type <= RationalQuadratic; ++type) {
        for (const bool withNugget : {false, true}) {
            std::optional<geostat::Minimum> fit = fitCandidate(*data, type, withNugget);
            if (!fit || !(fit->value < leastMisfit)) continue;
            leastMisfit = fit->value;
            vectN& parameters = fit->point;
            // Without any nugget a Gaussian model makes kriging systems nearly singular.
            if (type == Gaussian && !withNugget) parameters[Nugget] = parameters[Sill] / 100;
            // A slope is per unit of distance, and may rightly be tiny.
            if (type != Power || parameters[Sill] == 0) parameters[Sill] = std::max(parameters[Sill], leastSill);
            best = modelOf(type, parameters, FitStatus::Fitted);
        }
    }
    return best;
}

std::optional<CRModel> FitCorrelogram(std::span<const Series> directions, int lagCount, float lagSize) {
    constexpr int maxStall = 20;
    std::optional<FitData> data = fitDataOf(directions, lagCount, lagSize);
    if (!data) return std::nullopt;

    // With the last lag as the unit of distance, the fixed steps and bounds suit metres as well as degrees.
    const double unit = data->lags.back();
    data->lags *= 1 / unit;
    const auto objective = [&](const vectN& guess) {
        return data->misfitOf([&](double lag) { return std::exp(-guess[0] * lag) + guess[1] * lag; });
    };
    const auto fit = geostat::HookeJeeves(objective, {0.1, 0}, {0.01, 0.01}, {1e-10, -1}, {50, 1}, fitPrecision, maxStall);
    if (!fit) return std::nullopt;
    return CRModel{fit->point[0] / unit, fit->point[1] / unit};
}

}  // namespace semivar
