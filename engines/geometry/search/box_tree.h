#pragma once

#include <bit>
#include <cstddef>
#include <vector>

#include "engines/geometry/box.h"

namespace geometry {

/// A tree over boxes, so that a question about a small area costs the boxes near it and not all of them. It works best
/// when boxes that lie together follow each other. Any number of threads may read it.
class BoxTree {
public:
    /// Takes at least one box.
    explicit BoxTree(const std::vector<Box>& boxes) {
        const std::size_t firstLeaf = std::bit_ceil(boxes.size());
        boxes_.resize(2 * firstLeaf);
        std::ranges::copy(boxes, boxes_.begin() + std::ptrdiff_t(firstLeaf));
        for (std::size_t node = firstLeaf - 1; node >= root; --node)
            boxes_[node] = boxes_[2 * node].joinedWith(boxes_[2 * node + 1]);
    }

    /// The box around all.
    const Box& box() const { return boxes_[root]; }

    /// Calls `visit(i)`, in ascending order, for the boxes that pass `matters(box)`. A box that holds one that matters
    /// must matter too.
    template <class Matters, class Visit>
    void forEach(Matters matters, Visit visit) const {
        const std::size_t firstLeaf = boxes_.size() / 2;
        for (std::size_t node = root;;) {
            const bool isEntered = boxes_[node].width() >= 0 && matters(boxes_[node]);
            if (isEntered && node < firstLeaf) {
                node *= 2;
                continue;
            }
            if (isEntered) visit(node - firstLeaf);
            // Up past all second children, then on to the sibling.
            node = (node + 1) >> std::countr_one(node);
            if (node == root) return;
        }
    }

private:
    static constexpr std::size_t root = 1;

    /// Node n has the children 2n and 2n + 1. The second half are the given boxes, filled up with empty ones.
    std::vector<Box> boxes_;
};

}  // namespace geometry
