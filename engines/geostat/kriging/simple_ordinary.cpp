#include "engines/geostat/kriging/simple_ordinary.h"

#include <algorithm>
#include <cmath>
#include <numeric>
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

double product(const std::vector<double>& a, const std::vector<double>& b) {
    return std::inner_product(a.begin(), a.end(), b.begin(), 0.0);
}

}  // namespace

SimpleOrdinaryKriger::SimpleOrdinaryKriger(Covariances covariances, std::optional<double> mean)
    : covariances_(std::move(covariances)), mean_(mean) {}

std::optional<NodeEstimate> SimpleOrdinaryKriger::at(geometry::Point2 node, Samples samples) {
    if (!std::ranges::equal(samples, factored_, {}, &geometry::Neighbour::point)) factorFor(samples);
    if (!isPositiveDefinite_) return solveDensely(node, samples);

    covariances_.towards(node, samples, towardsNode_);
    whiten(factor_.data(), towardsNode_);
    NodeEstimate estimate{level_ + product(towardsNode_, values_),
                          covariances_.withinBlock() - product(towardsNode_, towardsNode_)};
    if (mean_) return estimate;

    // What the weights of simple kriging leave of 1 goes to the local mean, whose own error adds to the variance.
    const double weightOfMean = 1 - product(towardsNode_, ones_);
    const double varianceOfMean = 1 / product(ones_, ones_);
    estimate.value += weightOfMean * product(ones_, values_) * varianceOfMean;
    estimate.variance += weightOfMean * weightOfMean * varianceOfMean;
    return estimate;
}

void SimpleOrdinaryKriger::factorFor(Samples samples) {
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
    ones_.assign(samples.size(), 1);
    whiten(factor_.data(), ones_);
    whiten(factor_.data(), values_);
}

std::optional<NodeEstimate> SimpleOrdinaryKriger::solveDensely(geometry::Point2 node, Samples samples) {
    dense_.begin(covariances_, node, samples, mean_ ? 0 : 1);
    if (!mean_) dense_.requireSumOfOne();
    const std::optional<DenseSystem::Solution> solution = dense_.solve();
    if (!solution) return std::nullopt;
    return NodeEstimate{solution->estimate.value + level_ * (1 - solution->sumOfWeights), solution->estimate.variance};
}

}  // namespace kriging
