#pragma once

#include <cstddef>
#include <optional>

#include "engines/geostat/kriging/covariances.h"
#include "engines/geostat/kriging/external_drift.h"
#include "engines/geostat/kriging/kriging_system.h"

namespace kriging {

/// Universal kriging of one node after another, on one thread. An estimate stays within the values of its samples.
///
/// Samples on one line say nothing of the slope across it. Where they cannot carry a term of the trend, the node does
/// without all terms of that degree and above, so that the direction of the line does not matter; that may leave
/// ordinary kriging. An external drift that they cannot carry is left out likewise.
class UniversalKriger {
public:
    /// The value of an estimate whose weights came out of a nearly singular system and do not sum to 1.
    static constexpr double unreliable = INFINITY;

    /// The drift is borrowed and may be null.
    UniversalKriger(Covariances covariances, const geostat::KrigParm& parm, const ExternalDrift* drift);

    /// The terms of the drift: the constant, those of the trend, the external one.
    std::size_t termCount() const { return termCount_; }

    /// Krigs a node. `driftAtNode` counts with an external drift only, and only then may the samples be none.
    std::optional<NodeEstimate> at(geometry::Point2 node, Samples samples, double driftAtNode);

private:
    NodeEstimate fromOneSample(geometry::Point2 node, const geometry::Neighbour& sample);
    double trendTerm(int term, geometry::Point2 node, geometry::Point2 offset) const;
    void requireTrend(geometry::Point2 node, Samples samples);
    bool requireDrift(Samples samples, double driftAtNode);
    Condition& nextCondition();
    bool keepIfCarried(double usualSize);

    KrigingSystem system_;
    std::array<bool, geostat::TrendTermCount> trend_{};
    const ExternalDrift* drift_;
    std::size_t termCount_;
    std::vector<Condition> conditions_;  ///< at right angles to each other, the constant first
    std::size_t carried_ = 0;            ///< how many of them count at this node
    std::vector<double> towardsNode_;
};

}  // namespace kriging
