#include "engines/natneigh/gridding/ghost_points.h"

#include <algorithm>
#include <numbers>

#include "engines/geometry/mesh/hull_buffer.h"
#include "engines/geometry/rings/indexed_ring.h"

namespace natneigh {
namespace {

// In normalised units.
constexpr double marginOfInnerRegion = 0.01;
constexpr double leastSeparation = 1e-10;

/// Ghosts keep apart by this share of the distance within which points were merged.
constexpr double separationShare = 0.1;
constexpr int ghostsOnCircle = 16;

std::vector<Point2> cornersOutside(const geometry::IndexedRing& hull, const Boundary& region) {
    std::vector<Point2> corners;
    for (const geometry::Ring& ring : region.rings) {
        std::ranges::copy_if(ring, std::back_inserter(corners), [&](Point2 corner) { return !hull.contains(corner); });
    }
    return corners;
}

double squaredDistanceToEdge(Point2 place, Point2 from, Point2 to) {
    const double share = std::clamp(dot(place - from, to - from) / squaredDistance(from, to), 0.0, 1.0);
    return squaredDistance(place, from + share * (to - from));
}

/// How far the farthest of the corners lies from the hull.
double BoundaryMargin(const geometry::Ring& hull, std::span<const Point2> corners) {
    double farthest = 0;
    for (const Point2 corner : corners) {
        double nearest = std::numeric_limits<double>::infinity();
        for (std::size_t i = 0; i < hull.size() && nearest > farthest; ++i) {
            nearest = std::min(nearest, squaredDistanceToEdge(corner, hull[i], hull[(i + 1) % hull.size()]));
        }
        farthest = std::max(farthest, nearest);
    }
    return farthest > 0 ? std::sqrt(farthest) : marginOfInnerRegion;
}

/// How far the corners reach beyond a point in a direction; 0 when they don't.
double reachBeyond(Point2 point, Point2 direction, std::span<const Point2> corners) {
    double reach = 0;
    for (const Point2 corner : corners) reach = std::max(reach, dot(corner - point, direction));
    return reach;
}

std::vector<Point2> mirrorImages(const geometry::Ring& hull, const Boundary& boundary,
                                 const AggPointFileHeader& header) {
    std::vector<Point2> outside;
    double margin = header.gridding.hullMargin / header.scale;
    if (!boundary.isHull) {
        outside = cornersOutside(geometry::IndexedRing(hull), boundary);
        margin = BoundaryMargin(hull, outside);
    }
    std::vector<Point2> images;
    for (std::size_t corner = 0; corner < hull.size(); ++corner) {
        for (const Point2 direction : outwardDirections(hull, corner, arcStepOf(header))) {
            const double reach = reachBeyond(hull[corner], direction, outside);
            images.push_back(hull[corner] + 2 * (reach > leastSeparation ? reach : margin) * direction);
        }
    }
    return images;
}

}  // namespace

std::vector<Point2> BuildOuterGhostPoints(const geometry::Ring& hull, const Boundary& boundary,
                                          const AggPointFileHeader& header) {
    const double mergeDistance = std::max(header.aggregationDistance, header.coincidentDistance) / header.scale;
    const double separation = std::max(leastSeparation, separationShare * mergeDistance);
    std::vector<Point2> ghosts;
    double farthest = 0;
    for (const Point2 image : mirrorImages(hull, boundary, header)) {
        farthest = std::max(farthest, std::hypot(image.x, image.y));
        if (ghosts.empty() || !Box{image, image}.grownBy(separation).contains(ghosts.back())) ghosts.push_back(image);
    }
    for (int i = 0; i < ghostsOnCircle; ++i) {
        const double angle = 2 * std::numbers::pi * i / ghostsOnCircle;
        ghosts.push_back(2 * farthest * Point2{std::cos(angle), std::sin(angle)});
    }
    return ghosts;
}

}  // namespace natneigh
