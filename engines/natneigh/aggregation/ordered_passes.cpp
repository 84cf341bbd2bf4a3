/*
 * Divides a cloud into groups by walking through its points in order: each point still free
 * becomes a seed, gathers free points around it, and the group is marked as taken before it is
 * handed on. The passes differ only in how a seed gathers: by a rule on pairs of points, for
 * coincident points and squares, or by a circle search, for stepping. The result therefore depends
 * on the order of the cloud.
 */
#include <algorithm>
#include <vector>

#include "engines/natneigh/aggregation/circle_search.h"
#include "engines/natneigh/aggregation/passes.h"

namespace natneigh {
namespace {

constexpr Index singlesPerReport = 1024;
/// A circle of so many sides holds a square's diagonal.
constexpr double reachOfSquare = 1.5;
/// Points nearer to a seed than this share of a square's side are not parted from it by a border.
constexpr double borderShare = 0.01;

template <class GroupOf>
bool groupInOrder(FreePoints& points, GroupOf groupOf, const GroupSink& sink, platform::Progress& progress) {
    const auto count = static_cast<Index>(points.cloud().size());
    for (Index seed = 0; seed < count; ++seed) {
        const bool isSearched = points.isFree(seed) && !points.isAlone(seed);
        // A seed that needs a search is slow and reports each time; the cheap ones report once in
        // 1024.
        if ((isSearched || seed % singlesPerReport == 0) && !progress.report(seed, count)) return false;
        if (!points.isFree(seed)) continue;
        const Group group = isSearched ? groupOf(seed) : Group(&seed, 1);
        points.take(group);
        sink(group);
    }
    return true;
}

/// A group is the seed with the free points within reach for which `belongs(seed, point)` holds.
template <class Belongs>
bool groupByRule(const Cloud& cloud, double reach, Belongs belongs, const GroupSink& sink,
                 platform::Progress& progress) {
    FreePoints points(cloud, reach);
    geometry::Neighbours scratch;
    std::vector<Index> members;
    const auto groupOf = [&](Index seed) {
        members.assign(1, seed);
        points.forEachNear(seed, scratch, [&](Index point) {
            if (belongs(cloud[seed], cloud[point])) members.push_back(point);
        });
        // The search returns points in no fixed order, and sorting makes the result repeatable.
        // The seed stays first, as a group requires, because all points before it have already
        // been taken.
        std::ranges::sort(members);
        return Group(members);
    };
    return groupInOrder(points, groupOf, sink, progress);
}

/// Within a bucket nearness is measured by a square, across a bucket's border by a circle.
bool areClose(const CloudPoint& seed, const CloudPoint& point, double distance) {
    const Point2 offset = point.place - seed.place;
    // For a distance of 10, an offset of 8 both ways is close within a bucket, but not across a
    // border, where 128 exceeds 100.
    if (point.bucket == seed.bucket) return std::max(std::abs(offset.x), std::abs(offset.y)) < distance;
    return dot(offset, offset) < distance * distance;
}

}  // namespace

Point2 Squares::cornerOf(Point2 place) const {
    // Rounding down also holds west and south of the origin: with origin 0 and side 10, the place
    // (-3, 27) has the corner (-10, 20).
    const Point2 steps{std::floor((place.x - origin.x) / side), std::floor((place.y - origin.y) / side)};
    // A side of 0 gives no finite steps; each place is then its own corner.
    return std::isfinite(steps.x + steps.y) ? origin + side * steps : place;
}

bool groupCoincident(const Cloud& cloud, double distance, const GroupSink& sink, platform::Progress& progress) {
    const auto belongs = [&](const CloudPoint& seed, const CloudPoint& point) {
        return areClose(seed, point, distance);
    };
    return groupByRule(cloud, reachOfSquare * distance, belongs, sink, progress);
}

bool groupByStepping(const Cloud& cloud, double distance, const GroupSink& sink, platform::Progress& progress) {
    FreePoints points(cloud, CircleSearch::reachFor(distance));
    // The search works on the same free points that the loop marks as taken, so both must share
    // one object.
    CircleSearch search(points, distance);
    return groupInOrder(points, [&](Index seed) { return search.groupOf(seed); }, sink, progress);
}

bool groupBySquares(const Cloud& cloud, const Squares& squares, const GroupSink& sink, platform::Progress& progress) {
    const auto belongs = [&](const CloudPoint& seed, const CloudPoint& point) {
        const Point2 seedCorner = squares.cornerOf(seed.place);
        const Point2 corner = squares.cornerOf(point.place);
        if (corner == seedCorner) return true;
        // Points in different squares can still join if they share a column or lie in different
        // buckets. With a side of 100, a point 0.5 north of the seed across a border joins it, but
        // one 0.5 east in the same bucket does not.
        const bool mayCrossBorder = corner.x == seedCorner.x || point.bucket != seed.bucket;
        return mayCrossBorder && areClose(seed, point, borderShare * squares.side);
    };
    return groupByRule(cloud, reachOfSquare * squares.side, belongs, sink, progress);
}

}  // namespace natneigh
