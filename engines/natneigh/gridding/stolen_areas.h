#pragma once

#include <span>
#include <vector>

#include "engines/natneigh/gridding/diagram.h"

namespace natneigh {

struct NaturalNeighbour {
    Index point;
    Point2 offset;      ///< from the node
    Point2 cellCorner;  ///< of the node's cell, between this neighbour and the next; from the node
    double area;        ///< twice what the node's cell takes from this neighbour's
};

/// The natural neighbours of nodes and Sibson's weights (R. Sibson, "A vector identity for the Dirichlet
/// tessellation", 1980). One search serves one thread.
///
/// The neighbours are the corners of the triangles whose circles hold the node, which an exact test decides. These
/// triangles form a tree, and one walk around it meets the corners of every stolen area in order. No circle through
/// the node and an inner edge is needed, so a node on or near an edge is no special case.
///
///            p            The node x takes the polygon k0 c1 c2 k1 from the cell of its neighbour p:
///     k0 --------- k1     k0, k1  corners of the node's cell: the `cellCorner` of the neighbour before p, and of p
///      |     x     |      c1, c2  corners that p's cell had there: the centres of p's triangles in the tree, which
///     c1 --------- c2             may be one or many
class NeighbourSearch {
public:
    explicit NeighbourSearch(const Diagram& diagram) : diagram_(diagram) {}

    /// A node's neighbours, clockwise; valid until the next search. `triangle` must hold the node. For a node on a
    /// point the areas are not numbers.
    std::span<const NaturalNeighbour> around(Point2 node, Index triangle);

private:
    /// A side of a triangle of the tree that the walk has yet to pass.
    struct Side {
        Index triangle;
        int side;
        double areaOfEnd;  ///< what the sides crossed on the way here add to the area of the point at its end
    };

    const Diagram& diagram_;
    std::vector<Side> ahead_;
    std::vector<NaturalNeighbour> neighbours_;
};

}  // namespace natneigh
