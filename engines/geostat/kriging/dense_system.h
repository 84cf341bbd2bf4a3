#pragma once

#include <cstddef>
#include <optional>
#include <span>
#include <vector>

#include "engines/geostat/kriging/covariances.h"
#include "engines/geostat/support/linear_algebra.h"

namespace kriging {

/// Any kriging system, written out and solved by Gauss-Jordan elimination: the covariances, bordered by conditions that
/// the weights must meet.
class DenseSystem {
public:
    struct Solution {
        NodeEstimate estimate;  ///< the value is the weighted sum of the samples
        double sumOfWeights;
    };

    /// Begins a system with room for so many conditions; all of them must be added. With `driftOnly` the node has no
    /// covariance with the samples.
    void begin(Covariances& covariances, geometry::Point2 node, Samples samples, std::size_t conditions,
               bool driftOnly = false);

    /// The weighted sum of a function at the samples must be its value at the node.
    template <class Function>
    void require(const Function& atSample, double atNode) {
        column_.clear();
        for (const geometry::Neighbour& sample : samples_) column_.push_back(atSample(*sample.point));
        addCondition(atNode);
    }

    void requireSumOfOne() {
        require([](const geometry::IndexedPoint&) { return 1.0; }, 1);
    }

    std::optional<Solution> solve();

private:
    void addCondition(double atNode);

    Samples samples_;
    double sill_ = 0;
    double withinBlock_ = 0;
    geostat::matrNl_Nc matrix_;
    std::vector<double> rightSide_;
    std::vector<double> triangle_;
    std::vector<double> column_;
};

}  // namespace kriging
