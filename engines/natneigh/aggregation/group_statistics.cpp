/*
 * Computes one statistic for the values of a group. The values are first copied into a buffer that
 * is reused from group to group, and the helpers read that buffer, so one object must not serve
 * two threads at once. Where values are directions, the average and the expected value are taken
 * on the circle; the other statistics treat them as plain numbers.
 */
#include "engines/natneigh/aggregation/group_statistics.h"

#include <algorithm>
#include <numeric>

#include "engines/natneigh/luNatNeigh.h"

namespace natneigh {
namespace {

/// A member counts as lying at least this share of the aggregation distance from the centroid.
constexpr double leastDistanceShare = 1e-4;
constexpr double leastNormalisedMean = 1e-13;

}  // namespace

double GroupStatistics::of(const Cloud& cloud, Group group, int statistic) {
    values_.clear();
    for (const Index member : group) values_.push_back(cloud[member].value);
    switch (statistic) {
        case Statistic::Minimum: return std::ranges::min(values_);
        case Statistic::Average: return average();
        case Statistic::Maximum: return std::ranges::max(values_);
        case Statistic::Median: return median();
        case Statistic::MidRange: return (std::ranges::min(values_) + std::ranges::max(values_)) / 2;
        case Statistic::Sum: return sum();
        case Statistic::Expected: return expected(cloud, group);
        case Statistic::Number: return static_cast<double>(group.size());
        case Statistic::StandardDeviation: return deviation();
        // Any number not listed above yields the coefficient of variation.
        default: return variation();
    }
}

double GroupStatistics::sum() const {
    return std::accumulate(values_.begin(), values_.end(), 0.0);
}

double GroupStatistics::average() const {
    if (!circle_) return mean();
    gridfile::MeanOnCircle direction(*circle_);
    for (const double value : values_) direction.add(value);
    return direction.value();
}

double GroupStatistics::median() {
    const auto upper = values_.begin() + std::ssize(values_) / 2;
    // This reorders the buffer only as far as needed: the upper middle value lands in place with
    // no larger one before it. For 7, 1, 5, 3 it is 5, the largest before it is 3, and the median
    // is 4.
    std::ranges::nth_element(values_, upper);
    return values_.size() % 2 == 1 ? *upper : (*std::max_element(values_.begin(), upper) + *upper) / 2;
}

double GroupStatistics::deviation() const {
    if (values_.size() < 2) return 0;
    const double centre = mean();
    double squares = 0;
    for (const double value : values_) squares += (value - centre) * (value - centre);
    return std::sqrt(squares / static_cast<double>(values_.size() - 1));
}

double GroupStatistics::variation() const {
    const double normalisedMean = scale_.normalised(mean());
    // A normalised mean of 0.5 with a deviation of a tenth of the width gives 20 percent. A mean
    // at the bottom of the range would divide by almost nothing, so it gives 0.
    return normalisedMean > leastNormalisedMean ? 100 * deviation() / scale_.width() / normalisedMean : 0;
}

double GroupStatistics::expected(const Cloud& cloud, Group group) {
    if (group.size() == 1) return values_.front();
    const Point2 centroid = centroidOf(cloud, group);
    distances_.clear();
    for (const Index member : group) {
        const double distance = std::sqrt(squaredDistance(cloud[member].place, centroid));
        // The lower bound keeps a member on the centroid from getting an infinite weight under a
        // negative exponent.
        distances_.push_back(std::max(distance / distance_, leastDistanceShare));
    }
    // Weights are taken relative to the heaviest, so that no exponent makes them overflow or all vanish.
    const double heaviest = exponent_ > 0 ? std::ranges::max(distances_) : std::ranges::min(distances_);
    gridfile::MeanOnCircle direction(circle_.value_or(gridfile::Circle()));
    double weights = 0;
    double weighted = 0;
    for (std::size_t i = 0; i < values_.size(); ++i) {
        // With exponent -2 and distances 0.1 and 0.2 the weights are 1 and 0.25, so values 10 and
        // 20 give 15 / 1.25 = 12.
        const double weight = std::pow(distances_[i] / heaviest, exponent_);
        weights += weight;
        weighted += weight * values_[i];
        if (circle_) direction.add(values_[i], weight);
    }
    return circle_ ? direction.value() : weighted / weights;
}

}  // namespace natneigh
