#include "engines/geostat/kriging/node_batch.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include "gridfile/format/vectorised.h"

namespace kriging {
namespace {

using geometry::Point2;

constexpr std::size_t laneCount = NodeBatch::capacity;
using Lanes [[gnu::vector_size(laneCount * sizeof(double))]] = double;

/// The difference of two places in each lane.
LU_VECTORISED void subtract(const Point2* from, const Point2* to, std::size_t rows, Point2* lags) {
    constexpr std::size_t placesPerVector = laneCount / 2;
    for (std::size_t i = 0; i < rows * laneCount; i += placesPerVector) {
        Lanes target, origin;
        std::memcpy(&target, to + i, sizeof target);
        std::memcpy(&origin, from + i % laneCount, sizeof origin);
        target -= origin;
        std::memcpy(lags + i, &target, sizeof target);
    }
}

/// Rows that border the samples' matrix: their covariances with the node, their values, and ones.
constexpr std::size_t borderRows = 3;

constexpr std::size_t triangleSize(std::size_t rows) {
    return rows * (rows + 1) / 2;
}

/// Eliminates the first columns of symmetric matrices, which are given as their lower triangles, column after column.
/// Returns what that leaves of the others: where rows b and c border a matrix A, minus b'Xb, b'Xc and c'Xc with the
/// inverse X of A. `leastPivot` stays above 0 where A is positive definite.
LU_VECTORISED const Lanes* eliminate(Lanes* column, std::size_t columns, std::size_t rows, Lanes& leastPivot) {
    for (; columns > 0; --columns, column += rows--) {
        leastPivot = column[0] < leastPivot ? column[0] : leastPivot;
        const Lanes inverse = 1 / column[0];
        Lanes* later = column + rows;
        for (std::size_t i = 1; i < rows; later += rows - i++) {
            const Lanes factor = column[i] * inverse;
            for (std::size_t k = i; k < rows; ++k) later[k - i] -= factor * column[k];
        }
    }
    return column;
}

}  // namespace

NodeBatch::NodeBatch(const Covariances& covariances, std::optional<double> mean)
    : covariances_(covariances), mean_(mean) {}

void NodeBatch::add(int column, Point2 place, Samples samples) {
    const std::size_t lane = size_++;
    sampleCount_ = samples.size();
    nodes_[lane].column = column;
    levels_[lane] = mean_.value_or(samples.front().point->value);
    for (std::size_t i = 0; i < sampleCount_; ++i) {
        places_[i][lane] = samples[i].point->place;
        values_[i][lane] = samples[i].point->value - levels_[lane];
        ownVariances_[i][lane] = covariances_.ownVariance(*samples[i].point);
    }
    places_[sampleCount_][lane] = place;
}

void NodeBatch::findCovariances() {
    lags_.resize(sampleCount_ * (sampleCount_ + 1) / 2 * capacity);
    Point2* lag = lags_.data();
    for (std::size_t i = 0; i < sampleCount_; ++i) {
        const std::size_t rows = sampleCount_ - i;
        subtract(places_[i].data(), places_[i + 1].data(), rows, lag);
        lag += rows * capacity;
    }
    covariances_.at(lags_, lagCovariances_);
}

std::span<const NodeBatch::Node> NodeBatch::solve() {
    if (size_ == 0) return {};
    findCovariances();
    Lanes matrices[triangleSize(mostSamples + borderRows)];
    Lanes* entry = matrices;
    const double* covariance = lagCovariances_.data();
    for (std::size_t i = 0; i < sampleCount_; ++i) {
        const std::size_t rows = sampleCount_ - i;
        std::memcpy(entry++, ownVariances_[i].data(), sizeof(Lanes));
        std::memcpy(entry, covariance, rows * sizeof(Lanes));
        entry += rows;
        covariance += rows * capacity;
        std::memcpy(entry++, values_[i].data(), sizeof(Lanes));
        *entry++ = Lanes{} + 1;
    }
    std::fill_n(entry, triangleSize(borderRows), Lanes{});

    Lanes leastPivot = Lanes{} + 1;
    const Lanes* const left = eliminate(matrices, sampleCount_, sampleCount_ + borderRows, leastPivot);
    for (std::size_t lane = 0; lane < size_; ++lane) {
        const auto product = [&](std::size_t number) { return -left[number][lane]; };
        const double nodeNode = product(0), nodeValue = product(1), nodeOne = product(2);
        const double valueOne = product(4), oneOne = product(5);
        // What the weights of simple kriging leave of their sum goes to the local mean, whose own error adds to the
        // variance.
        const double unmet = mean_ ? 0 : 1 - nodeOne;
        const NodeEstimate estimate{levels_[lane] + nodeValue + unmet * valueOne / oneOne,
                                    covariances_.withinBlock() - nodeNode + unmet * unmet / oneOne};
        nodes_[lane].estimate = leastPivot[lane] > 0 ? std::optional(estimate) : std::nullopt;
    }
    return std::span(nodes_).first(std::exchange(size_, 0));
}

}  // namespace kriging
