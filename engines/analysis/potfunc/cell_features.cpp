/*
 * Turns the rows of several grids into features in two passes. StandardiseGrids measures the mean
 * and deviation of each grid in parallel; a CellFeatures built with those scales then normalises
 * the weights and works out rows on demand, either as three sums over the grids or as one weighted
 * score for each grid. Nulls travel as NaN through both passes. Reading changes only the caller's
 * vector, so threads need one vector each.
 */
#include "engines/analysis/potfunc/cell_features.h"

#include <algorithm>
#include <cmath>

#include "engines/analysis/moments.h"
#include "engines/analysis/plain_status.h"
#include "gridfile/format/vectorised.h"
#include "platform/parallel.h"

namespace potfunc {
namespace {

using analysis::Moments;
using gridfile::require;

/// Makes both rows NaN wherever one is.
LU_VECTORISED void shareNulls(std::span<double> first, double* second) {
    // Only NaN differs from itself, which is what the comparisons test; a build that assumes there
    // are no NaNs would break them. Both values are read before either is written.
    for (std::size_t i = 0; i < first.size(); ++i) {
        const double a = first[i];
        const double b = second[i];
        first[i] = b == b ? a : b;
        second[i] = a == a ? b : a;
    }
}

LU_VECTORISED void toScores(std::span<double> values, GridScale scale, double weight) {
    const double factor = weight / scale.deviation;
    for (double& value : values) value = (value - scale.mean) * factor;
}

/// Adds one grid to the three features. Its products with all earlier grids are its product with their sum.
LU_VECTORISED void CombineWeightedFeatures(std::span<const double> scores, double weight, double pairWeight,
                                           double* features) {
    double* const means = features;
    double* const squares = means + scores.size();
    double* const products = squares + scores.size();
    const double perPair = 1 / pairWeight;
    for (std::size_t i = 0; i < scores.size(); ++i) {
        const double weighted = weight * scores[i];
        // Must come before the means are updated, or the grid would be paired with itself. With
        // weights of 0.5, a pair weight of 0.25 and scores 2 and 4, the second grid adds 2 * 1 /
        // 0.25 = 8, the product of the two scores.
        products[i] += weighted * means[i] * perPair;
        squares[i] += weighted * scores[i];
        means[i] += weighted;
    }
}

void normalise(std::span<double> weights, WeightingMode mode) {
    // The sum stays 0 in Statistical mode, and also when all weights are 0; both give every grid
    // the weight 1 / n. Otherwise 2, -1 and 1 become 0.5, -0.25 and 0.25.
    double sum = 0;
    if (mode != WeightingMode::Statistical)
        for (const double weight : weights) sum += std::abs(weight);
    require(std::isfinite(sum), status::weightingFailed, "A weight is no number");
    for (double& weight : weights) weight = sum != 0 ? weight / sum : 1 / double(weights.size());
}

}  // namespace

std::vector<GridScale> StandardiseGrids(const analysis::CommonLattice& lattice, platform::Progress& progress) {
    const std::size_t grain = lattice.rowsPerShare();
    const std::vector none(lattice.gridCount(), Moments(1));
    std::vector parts(lattice.rows() / grain + 1, none);
    analysis::stopUnless(platform::parallelFor(lattice.rows(), grain, progress, [&](platform::Share share) {
        std::vector<Moments> part = none;
        std::vector<double> values(lattice.columns());
        std::vector<double> nullsSoFar(lattice.columns());
        for (std::size_t row = share.begin; row < share.end; ++row) {
            std::ranges::fill(nullsSoFar, 0);
            for (std::size_t grid = 0; grid < lattice.gridCount(); ++grid) {
                lattice.readRow(grid, int(row), values);
                // Carries nulls forward from grid to grid: a cell that is null in grid 2 still
                // counts for grid 1, but not for grid 3.
                shareNulls(nullsSoFar, values.data());
                part[grid].add(values);
            }
        }
        // Each share has a slot of its own, so no lock is needed, and the slots are later added in
        // row order whichever share ends first. With 100 rows and a grain of 10 the eleventh slot
        // just stays empty.
        parts[share.begin / grain] = std::move(part);
    }));

    std::vector<GridScale> scales;
    for (std::size_t grid = 0; grid < lattice.gridCount(); ++grid) {
        Moments all(1);
        for (const std::vector<Moments>& part : parts) all.add(part[grid]);
        require(all.count() > 0 && all.deviation(0) > 0, status::standardisationFailed,
                "Grid " + std::to_string(grid + 1) + " has no values that differ");
        scales.push_back({all.mean(0), all.deviation(0)});
    }
    return scales;
}

CellFeatures::CellFeatures(const analysis::CommonLattice& lattice, std::vector<GridScale> scales, WeightingMode mode,
                           std::span<double> weights)
    : lattice_(lattice), scales_(std::move(scales)), combines_(mode != WeightingMode::None) {
    require(mode >= WeightingMode::Statistical && mode <= WeightingMode::None, status::weightingFailed);
    normalise(weights, mode);
    weights_.assign(weights.begin(), weights.end());
    if (!combines_) return;

    double largestPair = 0;
    for (std::size_t i = 0; i < weights.size(); ++i) {
        for (std::size_t j = 0; j < i; ++j) {
            pairWeight_ += weights[i] * weights[j];
            largestPair = std::max(largestPair, std::abs(weights[i] * weights[j]));
        }
    }
    constexpr double rounding = 1e-12;
    // Measured against the largest pair, since rounding seldom leaves an exact 0: weights 0.4, 0.4
    // and -0.2 give 0.16 - 0.08 - 0.08. A single grid has no pair and fails too, as 0 > 0 is
    // false.
    require(std::abs(pairWeight_) > rounding * largestPair, status::weightingFailed, "The weights cancel each other");
}

void CellFeatures::readRow(int row, int firstColumn, std::size_t columns, std::vector<double>& features) const {
    // The scores of one grid at a time lie behind the combined features.
    features.resize((count() + 1) * columns);
    const auto rowOf = [&](std::size_t feature) { return std::span(features).subspan(feature * columns, columns); };
    if (combines_) std::fill_n(features.begin(), count() * columns, 0.0);
    for (std::size_t grid = 0; grid < weights_.size(); ++grid) {
        // When combining, every grid reuses the spare row behind the features; otherwise its
        // scores are written straight into their final place.
        const std::span<double> scores = rowOf(combines_ ? combinedCount : grid);
        lattice_.readRow(grid, row, scores, firstColumn);
        toScores(scores, scales_[grid], combines_ ? 1 : weights_[grid]);
        if (combines_)
            CombineWeightedFeatures(scores, weights_[grid], pairWeight_, features.data());
        else if (grid > 0)
            shareNulls(rowOf(0), scores.data());
    }
}

}  // namespace potfunc
