/*
 * Turns the half-edge graph of a triangulation into compact arrays of triangles, neighbours and
 * hull points. The points are copied first, then the unbounded face is wiped from the graph, the
 * triangles are numbered in parallel, and the hull is taken last because it needs those numbers.
 * While this goes on, the graph's `previous` fields serve as the table from half-edge to triangle.
 * The searches afterwards only read the arrays, stepping from triangle to triangle through the
 * neighbours.
 */
#include "engines/geometry/mesh/delaunay.h"

#include <algorithm>
#include <numeric>
#include <tuple>
#include <utility>

#include "engines/geometry/mesh/triangulator.h"
#include "platform/parallel.h"

namespace geometry {
namespace {

constexpr std::size_t pointsPerShare = 1 << 16;
constexpr std::size_t edgesPerShare = 1 << 15;
constexpr std::size_t trianglesPerShare = 1 << 14;

/// The half-edges of the unbounded face, which run anticlockwise.
std::vector<Index> outerFace(const EdgeGraph& graph) {
    std::vector<Index> face;
    for (Index edge = graph.outerEdge; edge != noIndex && (face.empty() || edge != graph.outerEdge);) {
        face.push_back(edge);
        edge = graph.edges[edge].next;
    }
    return face;
}

/// Calls `visit` with the three half-edges of every triangle whose lowest half-edge lies in the share.
template <class Visit>
void forEachFace(const EdgeGraph& graph, platform::Share share, Visit visit) {
    for (auto first = static_cast<Index>(share.begin); first < static_cast<Index>(share.end); ++first) {
        if (graph.edges[first].origin == noIndex) continue;
        const Index second = graph.edges[first].next;
        const Index third = graph.edges[second].next;
        // Each triangle is met from all three of its half-edges but reported once: sides 4, 9 and
        // 7 are visited when `first` is 4.
        if (first < std::min(second, third)) visit(std::array{first, second, third});
    }
}

/// True for exactly one of the triangles around an inner point: the one that covers the direction straight up. That
/// lets all threads enter triangles for points without two of them writing to one place.
bool coversUpwards(Point2 corner, Point2 next, Point2 previous) {
    const auto isBefore = [&](Point2 other) { return std::tie(other.x, other.y) < std::tie(corner.x, corner.y); };
    // The corner (0, 0) with next (-1, 1) and previous (1, 1) passes. Comparing y where x is equal
    // puts a point straight above on the east side and one straight below on the west, so vertical
    // sides are settled too.
    return isBefore(next) && !isBefore(previous);
}

}  // namespace

DelaunayMesh::DelaunayMesh(std::span<const Point2> points) {
    platform::Progress silent;
    *this = *build(points, silent);
}

std::optional<DelaunayMesh> DelaunayMesh::build(std::span<const Point2> points, platform::Progress& progress) {
    std::optional<EdgeGraph> graph = triangulate(points, progress);
    if (!graph) return std::nullopt;
    DelaunayMesh mesh;
    mesh.takePoints(points);

    // From here on a half-edge's `previous` holds the number of its triangle; the outer ones have none.
    const std::vector<Index> outer = outerFace(*graph);
    // Without an origin these are skipped when faces are visited; the outer face of a single
    // triangle also has three half-edges and would pass for a second one. The list had to be
    // complete before this, since `next` is lost here.
    for (const Index edge : outer) graph->edges[edge] = {noIndex, noIndex, noIndex};
    mesh.takeTriangles(*graph);
    if (!mesh.triangles_.empty()) mesh.takeHull(*graph, outer);
    return mesh;
}

void DelaunayMesh::takePoints(std::span<const Point2> points) {
    // Resizing leaves the elements unset, so the shares below must write all of both arrays.
    // Points that no triangle uses, such as repeated ones, keep the `noIndex` entered here.
    points_.resize(points.size());
    triangleAt_.resize(points.size());
    platform::parallelFor(points.size(), pointsPerShare, [&](platform::Share share) {
        std::copy(points.data() + share.begin, points.data() + share.end, points_.data() + share.begin);
        std::fill(triangleAt_.data() + share.begin, triangleAt_.data() + share.end, noIndex);
    });
}

void DelaunayMesh::takeTriangles(EdgeGraph& graph) {
    // One slot more for the leading 0 and one for a last, partial share: 70000 half-edges give 2 +
    // 2 slots for 3 shares. If the division leaves no remainder, the spare slot adds 0 and the
    // last one still holds the total.
    std::vector<Index> firstOfShare(graph.edges.size() / edgesPerShare + 2);
    platform::parallelFor(graph.edges.size(), edgesPerShare, [&](platform::Share share) {
        Index count = 0;
        forEachFace(graph, share, [&](const auto&) { ++count; });
        firstOfShare[share.begin / edgesPerShare + 1] = count;
    });
    // The counts become the first number of each share, so 5, 3 and 4 triangles start at 0, 5 and
    // 8. Both passes must use the same share size and visit the faces in the same order, or
    // numbers would overlap.
    std::partial_sum(firstOfShare.begin(), firstOfShare.end(), firstOfShare.begin());
    triangles_.resize(firstOfShare.back());

    platform::parallelFor(graph.edges.size(), edgesPerShare, [&](platform::Share share) {
        Index number = firstOfShare[share.begin / edgesPerShare];
        forEachFace(graph, share, [&](const std::array<Index, 3>& sides) { takeTriangle(graph, sides, number++); });
    });
    // This has to wait until the pass above has finished, as a neighbour may have been numbered in
    // another share. Wiped outer half-edges yield `noIndex`.
    platform::parallelFor(triangles_.size(), trianglesPerShare, [&](platform::Share share) {
        for (std::size_t i = share.begin; i < share.end; ++i) {
            for (Index& neighbour : triangles_[i].neighbours) neighbour = graph.edges[neighbour].previous;
        }
    });
}

/// The neighbours are entered as half-edges, since their triangles may not have numbers yet.
void DelaunayMesh::takeTriangle(EdgeGraph& graph, const std::array<Index, 3>& sides, Index number) {
    // A half-edge names its origin by position among the graph's sites; `number` leads back to the
    // position in the caller's points.
    const auto site = [&](int corner) -> const Site& { return graph.sites[graph.edges[sides[corner]].origin]; };
    for (int i = 0; i < 3; ++i) {
        triangles_[number].corners[i] = site(i).number;
        triangles_[number].neighbours[i] = twin(sides[i]);
        // Overwriting this link is harmless to the walk over the faces, which follows only `next`.
        graph.edges[sides[i]].previous = number;
        if (coversUpwards(site(i).place, site(Triangle::after(i)).place, site(Triangle::before(i)).place)) {
            triangleAt_[site(i).number] = number;
        }
    }
}

void DelaunayMesh::takeHull(const EdgeGraph& graph, std::span<const Index> outerEdges) {
    for (const Index outer : outerEdges) {
        const HalfEdge& inner = graph.edges[twin(outer)];
        hull_.push_back(graph.sites[inner.origin].number);
        // Replaces what `takeTriangle` may have entered. The side that starts at this point in the
        // inner triangle lies on the hull, which makes that triangle the first of the fan and is
        // what `isOnHull` tests.
        triangleAt_[hull_.back()] = inner.previous;
    }
    // The outer face runs anticlockwise: 5, 2, 7 becomes 7, 2, 5 and then, from the lowest number,
    // 2, 5, 7.
    std::ranges::reverse(hull_);
    std::ranges::rotate(hull_, std::ranges::min_element(hull_));
}

bool DelaunayMesh::isOnHull(Index point) const {
    if (triangleAt(point) == noIndex) return false;
    const Triangle& first = triangles_[triangleAt(point)];
    return first.neighbours[first.cornerOf(point)] == noIndex;
}

void DelaunayMesh::ring(Index point, std::vector<Index>& neighbours) const {
    neighbours.clear();
    forEachTriangleAround(point, [&](Index number, int corner) {
        const Triangle& triangle = triangles_[number];
        neighbours.push_back(triangle.corners[Triangle::after(corner)]);
        const int last = Triangle::before(corner);
        // Each triangle adds one neighbour, but an open fan has one more: three triangles at a
        // hull point join it to four others.
        if (triangle.neighbours[last] == noIndex) neighbours.push_back(triangle.corners[last]);
    });
}

/// Crossing any side that has the place beyond it never leads in a circle in a Delaunay mesh (H. Edelsbrunner, 1990).
Location DelaunayMesh::locate(Point2 place, Index hint) const {
    Index current = hint;
    // `side` counts the sides found to have the place within or on them. It returns to 0 in each
    // new triangle, and reaching 3 means that the place is held.
    for (int side = 0; side < 3;) {
        const Triangle& triangle = triangles_[current];
        const Point2 from = points_[triangle.corners[side]];
        const Point2 to = points_[triangle.corners[Triangle::after(side)]];
        if (orientation(from, to, place) <= 0) {
            ++side;
        } else if (triangle.neighbours[side] == noIndex) {
            return {current, false};
        } else {
            current = triangle.neighbours[side];
            side = 0;
        }
    }
    return {current, true};
}

Point2 circumcentre(Point2 a, Point2 b, Point2 c) {
    // Seen from the corner opposite the longest side, the least cancels.
    const double longest = std::max({squaredDistance(b, c), squaredDistance(c, a), squaredDistance(a, b)});
    // Both swaps bring the corner opposite the longest side into `a`. They may reverse the
    // direction of the triangle, which changes the sign of `normal` and `divisor` alike and so
    // cancels.
    if (longest == squaredDistance(c, a)) {
        std::swap(a, b);
    } else if (longest == squaredDistance(a, b)) {
        std::swap(a, c);
    }
    const Point2 toB = b - a;
    const Point2 toC = c - a;
    const Point2 normal = dot(toB, toB) * toC - dot(toC, toC) * toB;
    const double divisor = 2 * cross(toB, toC);
    // For (0, 0), (2, 0) and (0, 2) the normal is (-8, 8) and the divisor 8, which gives the
    // centre (1, 1).
    return {a.x + normal.y / divisor, a.y - normal.x / divisor};
}

}  // namespace geometry
