#pragma once

#include <cstddef>
#include <span>
#include <vector>

#include "tables/geo/store/object_index.h"

namespace tabrix::geo {

/// A packed R-tree over the entries of an index that no longer changes: the rows in Z-order, under levels of boxes.
class BoundsTree {
public:
    explicit BoundsTree(const ObjectIndex& index);

    /// Appends the rows whose bounds meet a rectangle, in no order. Gives up, and is false, beyond `limit` rows.
    bool search(const IntRect& rect, std::size_t limit, std::vector<int>& rows) const;

private:
    bool searchLevel(std::size_t level, std::size_t parent, const IntRect& rect, std::size_t limit,
                     std::vector<int>& rows) const;

    std::span<const IndexEntry> entries_;
    std::vector<int> rows_;
    std::vector<std::vector<IntRect>> levels_;  ///< the first holds the box of each bundle of rows, the last one box
};

}  // namespace tabrix::geo
