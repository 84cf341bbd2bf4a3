#pragma once

#include <cstddef>
#include <span>
#include <vector>

#include "engines/geometry/search/point_index.h"
#include "engines/geostat/semivar/variogram_model.h"
#include "engines/geostat/support/kriging_parameters.h"

namespace kriging {

using Samples = std::span<const geometry::Neighbour>;

struct NodeEstimate {
    double value;
    double variance;
};

/// The covariances C0 - semivariance that a variogram model gives among samples and towards the block around a node.
/// It has room for its work, so each thread needs a copy.
///
/// The nugget belongs to a sample alone: two samples at one place differ by it, and so does a sample from a block. Only
/// a single node that lies on a sample shares it, which makes point kriging return its samples. On several samples it
/// takes an equal part of each one's nugget, and so gets their mean.
class Covariances {
public:
    /// `diagonal` is that of the points' extent. Throws status::outOfRange for a block of over 100 points.
    Covariances(const semivar::VMD_Trans& model, const geostat::KrigParm& parm, geometry::Point2 cell, double diagonal);

    /// C0, the covariance at distance 0. Where the weights sum to 1 it cancels, and only has to be large enough.
    double sill() const { return sill_; }

    /// The points that stand for a node, as offsets from it.
    std::span<const geometry::Point2> block() const { return block_; }
    double withinBlock() const { return withinBlock_; }

    /// The covariance of a sample with itself, whose number tells of how many it is the mean: each has a nugget of its
    /// own. It is raised by one part in 10^10, so that the smoothest models leave a matrix regular.
    double ownVariance(const geometry::IndexedPoint& sample) const {
        return (sill_ - nugget_ * (1 - 1.0 / sample.number)) * (1 + 1e-10);
    }
    /// The covariances at some lags, without the nugget.
    void at(std::span<const geometry::Point2> lags, std::vector<double>& covariances) const;
    /// Whether a node lies on one of its samples.
    bool isOnSample(Samples samples) const;

    /// The lower triangle of the samples' matrix, column after column.
    void among(Samples samples, std::vector<double>& triangle);

    void towards(geometry::Point2 node, Samples samples, std::vector<double>& column);

private:
    void towardsPoint(geometry::Point2 node, Samples samples, std::vector<double>& column);

    std::vector<semivar::Structure> structures_;
    double nugget_;
    double sill_;
    double onePlace_;  ///< the distance up to which a node lies on a sample
    std::vector<geometry::Point2> block_;
    double withinBlock_;
    std::vector<geometry::Point2> lags_;
    std::vector<double> values_;
};

}  // namespace kriging
