/*
 * Moves the edges of a clockwise ring outwards by their widths and joins them corner by corner
 * into an outline that may cross itself. A separate walk follows such an outline from its
 * westernmost corner and changes to a later edge where one leads outwards, which leaves the loops
 * behind. Both rely on the outside lying to the left of each edge.
 */
#include "engines/geometry/mesh/hull_buffer.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "engines/geometry/rings/indexed_ring.h"

namespace geometry {
namespace {

/// Points of the outline nearer to each other than this share of the width are one point that rounding has parted.
constexpr double sameOffsetShare = 1e-9;
/// Keeps a right angle from taking a step more than another because of its last digit.
constexpr double stepSlack = 1e-9;

// The edge's direction turned a quarter to the left: from (0, 0) to (0, 2) gives (-1, 0). The
// points must differ, or the length is zero.
Point2 outwardNormal(Point2 from, Point2 to) {
    const Point2 along = to - from;
    const double length = std::hypot(along.x, along.y);
    return {-along.y / length, along.x / length};
}

Point2 turnedClockwise(Point2 direction, double angle) {
    const Point2 right{direction.y, -direction.x};
    return std::cos(angle) * direction + std::sin(angle) * right;
}

std::size_t before(std::span<const Point2> ring, std::size_t corner) {
    return (corner + ring.size() - 1) % ring.size();
}

bool isReflex(std::span<const Point2> ring, std::size_t corner) {
    return orientation(ring[before(ring, corner)], ring[corner], ring[(corner + 1) % ring.size()]) > 0;
}

/// The rest of an edge, from a place on it.
struct Step {
    std::size_t edge;
    Point2 from;
};

/// On to the first later edge that leads out across this one, else to the next.
Step nextStep(const IndexedRing& ring, Step step) {
    const Point2 from = step.from;
    const Point2 to = ring.corners()[ring.after(step.edge)];
    const Box reach = Box::around(std::array{from, to});
    // After the last edge this number equals the ring's size, which ends the walk in
    // `withoutLoops`.
    Step next{step.edge + 1, to};
    double nearest = 1;
    const auto tryEdge = [&](std::size_t edge) {
        const Point2 inner = ring.corners()[edge];
        const Point2 outer = ring.corners()[ring.after(edge)];
        // Passing over the edges up to the next one makes the number rise with each step, so the
        // walk must end.
        if (edge <= step.edge + 1 || orientation(from, to, inner) > 0 || orientation(from, to, outer) <= 0) return;
        // From (0, 0) to (4, 0), an edge from (1, -1) to (1, 1) gives 2 / 8, a quarter of the way,
        // at (1, 0).
        const double share = cross(inner - from, outer - inner) / cross(to - from, outer - inner);
        if (!(share >= 0 && share <= nearest)) return;
        nearest = share;
        next = {edge, from + share * (to - from)};
    };
    ring.forEachEdge([&](const Box& box) { return box.meets(reach); }, tryEdge);
    return next;
}

}  // namespace

std::vector<Point2> outwardDirections(std::span<const Point2> ring, std::size_t corner, double arcStep) {
    const Point2 first = outwardNormal(ring[before(ring, corner)], ring[corner]);
    const Point2 last = outwardNormal(ring[corner], ring[(corner + 1) % ring.size()]);
    const double angle = isReflex(ring, corner) ? 0 : std::atan2(std::abs(cross(first, last)), dot(first, last));
    // A right angle in steps of an eighth of pi gives 4, so three directions come between the
    // normals. A reflex corner gives 0 and keeps just the normals.
    const int steps = static_cast<int>(std::ceil(angle / arcStep - stepSlack));
    std::vector<Point2> directions{first};
    for (int step = 1; step < steps; ++step) {
        directions.push_back(turnedClockwise(first, static_cast<double>(step) / steps * angle));
    }
    directions.push_back(last);
    return directions;
}

Ring bufferHull(std::span<const Point2> ring, double width, double arcStep) {
    return bufferHull(ring, std::vector<double>(ring.size(), width), arcStep);
}

Ring bufferHull(std::span<const Point2> ring, std::span<const double> widths, double arcStep) {
    Ring outline;
    for (std::size_t i = 0; i < ring.size(); ++i) {
        const double widthBefore = widths[before(ring, i)];
        const Point2 corner = ring[i];
        const std::vector<Point2> directions = outwardDirections(ring, i, arcStep);
        const Point2 first = widthBefore * directions.front();
        const Point2 last = widths[i] * directions.back();
        outline.push_back(corner + first);
        const std::size_t steps = directions.size() - 1;
        for (std::size_t step = 1; step < steps; ++step) {
            const double done = static_cast<double>(step) / static_cast<double>(steps);
            // The polynomial is flat at both ends, so the radius leaves one width and reaches the
            // other without a kink. Halfway from 2 to 4 it is 3.
            const double radius = widthBefore + (widths[i] - widthBefore) * (3 - 2 * done) * done * done;
            outline.push_back(corner + radius * directions[step]);
        }
        if (std::hypot(last.x - first.x, last.y - first.y) <= sameOffsetShare * widths[i]) continue;
        // The moved edges overlap at a reflex corner, so the outline returns through the corner
        // itself before it takes up the next edge.
        if (isReflex(ring, i)) outline.push_back(corner);
        outline.push_back(corner + last);
    }
    return outline;
}

Ring withoutLoops(Ring outline) {
    // No part of the outline lies further west than this corner, so it is on the outer border and
    // the walk can start there.
    std::ranges::rotate(outline, std::ranges::min_element(outline, {}, &Point2::x));
    const IndexedRing ring(std::move(outline));
    Ring border;
    // A change from edge 3 to edge 7 drops corners 4 to 7 and puts the crossing in their place.
    for (Step step{0, ring.corners().front()}; step.edge < ring.corners().size(); step = nextStep(ring, step)) {
        border.push_back(step.from);
    }
    return border;
}

}  // namespace geometry
