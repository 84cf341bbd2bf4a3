/*
 * Writes a kriging system out in full and solves it for the weights. The calls must come in order:
 * `begin` enters the covariances, `require` adds one bordering row and column for each condition,
 * and `solve` appends the right side and eliminates. The length of `rightSide_` tells how far the
 * system has grown.
 */
#include "engines/geostat/kriging/dense_system.h"

#include <algorithm>
#include <cmath>

namespace kriging {

void DenseSystem::begin(Covariances& covariances, geometry::Point2 node, Samples samples, std::size_t conditions,
                        bool driftOnly) {
    samples_ = samples;
    sill_ = covariances.sill();
    withinBlock_ = covariances.withinBlock();
    // The extra column takes the right side.
    matrix_.reset(samples.size() + conditions, samples.size() + conditions + 1);
    covariances.among(samples, triangle_);
    const double* covariance = triangle_.data();
    for (std::size_t column = 0; column < samples.size(); ++column) {
        for (std::size_t row = column; row < samples.size(); ++row) {
            matrix_.e(row, column) = matrix_.e(column, row) = *covariance++;
        }
    }
    covariances.towards(node, samples, rightSide_);
    if (driftOnly) std::fill(rightSide_.begin(), rightSide_.end(), 0);
}

/// Each condition is scaled to the size of the covariances.
void DenseSystem::require(const Condition& condition) {
    const std::vector<double>& column = condition.atSamples;
    double largest = 0;
    for (const double entry : column) largest = std::max(largest, std::abs(entry));
    // Scaling both sides of a condition leaves the weights as they are. With a sill of 2 and
    // entries up to 500 the factor is 0.004; a condition of zeros gets 0 instead of a division by
    // zero.
    const double scale = largest > 0 ? sill_ / largest : 0;
    const std::size_t border = rightSide_.size();
    for (std::size_t i = 0; i < column.size(); ++i) matrix_.e(border, i) = matrix_.e(i, border) = scale * column[i];
    rightSide_.push_back(scale * condition.atNode);
}

std::optional<Solution> DenseSystem::solve() {
    const std::size_t last = matrix_.Nl();
    // Reads one entry for each row, so the conditions added must be as many as `begin` was told.
    for (std::size_t i = 0; i < last; ++i) matrix_.e(i, last) = rightSide_[i];
    if (geostat::GaussJordan(matrix_) != geostat::Solved) return std::nullopt;

    Solution solution{{0, withinBlock_}, 0};
    // After elimination the last column holds the weights, then the multipliers of the conditions.
    // Both reduce the variance, whereas the estimate below takes the weights alone.
    for (std::size_t i = 0; i < last; ++i) solution.estimate.variance -= matrix_.e(i, last) * rightSide_[i];
    for (std::size_t i = 0; i < samples_.size(); ++i) {
        solution.estimate.value += matrix_.e(i, last) * samples_[i].point->value;
        solution.sumOfWeights += matrix_.e(i, last);
    }
    return solution;
}

}  // namespace kriging
