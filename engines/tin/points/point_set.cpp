/*
 * Loads a point file into parallel arrays, where one index stands for a place and its value, and
 * widens boxes to multiples of a step.
 */
#include "engines/tin/points/point_set.h"

#include <algorithm>
#include <cmath>

namespace tin {
namespace {

// Rounding outwards adds less than one step on each side, so 2045 steps stay within 2047 strips.
constexpr double stepsPerWidth = 2045;

}  // namespace

PointSet PointSet::read(const std::string& path) {
    const spatial::PointFileReader reader(path);
    PointSet points{reader.header(), {}, {}};
    points.places.reserve(reader.size());
    points.values.reserve(reader.size());
    reader.forEach([&](const spatial::PointRecord& point) {
        points.places.push_back({point.x, point.y});
        points.values.push_back(point.value);
    });
    return points;
}

SnappedBox::SnappedBox(const geometry::Box& exact, double leastStep)
    : step(std::max(leastStep, exact.width() / stepsPerWidth)), box(exact) {
    // With a step of 25, a side from 3 to 103 becomes 0 to 125. A step of 0 yields no finite
    // numbers here, and the exact box stays.
    const geometry::Box snapped{{std::floor(exact.low.x / step) * step, std::floor(exact.low.y / step) * step},
                                {std::ceil(exact.high.x / step) * step, std::ceil(exact.high.y / step) * step}};
    if (std::isfinite(snapped.width()) && std::isfinite(snapped.height())) box = snapped;
}

}  // namespace tin
