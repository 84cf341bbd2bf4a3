#pragma once

#include <limits>
#include <span>
#include <vector>

#include "platform/door.h"

namespace spatial LU_DOOR {

/// The horizon of every node in one octant around an eye, line by line away from it.
///
/// Line k lies k nodes from the eye and has the nodes 0 to k, node 0 on the axis. The ground runs straight from node to
/// node, along the lines and across them; a node's horizon is the steepest sight to the ground that the ray to it
/// crosses on its way. Seen from the eye, with node j of line k in the direction j / k and with the gradient height /
/// k, straight stretches stay straight. So the horizon of the lines behind is a chain of straight pieces, into which
/// each line is merged in one pass (H. Haverkort, L. Toma and B. Wei, "On IO-efficient viewshed algorithms and their
/// accuracy", 2013). A line costs its nodes plus the pieces, which are a few for each node.
class HorizonSweep {
public:
    /// Takes the next line, the first time line 1; the grid's side may cut all lines short at the same node. Heights
    /// count from the eye's level. NaN is no ground, and a stretch that ends there hides nothing. A horizon is the
    /// height that a node needs to be seen, minus infinity with nothing before it.
    void advance(std::span<const double> heights, std::span<double> horizons);

private:
    /// The gradient as a function of the direction; the open sky unless told otherwise.
    struct Stretch {
        double atAxis = -std::numeric_limits<double>::infinity();
        double slope = 0;

        double at(double direction) const { return atAxis + slope * direction; }
        bool operator==(const Stretch&) const = default;
    };
    /// Reaches from the end of the piece before it to `end`, both included; that of a lone node has no width. The
    /// direction of a node is a quotient of small whole numbers, so equal directions are equal doubles.
    struct Piece {
        Stretch stretch;
        double end;
    };
    class Merge;

    int line_ = 0;
    std::vector<Piece> skyline_;  ///< of the lines taken so far
    std::vector<Piece> merged_;
    std::vector<double> lastHeights_;
};

}  // namespace spatial
