#pragma once

#include <optional>
#include <span>
#include <vector>

#include "engines/geostat/kriging/covariances.h"
#include "engines/geostat/kriging/dense_system.h"

namespace kriging {

/// Krigs one node after another, on one thread.
///
/// With the samples' covariances factored as L L' (Cholesky), estimate and variance are dot products of vectors that
/// went through the inverse of L, and the weights are never formed. Nodes with the same samples as the one before use
/// its factor again. The rare matrix that is not positive definite goes to the general solver.
class KrigingSystem {
public:
    /// Kriging is simple when the mean is known; else the weights sum to 1. With `driftOnly` a node has no covariance
    /// with the samples.
    KrigingSystem(Covariances covariances, std::optional<double> mean, bool driftOnly = false);

    Covariances& covariances() { return covariances_; }

    /// Krigs a node from at least one sample. Conditions make it universal kriging; they need an unknown mean, and
    /// must be independent of each other and of a constant.
    std::optional<Solution> at(geometry::Point2 node, Samples samples, std::span<const Condition> conditions = {});

private:
    void factorFor(Samples samples);
    std::optional<Solution> solveDensely(geometry::Point2 node, Samples samples, std::span<const Condition> conditions);

    Covariances covariances_;
    std::optional<double> mean_;
    bool driftOnly_;
    DenseSystem dense_;

    std::vector<const geometry::IndexedPoint*> factored_;
    bool isPositiveDefinite_ = false;
    std::vector<double> factor_;
    double level_ = 0;  ///< what the values are measured from
    std::vector<double> values_;
    std::vector<Condition> whitened_{1};  ///< the sum of 1, then the node's conditions
    std::vector<double> towardsNode_;
};

}  // namespace kriging
