#include "engines/natneigh/gridding/stolen_areas.h"

namespace natneigh {
namespace {

using geometry::Triangle;

/// The centre of the circle through the origin and an edge. The edge is given by itself, not by its far end, so that a
/// short one keeps its direction.
Point2 centreWithOrigin(Point2 start, Point2 edge) {
    const Point2 normal = dot(start, start) * edge - dot(2 * start + edge, edge) * start;
    const double factor = 0.5 / cross(start, edge);
    return {factor * normal.y, -factor * normal.x};
}

bool circleHolds(const Diagram& diagram, Index triangle, Point2 node) {
    if (triangle == geometry::noIndex) return false;
    const auto [a, b, c] = diagram.mesh().triangles()[triangle].corners;
    return inCircle(diagram.place(a), diagram.place(b), diagram.place(c), node) > 0;
}

}  // namespace

// Areas are shoelace sums around the node. Each step between two centres borders two stolen areas, and counts for the
// one at the start of the side that it crosses and against the one at its end.
std::span<const NaturalNeighbour> NeighbourSearch::around(Point2 node, Index triangle) {
    const auto triangles = diagram_.mesh().triangles();
    neighbours_.clear();
    ahead_ = {{triangle, 2, 0}, {triangle, 1, 0}, {triangle, 0, 0}};
    double area = 0;
    while (!ahead_.empty()) {
        Side side = ahead_.back();
        ahead_.pop_back();
        const Index start = triangles[side.triangle].corners[side.side];
        Point2 centre = diagram_.centre(side.triangle) - node;
        const auto canStepAcross = [&] {
            return circleHolds(diagram_, triangles[side.triangle].neighbours[side.side], node);
        };
        while (canStepAcross()) {
            const Index beyond = triangles[side.triangle].neighbours[side.side];
            const Point2 nextCentre = diagram_.centre(beyond) - node;
            const double step = cross(centre, nextCentre);
            const int corner = triangles[beyond].cornerOf(start);
            area += step;
            ahead_.push_back({beyond, Triangle::after(corner), side.areaOfEnd - step});
            side = {beyond, corner, 0};
            centre = nextCentre;
        }
        const Index end = triangles[side.triangle].corners[Triangle::after(side.side)];
        const Point2 offset = diagram_.place(start) - node;
        const Point2 cellCorner = centreWithOrigin(offset, diagram_.place(end) - diagram_.place(start));
        const double step = cross(centre, cellCorner);
        neighbours_.push_back({start, offset, cellCorner, area + step});
        area = side.areaOfEnd - step;
    }
    neighbours_.front().area += area;

    Point2 cornerBefore = neighbours_.back().cellCorner;
    for (NaturalNeighbour& neighbour : neighbours_) {
        neighbour.area += cross(neighbour.cellCorner, cornerBefore);
        cornerBefore = neighbour.cellCorner;
    }
    return neighbours_;
}

}  // namespace natneigh
