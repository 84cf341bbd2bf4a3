#pragma once

#include <cstddef>
#include <optional>
#include <span>
#include <vector>

#include "engines/geostat/kriging/condition.h"
#include "engines/geostat/kriging/covariances.h"
#include "engines/geostat/support/linear_algebra.h"

namespace kriging {

struct Solution {
    NodeEstimate estimate;
    double sumOfWeights;  ///< counts only where it should be 1
};

/// Any kriging system, written out and solved by Gauss-Jordan elimination: the covariances, bordered by conditions that
/// the weights must meet.
class DenseSystem {
public:
    /// Begins a system with room for so many conditions; all of them must be added. With `driftOnly` the node has no
    /// covariance with the samples.
    void begin(Covariances& covariances, geometry::Point2 node, Samples samples, std::size_t conditions,
               bool driftOnly = false);

    void require(const Condition& condition);

    /// Solves for the weights; the estimate is the weighted sum of the samples.
    std::optional<Solution> solve();

private:
    Samples samples_;
    double sill_ = 0;
    double withinBlock_ = 0;
    geostat::matrNl_Nc matrix_;
    std::vector<double> rightSide_;
    std::vector<double> triangle_;
};

}  // namespace kriging
