#include "engines/natneigh/aggregation/circle_search.h"

#include <algorithm>
#include <tuple>
#include <utility>

namespace natneigh {
namespace {

/// The index measures with roots; this keeps it from losing a point at the very reach.
constexpr double reachSlack = 1e-9;
constexpr int mostRoundsWithoutProgress = 3;

}  // namespace

double CircleSearch::reachFor(double radius) {
    return 2 * radius * (1 + reachSlack);
}

Group CircleSearch::groupOf(Index seed) {
    gather(seed);
    Point2 centroid = keepWithin({0, 0}, geometry::anyDistance);
    std::size_t fewest = members_.size();
    for (int round = 0; round < mostRoundsWithoutProgress; ++round) {
        const Point2 before = std::exchange(centroid, keepWithin(centroidOfThoseThatFit(), squaredRadius_));
        if (centroid == before) break;
        if (members_.size() < fewest) {
            fewest = members_.size();
            round = -1;
        }
    }
    return members_;
}

void CircleSearch::gather(Index seed) {
    const Cloud& cloud = points_.cloud();
    gathered_.assign(1, {{0, 0}, 0, seed});
    points_.forEachNear(seed, scratch_, [&](Index point) {
        const Point2 offset = cloud[point].place - cloud[seed].place;
        const double squared = dot(offset, offset);
        const bool isSameBucket = cloud[point].bucket == cloud[seed].bucket;
        if (isSameBucket ? squared <= 4 * squaredRadius_ : squared < 4 * squaredRadius_) {
            gathered_.push_back({offset, squared, point});
        }
    });
    std::sort(gathered_.begin() + 1, gathered_.end(), [](const Candidate& a, const Candidate& b) {
        return std::tie(a.squaredDistance, a.point) < std::tie(b.squaredDistance, b.point);
    });
}

/// Makes the seed and the gathered points in a circle the members, and returns their centroid.
Point2 CircleSearch::keepWithin(Point2 centre, double squaredRadius) {
    members_.clear();
    offsets_.clear();
    sums_.clear();
    Point2 sum{0, 0};
    for (const Candidate& candidate : gathered_) {
        if (!members_.empty() && squaredDistance(candidate.offset, centre) >= squaredRadius) continue;
        sum = sum + candidate.offset;
        members_.push_back(candidate.point);
        offsets_.push_back(candidate.offset);
        sums_.push_back(sum);
    }
    return centroidOfFirst(members_.size());
}

Point2 CircleSearch::centroidOfFirst(std::size_t count) const {
    const Point2 sum = sums_[count - 1];
    return {sum.x / static_cast<double>(count), sum.y / static_cast<double>(count)};
}

/// Of the longest run of members from the seed on that lies within the radius of its own centroid.
Point2 CircleSearch::centroidOfThoseThatFit() const {
    // A member that didn't fit mostly doesn't after the next drop either, so it is asked first.
    std::size_t misfit = 0;
    for (std::size_t count = offsets_.size(); count > 1; --count) {
        const Point2 centroid = centroidOfFirst(count);
        const auto fits = [&](std::size_t member) {
            return squaredDistance(offsets_[member], centroid) < squaredRadius_;
        };
        if (misfit < count && !fits(misfit)) continue;
        misfit = count - 1;
        while (misfit > 0 && fits(misfit)) --misfit;
        if (fits(misfit)) return centroid;
    }
    return {0, 0};
}

}  // namespace natneigh
