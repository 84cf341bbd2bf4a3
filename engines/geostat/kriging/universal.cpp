#include "engines/geostat/kriging/universal.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace kriging {

using geometry::IndexedPoint;
using geometry::Neighbour;
using geometry::Point2;

UniversalKriger::UniversalKriger(Covariances covariances, const geostat::KrigParm& parm, const ExternalDrift* drift)
    : covariances_(std::move(covariances)),
      driftOnly_(parm.solveMode == geostat::driftOnly),
      drift_(drift),
      termCount_(drift ? 2 : 1) {
    for (int term = 0; term < geostat::TrendTermCount; ++term) {
        trend_[term] = parm.useTrend != 0 && parm.trendTerms[term] != 0;
        termCount_ += trend_[term] ? 1 : 0;
    }
}

std::optional<NodeEstimate> UniversalKriger::at(Point2 node, Samples samples, double driftAtNode) {
    const IndexedPoint nodeItself{node, static_cast<float>(driftAtNode), 0};
    if (samples.size() <= 1) return fromOneSample(node, samples.empty() ? Neighbour{0, &nodeItself} : samples.front());
    if (samples.size() < termCount_) return std::nullopt;

    system_.begin(covariances_, node, samples, termCount_, driftOnly_);
    system_.requireSumOfOne();
    requireTrend(node);
    if (drift_) {
        bool known = true;
        const auto driftFromNode = [&](const IndexedPoint& sample) {
            const std::optional<double> value = drift_->at(sample.place);
            known = known && value;
            return value.value_or(0) - driftAtNode;
        };
        system_.require(driftFromNode, 0);
        if (!known) return std::nullopt;
    }

    const std::optional<DenseSystem::Solution> solution = system_.solve();
    if (!solution) return std::nullopt;
    if (!(std::abs(solution->sumOfWeights - 1) <= 0.0001)) return NodeEstimate{unreliable, unreliable};
    const auto valueOf = [](const Neighbour& sample) { return sample.point->value; };
    const auto [lowest, highest] = std::ranges::minmax(samples, {}, valueOf);
    return NodeEstimate{std::clamp<double>(solution->estimate.value, valueOf(lowest), valueOf(highest)),
                        solution->estimate.variance};
}

NodeEstimate UniversalKriger::fromOneSample(Point2 node, const Neighbour& sample) {
    covariances_.towards(node, {&sample, 1}, towardsNode_);
    return {sample.point->value, covariances_.withinBlock() - 2 * towardsNode_.front() + covariances_.sill()};
}

/// A term less its value at the node, and less the multiples of x and y that other terms span anyway. Together the
/// terms span the same functions as in absolute coordinates, without the cancellation of numbers like 6,200,000
/// squared.
double UniversalKriger::trendTerm(int term, Point2 node, Point2 offset) const {
    const double linearX = trend_[geostat::TrendX] ? 0 : offset.x;
    const double linearY = trend_[geostat::TrendY] ? 0 : offset.y;
    switch (term) {
        case geostat::TrendX: return offset.x;
        case geostat::TrendY: return offset.y;
        case geostat::TrendXY: return offset.x * offset.y + node.x * linearY + node.y * linearX;
        case geostat::TrendXX: return offset.x * offset.x + 2 * node.x * linearX;
        default: return offset.y * offset.y + 2 * node.y * linearY;
    }
}

void UniversalKriger::requireTrend(Point2 node) {
    const std::span<const Point2> block = covariances_.block();
    for (int term = 0; term < geostat::TrendTermCount; ++term) {
        if (!trend_[term]) continue;
        double sum = 0;
        for (const Point2 offset : block) sum += trendTerm(term, node, offset);
        system_.require([&](const IndexedPoint& sample) { return trendTerm(term, node, sample.place - node); },
                        sum / static_cast<double>(block.size()));
    }
}

}  // namespace kriging
