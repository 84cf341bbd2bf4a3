/*
 * Splits the sorted points of one cell into a group per key, averages each group and ranks them by
 * mean. The averaging has two stages: near points are merged into one sample, then the samples are
 * averaged, so a cluster weighs no more than a lone point. Both the split and the merging rely on
 * the order of the points.
 */
#include "engines/natneigh/groups/key_groups.h"

#include <algorithm>

namespace natneigh {
namespace {

// Extras have their own count, so a point without one does not pull their mean down. `place` and
// `value` need at least one `add` before them.
class Means {
public:
    void add(Point2 place, double value, std::optional<double> extra) {
        ++count_;
        places_ = places_ + place;
        values_ += value;
        extraCount_ += extra ? 1 : 0;
        extras_ += extra.value_or(0);
    }

    int count() const { return count_; }
    Point2 place() const { return {places_.x / count_, places_.y / count_}; }
    double value() const { return values_ / count_; }
    std::optional<double> extra() const {
        return extraCount_ > 0 ? std::optional(extras_ / extraCount_) : std::nullopt;
    }

private:
    int count_ = 0;
    int extraCount_ = 0;
    Point2 places_{0, 0};
    double values_ = 0;
    double extras_ = 0;
};

KeyGroup groupOf(std::span<const KeyedPoint> points, const AttributeHeader& header, double mergeDistance) {
    const auto extraOf = [&](const KeyedPoint& point) {
        return header.isNull(point.extra) ? std::nullopt : std::optional<double>(point.extra);
    };
    // The seed counts as near itself; at a distance of 0 the strict test would otherwise reject it
    // and the outer loop would never advance. Offsets are taken from the seed, not the previous
    // point: with x at 0, 3 and 6, equal y and a distance of 5, the first two merge and 6 starts
    // anew.
    const auto isNear = [&](const KeyedPoint& seed, const KeyedPoint& point) {
        const Point2 offset = point.place - seed.place;
        return &point == &seed || std::max(std::abs(offset.x), std::abs(offset.y)) < mergeDistance;
    };
    Means samples;
    for (auto point = points.begin(); point != points.end();) {
        if (header.isNull(point->value)) {
            ++point;
            continue;
        }
        Means merged;
        for (const KeyedPoint& seed = *point; point != points.end() && isNear(seed, *point); ++point) {
            if (!header.isNull(point->value)) merged.add(point->place, point->value, extraOf(*point));
        }
        // Merged values 10 and 20 beside a lone 60 give (15 + 60) / 2 = 37.5, not 30.
        samples.add(merged.place(), merged.value(), merged.extra());
    }
    if (samples.count() == 0) return {.points = points};
    const std::optional<double> extra = extraOf(points.front()) ? samples.extra() : std::nullopt;
    return {points, samples.count(), samples.place(), samples.value(), extra};
}

}  // namespace

std::vector<KeyGroup> rankedGroups(std::span<const KeyedPoint> cell, const AttributeHeader& header,
                                   double mergeDistance) {
    std::vector<KeyGroup> groups;
    forEachRun(cell, &KeyedPoint::key, [&](auto points) { groups.push_back(groupOf(points, header, mergeDistance)); });
    // True ranks above false, so a mean of -5 precedes a group without samples, whose value is 0.
    // Equal groups stay in key order.
    const auto rank = [](const KeyGroup& group) { return std::pair(group.samples > 0, group.value); };
    std::ranges::stable_sort(groups, std::ranges::greater(), rank);
    return groups;
}

}  // namespace natneigh
