#pragma once

#include "engines/geometry/mesh/edge_graph.h"

namespace geometry {

/// A range of sites cut in two by a vertical or a horizontal line.
struct Cut {
    Index middle;  ///< The sites before it lie strictly below or left of the others; `noIndex` when all coincide.
    bool alongX;   ///< Whether x tells the two sides apart, or y.
};

/// The Delaunay triangulation of a range of sites.
struct Patch {
    Index outerEdge;  ///< A half-edge of the unbounded face, or `noIndex` when the patch is a single site.
    Index site;       ///< That single site.
};

/// Divide and conquer after L. Guibas and J. Stolfi, "Primitives for the manipulation of general subdivisions and the
/// computation of Voronoi diagrams" (1985), with cuts across the longer side, as R. A. Dwyer proposed (1987).
///
/// A builder touches only the sites and edges of its own range, so builders of different ranges can work at once.
class PatchBuilder {
public:
    explicit PatchBuilder(EdgeGraph& graph) : sites_(graph.sites.data()), edges_(graph.edges.data()) {}

    /// Reorders the sites of a range around the middle of their box.
    Cut cut(Index begin, Index end);

    /// Triangulates a range of at least one site with the edges that belong to it.
    Patch build(Index begin, Index end);

    /// Takes over the unused edges of a builder whose patch is about to be merged.
    void inherit(const PatchBuilder& other);

    /// Joins the patches on the two sides of a cut.
    Patch merge(Patch low, Patch high, bool alongX);

private:
    Patch divide(Index begin, Index end);
    Patch triangle(Index a, Index b, Index c);
    Index bridge(Patch low, Patch high, bool alongX);
    void zip(Index base);

    template <class Order>
    Index outerEdgeFromLast(Index edge, Order before) const;
    bool encircles(Index a, Index b, Index c, Index d) const;
    bool encirclesOnTie(Index a, Index b, Index c, Index d) const;
    bool turnsRight(Index a, Index b, Index c) const { return orientation(place(a), place(b), place(c)) < 0; }

    Index newEdge(Index from, Index to);
    Index connect(Index arriving, Index leaving);
    void remove(Index edge);
    void release(Index edge);
    void link(Index edge, Index following);

    Point2 place(Index site) const { return sites_[site].place; }
    Index origin(Index edge) const { return edges_[edge].origin; }
    Index target(Index edge) const { return edges_[twin(edge)].origin; }
    Index next(Index edge) const { return edges_[edge].next; }
    Index previous(Index edge) const { return edges_[edge].previous; }

    Site* sites_;
    HalfEdge* edges_;
    Index unused_ = noIndex;  ///< The first of the unused edges, which are chained by `next`.
};

}  // namespace geometry
