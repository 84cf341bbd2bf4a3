#pragma once

#include <cstddef>

namespace geometry {

/// A node of a balanced binary tree over a row of points, and the points that it stands for. The root is node 1, the
/// children of node n are 2n and 2n + 1.
struct Branch {
    std::size_t node;
    std::size_t first;
    std::size_t end;

    std::size_t middle() const { return first + (end - first) / 2; }
    Branch lower() const { return {2 * node, first, middle()}; }
    Branch upper() const { return {2 * node + 1, middle(), end}; }
};

}  // namespace geometry
