#pragma once

#include <cstdint>

#include "engines/geometry/bulk_vector.h"
#include "engines/geometry/predicates.h"

namespace geometry {

/// The number of a point, an edge or a triangle.
using Index = std::int32_t;
inline constexpr Index noIndex = -1;

/// A point on its way through the triangulator, which reorders them.
struct Site {
    Point2 place;
    Index number;  ///< Its position in the input.
};

/// One direction of an edge. The face that it borders lies on its right, so `next` runs clockwise around a triangle and
/// anticlockwise around the unbounded face.
///
///              b
///            // \           e               a to b
///   twin(e) // e \ next     twin(e)         b to a, with the face beyond the edge on its right
///          //     \         next            b to c
///         a ------ c        previous        c to a
///          previous         twin(e)'s next  the edge after e around a, anticlockwise
struct HalfEdge {
    Index origin;  ///< A position in `EdgeGraph::sites`; `noIndex` while the edge is not in use.
    Index next;    ///< Around the face.
    Index previous;
};

/// The opposite direction of a half-edge.
constexpr Index twin(Index edge) {
    return edge ^ 1;
}

/// A triangulation as the triangulator leaves it.
struct EdgeGraph {
    /// A planar graph has fewer than three edges a vertex, so any range of sites can own a range of edges.
    static constexpr Index halfEdgesPerSite = 6;

    BulkVector<Site> sites;
    BulkVector<HalfEdge> edges;
    Index outerEdge = noIndex;  ///< A half-edge of the unbounded face; none with fewer than two distinct points.
};

}  // namespace geometry
