/*
 * Finds the runs of one row by a sweep from west to east. Edges near the row give outline
 * stretches, and the sorted crossings, taken in pairs, give inside stretches. Each stretch becomes
 * a change of +1 at its first point and -1 just past its last. Sorted and summed up, the changes
 * give the runs, in which outline wins over inside.
 */
#include "engines/analysis/potfunc/ring_points.h"

#include <algorithm>
#include <cmath>

namespace potfunc {
namespace {

using geometry::Point2;

/// From this point of the row on, so many more stretches of each kind hold the points.
struct Change {
    std::int64_t point;
    int inside;
    int outline;
};

/// Where an edge that is not level reaches a height; its nearer end when it doesn't.
double xAt(Point2 low, Point2 high, double y) {
    return std::lerp(low.x, high.x, std::clamp((y - low.y) / (high.y - low.y), 0.0, 1.0));
}

}  // namespace

std::vector<PointRun> pointsInPolygon(std::span<const geometry::IndexedRing> rings, Point2 start, double step,
                                      double tolerance) {
    std::vector<Change> changes;
    const auto addStretch = [&](double west, double east, bool isOutline) {
        constexpr double farthest = 1e15;
        const double first = std::clamp(std::ceil((west - start.x) / step), -farthest, farthest);
        // For start.x 0 and step 10, the stretch from 12 to 37 gets first 2 and end 4, thus points
        // 2 and 3. One from 12 to 17 holds no point: its end equals its first, and the two changes
        // cancel.
        const double end = std::clamp(std::floor((east - start.x) / step) + 1, first, farthest);
        changes.push_back({std::int64_t(first), isOutline ? 0 : 1, isOutline ? 1 : 0});
        changes.push_back({std::int64_t(end), isOutline ? 0 : -1, isOutline ? -1 : 0});
    };

    const double below = start.y - tolerance;
    const double above = start.y + tolerance;
    std::vector<double> crossings;
    const auto isNear = [&](const geometry::Box& reach) { return reach.low.y <= above && reach.high.y >= below; };
    for (const geometry::IndexedRing& ring : rings) {
        ring.forEachEdge(isNear, [&](std::size_t edge) {
            Point2 low = ring.corners()[edge];
            Point2 high = ring.corners()[ring.after(edge)];
            if (low.y > high.y) std::swap(low, high);
            // Half open, so that a corner on the row counts once where the ring passes through it,
            // and twice or not at all where it turns back. The crossings of a closed ring thus
            // stay even in number.
            if (low.y <= start.y && start.y < high.y) crossings.push_back(xAt(low, high, start.y));
            const double from = low.y < high.y ? xAt(low, high, below) : low.x;
            const double to = low.y < high.y ? xAt(low, high, above) : high.x;
            addStretch(std::min(from, to) - tolerance, std::max(from, to) + tolerance, true);
        });
    }
    std::ranges::sort(crossings);
    for (std::size_t i = 1; i < crossings.size(); i += 2) addStretch(crossings[i - 1], crossings[i], false);

    std::ranges::sort(changes, {}, &Change::point);
    std::vector<PointRun> runs;
    int inside = 0;
    int outline = 0;
    for (std::size_t i = 0; i + 1 < changes.size(); ++i) {
        inside += changes[i].inside;
        outline += changes[i].outline;
        // Waits until the changes at one point are all summed, so no run is empty.
        if (changes[i].point < changes[i + 1].point && inside + outline > 0)
            runs.push_back({changes[i].point, changes[i + 1].point, outline > 0});
    }
    return runs;
}

}  // namespace potfunc
