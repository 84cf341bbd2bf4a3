#include "engines/geostat/kriging/universal.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace kriging {

using geometry::IndexedPoint;
using geometry::Neighbour;
using geometry::Point2;

namespace {

/// A term is taken to depend on the others when no more than this share of it is its own.
constexpr double leastOwnShare = 1e-3;
/// How many times farther out than the samples a node may lie in a term. The variance grows with the square of that.
constexpr double mostExtrapolation = 30;

/// So many samples in so narrow a strip are a line that was walked or flown, whose wobble measures no slope.
constexpr std::size_t fewestOnALine = 8;
constexpr double widestLine = 0.12;

/// The root mean square distances of the samples from their centre, along their main axis and across it.
std::pair<double, double> scatterOf(Samples samples) {
    const auto count = static_cast<double>(samples.size());
    const Point2 first = samples.front().point->place;
    Point2 sum{0, 0};
    for (const Neighbour& sample : samples) sum = sum + (sample.point->place - first);
    double xx = 0;
    double xy = 0;
    double yy = 0;
    for (const Neighbour& sample : samples) {
        const Point2 offset = sample.point->place - first - (1 / count) * sum;
        xx += offset.x * offset.x;
        xy += offset.x * offset.y;
        yy += offset.y * offset.y;
    }
    const double excess = std::hypot(xx - yy, 2 * xy);
    return {std::sqrt((xx + yy + excess) / (2 * count)), std::sqrt(std::max(xx + yy - excess, 0.0) / (2 * count))};
}

double rootMeanSquare(const std::vector<double>& values) {
    return std::sqrt(product(values, values) / static_cast<double>(values.size()));
}

}  // namespace

UniversalKriger::UniversalKriger(Covariances covariances, const geostat::KrigParm& parm, const ExternalDrift* drift)
    : system_(std::move(covariances), std::nullopt, parm.solveMode == geostat::driftOnly),
      drift_(drift),
      termCount_(drift ? 2 : 1) {
    for (int term = 0; term < geostat::TrendTermCount; ++term) {
        trend_[term] = parm.useTrend != 0 && parm.trendTerms[term] != 0;
        termCount_ += trend_[term] ? 1 : 0;
    }
    conditions_.resize(termCount_);
}

std::optional<NodeEstimate> UniversalKriger::at(Point2 node, Samples samples, double driftAtNode) {
    const IndexedPoint nodeItself{node, static_cast<float>(driftAtNode), 1};
    if (samples.size() <= 1) return fromOneSample(node, samples.empty() ? Neighbour{0, &nodeItself} : samples.front());

    conditions_.front().atSamples.assign(samples.size(), 1);
    conditions_.front().atNode = 1;
    carried_ = 1;
    requireTrend(node, samples);
    if (drift_ && !requireDrift(samples, driftAtNode)) return std::nullopt;

    const std::optional<Solution> solution = system_.at(node, samples, std::span(conditions_).subspan(1, carried_ - 1));
    if (!solution) return std::nullopt;
    if (!(std::abs(solution->sumOfWeights - 1) <= 0.0001)) return NodeEstimate{unreliable, unreliable};
    const auto valueOf = [](const Neighbour& sample) { return sample.point->value; };
    const auto [lowest, highest] = std::ranges::minmax(samples, {}, valueOf);
    return NodeEstimate{std::clamp<double>(solution->estimate.value, valueOf(lowest), valueOf(highest)),
                        solution->estimate.variance};
}

NodeEstimate UniversalKriger::fromOneSample(Point2 node, const Neighbour& sample) {
    Covariances& covariances = system_.covariances();
    covariances.towards(node, {&sample, 1}, towardsNode_);
    return {sample.point->value,
            covariances.withinBlock() - 2 * towardsNode_.front() + covariances.ownVariance(*sample.point)};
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

void UniversalKriger::requireTrend(Point2 node, Samples samples) {
    const std::span<const Point2> block = system_.covariances().block();
    const auto [spread, width] = scatterOf(samples);
    const bool isLine = samples.size() >= fewestOnALine && width < widestLine * spread;
    if (isLine && trend_[geostat::TrendX] && trend_[geostat::TrendY]) return;
    std::size_t ofLowerDegree = carried_;
    for (int term = 0; term < geostat::TrendTermCount; ++term) {
        if (term == geostat::TrendXY) ofLowerDegree = carried_;
        if (!trend_[term]) continue;
        Condition& condition = nextCondition();
        for (const Neighbour& sample : samples) {
            condition.atSamples.push_back(trendTerm(term, node, sample.point->place - node));
        }
        for (const Point2 offset : block) condition.atNode += trendTerm(term, node, offset);
        condition.atNode /= static_cast<double>(block.size());
        if (keepIfCarried(term < geostat::TrendXY ? spread : spread * spread)) continue;
        carried_ = ofLowerDegree;
        return;
    }
}

/// False when a sample has no drift.
bool UniversalKriger::requireDrift(Samples samples, double driftAtNode) {
    Condition& condition = nextCondition();
    for (const Neighbour& sample : samples) {
        const std::optional<double> value = drift_->at(sample.point->place);
        if (!value) return false;
        condition.atSamples.push_back(*value - driftAtNode);
    }
    keepIfCarried(rootMeanSquare(condition.atSamples));
    return true;
}

Condition& UniversalKriger::nextCondition() {
    Condition& condition = conditions_[carried_];
    condition.atSamples.clear();
    condition.atNode = 0;
    return condition;
}

/// Counts the next condition in when the samples tell its term from those before it, well enough to reach the node.
bool UniversalKriger::keepIfCarried(double usualSize) {
    Condition& condition = conditions_[carried_];
    condition.separateFrom(std::span(conditions_).first(carried_));
    const double own = rootMeanSquare(condition.atSamples);
    const bool isCarried = own > leastOwnShare * usualSize && own * mostExtrapolation > std::abs(condition.atNode);
    carried_ += isCarried ? 1 : 0;
    return isCarried;
}

}  // namespace kriging
