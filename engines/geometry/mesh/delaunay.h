#pragma once

#include <array>
#include <optional>
#include <span>
#include <vector>

#include "engines/geometry/bulk_vector.h"
#include "engines/geometry/mesh/edge_graph.h"
#include "engines/geometry/predicates.h"
#include "platform/progress.h"

namespace geometry {

struct Triangle {
    std::array<Index, 3> corners;     ///< Numbers of points, clockwise.
    std::array<Index, 3> neighbours;  ///< The triangle beyond the side from corner i to the next, or `noIndex`.

    static constexpr int after(int corner) { return corner == 2 ? 0 : corner + 1; }
    static constexpr int before(int corner) { return corner == 0 ? 2 : corner - 1; }

    /// Which of the corners a point is, given that it is one.
    int cornerOf(Index point) const { return corners[0] == point ? 0 : corners[1] == point ? 1 : 2; }
};

/// Where a search for a place ended.
struct Location {
    Index triangle;  ///< It holds the place, border included; else a triangle at the hull that faces the place.
    bool inside;
};

/// The Delaunay triangulation of finite points, exact on every input and built on all cores.
///
/// - Where more than three points lie on an empty circle, the westernmost, of several the southern one, gets all the
///   diagonals. So the triangles follow from the places of the points, whatever their order.
/// - The order of the triangles doesn't depend on the number of threads.
/// - Of equal points the first joins the mesh; the others have no triangles.
/// - Points that all lie on one line give no triangles and no hull.
///
/// Triangles near each other mostly have numbers near each other. A mesh holds 68 bytes a point and needs 96 more while
/// it is built; afterwards any number of threads may read it.
class DelaunayMesh {
public:
    /// Triangulates a copy of the points. Throws `std::bad_alloc`, also for more than 357 million points, whose edges
    /// 32 bits cannot number.
    explicit DelaunayMesh(std::span<const Point2> points);

    /// The same with progress over the current stage of `progress`; nothing when the user cancelled.
    static std::optional<DelaunayMesh> build(std::span<const Point2> points, platform::Progress& progress);

    std::span<const Point2> points() const { return points_; }
    std::span<const Triangle> triangles() const { return triangles_; }

    /// The points on the convex hull, those along its straight stretches included, clockwise from the lowest number.
    std::span<const Index> hull() const { return hull_; }

    /// A triangle with this corner, or `noIndex`. For a point on the hull it is the first of its clockwise fan.
    Index triangleAt(Index point) const { return triangleAt_[point]; }
    bool isOnHull(Index point) const;

    /// Calls `visit(triangle number, corner)` for the triangles around a point, clockwise.
    template <class Visit>
    void forEachTriangleAround(Index point, Visit visit) const {
        const Index first = triangleAt(point);
        for (Index current = first; current != noIndex;) {
            const Triangle& triangle = triangles_[current];
            const int corner = triangle.cornerOf(point);
            visit(current, corner);
            current = triangle.neighbours[Triangle::before(corner)];
            if (current == first) return;
        }
    }

    /// Replaces the contents of `neighbours` by the points joined to this one, clockwise. The ring of a point on the
    /// hull is open: it runs from the next point of the hull to the one before.
    void ring(Index point, std::vector<Index>& neighbours) const;

    /// Walks to a place from the triangle `hint`; the result of a search nearby is the best hint. Needs triangles.
    Location locate(Point2 place, Index hint = 0) const;

private:
    DelaunayMesh() = default;
    void takePoints(std::span<const Point2> points);
    void takeTriangles(EdgeGraph& graph);
    void takeTriangle(EdgeGraph& graph, const std::array<Index, 3>& sides, Index number);
    void takeHull(const EdgeGraph& graph, std::span<const Index> outerEdges);

    BulkVector<Point2> points_;
    BulkVector<Triangle> triangles_;
    BulkVector<Index> triangleAt_;
    std::vector<Index> hull_;
};

/// The centre of the circle through three points; not finite when rounding puts them on one line.
Point2 circumcentre(Point2 a, Point2 b, Point2 c);

}  // namespace geometry
