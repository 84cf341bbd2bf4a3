#include "engines/geometry/hull_buffer.h"

#include <cmath>

namespace geometry {
namespace {

/// Points of the outline nearer to each other than this share of the width are one point that rounding has parted.
constexpr double sameOffsetShare = 1e-9;
/// Keeps a right angle from taking a step more than another because of its last digit.
constexpr double stepSlack = 1e-9;

Point2 outwardNormal(Point2 from, Point2 to) {
    const Point2 along = to - from;
    const double length = std::hypot(along.x, along.y);
    return {-along.y / length, along.x / length};
}

Point2 turnedClockwise(Point2 direction, double angle) {
    const Point2 right{direction.y, -direction.x};
    return std::cos(angle) * direction + std::sin(angle) * right;
}

}  // namespace

Ring bufferHull(std::span<const Point2> ring, double width, double arcStep) {
    return bufferHull(ring, std::vector<double>(ring.size(), width), arcStep);
}

Ring bufferHull(std::span<const Point2> ring, std::span<const double> widths, double arcStep) {
    Ring outline;
    for (std::size_t i = 0; i < ring.size(); ++i) {
        const std::size_t before = (i + ring.size() - 1) % ring.size();
        const Point2 corner = ring[i];
        const Point2 firstNormal = outwardNormal(ring[before], corner);
        const Point2 lastNormal = outwardNormal(corner, ring[(i + 1) % ring.size()]);
        const double angle = std::atan2(std::abs(cross(firstNormal, lastNormal)), dot(firstNormal, lastNormal));
        const int steps = static_cast<int>(std::ceil(angle / arcStep - stepSlack));

        const Point2 first = widths[before] * firstNormal;
        const Point2 last = widths[i] * lastNormal;
        outline.push_back(corner + first);
        for (int step = 1; step < steps; ++step) {
            const double done = static_cast<double>(step) / steps;
            const double radius = widths[before] + (widths[i] - widths[before]) * (3 - 2 * done) * done * done;
            outline.push_back(corner + radius * turnedClockwise(firstNormal, done * angle));
        }
        if (std::hypot(last.x - first.x, last.y - first.y) > sameOffsetShare * widths[i]) {
            outline.push_back(corner + last);
        }
    }
    return outline;
}

}  // namespace geometry
