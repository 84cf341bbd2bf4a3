#pragma once

#include <optional>
#include <vector>

#include "engines/geostat/kriging/covariances.h"
#include "engines/geostat/kriging/dense_system.h"

namespace kriging {

/// Simple or ordinary kriging of one node after another, on one thread.
///
/// With the samples' covariances factored as L L' (Cholesky), estimate and variance are dot products of vectors that
/// went through the inverse of L, and the weights are never formed. Nodes with the same samples as the one before use
/// its factor again. The rare matrix that is not positive definite goes to the general solver.
class SimpleOrdinaryKriger {
public:
    /// Kriging is simple when the mean is known.
    SimpleOrdinaryKriger(Covariances covariances, std::optional<double> mean);

    /// There is at least one sample.
    std::optional<NodeEstimate> at(geometry::Point2 node, Samples samples);

private:
    void factorFor(Samples samples);
    std::optional<NodeEstimate> solveDensely(geometry::Point2 node, Samples samples);

    Covariances covariances_;
    std::optional<double> mean_;
    DenseSystem dense_;

    std::vector<const geometry::IndexedPoint*> factored_;
    bool isPositiveDefinite_ = false;
    std::vector<double> factor_;
    double level_ = 0;  ///< what the values are measured from
    std::vector<double> values_;
    std::vector<double> ones_;
    std::vector<double> towardsNode_;
};

}  // namespace kriging
