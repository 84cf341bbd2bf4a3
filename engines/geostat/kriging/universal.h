#pragma once

#include <cstddef>
#include <optional>

#include "engines/geostat/kriging/covariances.h"
#include "engines/geostat/kriging/dense_system.h"
#include "engines/geostat/kriging/external_drift.h"

namespace kriging {

/// Universal kriging of one node after another, on one thread. An estimate stays within the values of its samples.
class UniversalKriger {
public:
    /// The value of an estimate whose weights came out of a nearly singular system and do not sum to 1.
    static constexpr double unreliable = INFINITY;

    /// The drift is borrowed and may be null.
    UniversalKriger(Covariances covariances, const geostat::KrigParm& parm, const ExternalDrift* drift);

    /// The terms of the drift: the constant, those of the trend, the external one.
    std::size_t termCount() const { return termCount_; }

    /// `driftAtNode` counts with an external drift only, and only then may the samples be none.
    std::optional<NodeEstimate> at(geometry::Point2 node, Samples samples, double driftAtNode);

private:
    NodeEstimate fromOneSample(geometry::Point2 node, const geometry::Neighbour& sample);
    double trendTerm(int term, geometry::Point2 node, geometry::Point2 offset) const;
    void requireTrend(geometry::Point2 node);

    Covariances covariances_;
    std::array<bool, geostat::TrendTermCount> trend_{};
    bool driftOnly_;
    const ExternalDrift* drift_;
    std::size_t termCount_;
    DenseSystem system_;
    std::vector<double> towardsNode_;
};

}  // namespace kriging
