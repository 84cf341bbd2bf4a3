#pragma once

#include <optional>
#include <span>
#include <vector>

#include "engines/natneigh/groups/attribute_point_file.h"

namespace natneigh {

/// The points of one key in one cell, and the means of those that have a value.
struct KeyGroup {
    std::span<const KeyedPoint> points;
    int samples = 0;  ///< Points that were merged count once. Without any sample the means are void.
    Point2 place{0, 0};
    double value = 0;
    std::optional<double> extra{};
};

/// The groups of a cell's points, which come sorted by key and x: the largest value first, those without a value last.
/// Points that follow a seed within `mergeDistance` along both axes are merged with it beforehand.
std::vector<KeyGroup> rankedGroups(std::span<const KeyedPoint> cell, const AttributeHeader& header,
                                   double mergeDistance);

/// Calls `visit(run)` for each run of neighbouring points that are equal in one member.
template <class Visit>
void forEachRun(std::span<const KeyedPoint> points, std::int32_t KeyedPoint::* member, Visit visit) {
    while (!points.empty()) {
        std::size_t count = 1;
        while (count < points.size() && points[count].*member == points.front().*member) ++count;
        visit(points.first(count));
        points = points.subspan(count);
    }
}

}  // namespace natneigh
