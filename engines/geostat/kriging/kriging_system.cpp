#include "engines/geostat/kriging/kriging_system.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace kriging {
namespace {

void subtractMultiple(double* __restrict target, const double* __restrict source, double factor, std::size_t count) {
    for (std::size_t i = 0; i < count; ++i) target[i] -= factor * source[i];
}

/// Turns a lower triangle, kept column after column, into its Cholesky factor with the diagonal inverted.
bool factorise(double* column, std::size_t size) {
    for (std::size_t height = size; height > 0; column += height--) {
        if (!(column[0] > 0)) return false;
        const double inverse = 1 / std::sqrt(column[0]);
        column[0] = inverse;
        for (std::size_t i = 1; i < height; ++i) column[i] *= inverse;
        double* later = column + height;
        for (std::size_t i = 1; i < height; later += height - i++) {
            subtractMultiple(later, column + i, column[i], height - i);
        }
    }
    return true;
}

/// Multiplies a vector by the inverse of the factor.
void whiten(const double* column, std::vector<double>& vector) {
    double* rest = vector.data();
    for (std::size_t height = vector.size(); height > 0; column += height--, ++rest) {
        rest[0] *= column[0];
        subtractMultiple(rest + 1, column + 1, rest[0], height - 1);
    }
}

}  // namespace

KrigingSystem::KrigingSystem(Covariances covariances, std::optional<double> mean, bool driftOnly)
    : covariances_(std::move(covariances)), mean_(mean), driftOnly_(driftOnly) {}

std::optional<Solution> KrigingSystem::at(geometry::Point2 node, Samples samples,
                                          std::span<const Condition> conditions) {
    if (!std::ranges::equal(samples, factored_, {}, &geometry::Neighbour::point)) factorFor(samples);
    if (!isPositiveDefinite_) return solveDensely(node, samples, conditions);

    covariances_.towards(node, samples, towardsNode_);
    if (driftOnly_) std::ranges::fill(towardsNode_, 0);
    whiten(factor_.data(), towardsNode_);
    NodeEstimate estimate{level_ + product(towardsNode_, values_),
                          covariances_.withinBlock() - product(towardsNode_, towardsNode_)};
    if (mean_) return Solution{estimate, 1};

    whitened_.resize(std::max(whitened_.size(), conditions.size() + 1));
    for (std::size_t i = 0; i <= conditions.size(); ++i) {
        Condition& term = whitened_[i];
        if (i > 0) {
            term = conditions[i - 1];
            whiten(factor_.data(), term.atSamples);
            term.separateFrom(std::span(whitened_).first(i));
        }
        // What the weights of simple kriging leave unmet goes to the term's local coefficient, for the first the local
        // mean, whose own error adds to the variance.
        const double unmet = term.atNode - product(towardsNode_, term.atSamples);
        const double varianceOfCoefficient = 1 / product(term.atSamples, term.atSamples);
        estimate.value += unmet * product(term.atSamples, values_) * varianceOfCoefficient;
        estimate.variance += unmet * unmet * varianceOfCoefficient;
    }
    return Solution{estimate, 1};
}

void KrigingSystem::factorFor(Samples samples) {
    level_ = mean_.value_or(samples.front().point->value);
    factored_.clear();
    values_.clear();
    for (const geometry::Neighbour& sample : samples) {
        factored_.push_back(sample.point);
        values_.push_back(sample.point->value - level_);
    }
    covariances_.among(samples, factor_);
    isPositiveDefinite_ = factorise(factor_.data(), samples.size());
    if (!isPositiveDefinite_) return;
    Condition& sumOfOne = whitened_.front();
    sumOfOne.atSamples.assign(samples.size(), 1);
    sumOfOne.atNode = 1;
    whiten(factor_.data(), sumOfOne.atSamples);
    whiten(factor_.data(), values_);
}

std::optional<Solution> KrigingSystem::solveDensely(geometry::Point2 node, Samples samples,
                                                    std::span<const Condition> conditions) {
    dense_.begin(covariances_, node, samples, mean_ ? 0 : 1 + conditions.size(), driftOnly_);
    if (!mean_) dense_.require({std::vector(samples.size(), 1.0), 1});
    for (const Condition& condition : conditions) dense_.require(condition);
    std::optional<Solution> solution = dense_.solve();
    if (solution) solution->estimate.value += level_ * (1 - solution->sumOfWeights);
    return solution;
}

}  // namespace kriging
