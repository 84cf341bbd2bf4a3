/*
 * Builds a packed tree of bounding boxes over an object index and searches it by rectangle. Rows
 * are sorted along a Z-order curve, so that neighbours in the list tend to be neighbours on the
 * map, then bundled by sixteen into boxes, and those boxes again until at most one is left.
 * Children are found by position alone, so `rows_` and `levels_` must keep their order.
 */
#include "tables/geo/store/bounds_tree.h"

#include <algorithm>

namespace tabrix::geo {
namespace {

constexpr std::size_t fanOut = 16;

/// Puts a zero before each of sixteen bits.
std::uint64_t spread(std::uint64_t bits) {
    bits = (bits | bits << 8) & 0x00FF00FF;
    bits = (bits | bits << 4) & 0x0F0F0F0F;
    bits = (bits | bits << 2) & 0x33333333;
    return (bits | bits << 1) & 0x55555555;
}

std::vector<int> rowsInZOrder(const ObjectIndex& index) {
    const IntRect extent = index.extent();
    const double longerSide =
        std::max(static_cast<double>(extent.xMax) - extent.xMin, static_cast<double>(extent.yMax) - extent.yMin);
    // One scale serves both axes, so the longer side spans the 16 bits that `spread` takes. The
    // floor of 1.0 avoids a division by zero when the extent is a single point.
    const double cellsPerStep = 0xFFFF / std::max(longerSide, 1.0);
    const auto cell = [&](double value, double origin) {
        return static_cast<std::uint64_t>((value - origin) * cellsPerStep);
    };

    std::vector<std::uint64_t> keys;
    keys.reserve(index.entries().size());
    for (int row = 1; row <= index.rowCount(); ++row) {
        const IntRect& bounds = index.entries()[row - 1].bounds;
        // Rows with empty bounds never enter the tree, so no search returns them.
        if (bounds.empty()) continue;
        const IntPoint centre = GetRectCenter(bounds);
        // The bits of x and y alternate: cell (3, 1) gives 5 | 2, which is 7.
        const std::uint64_t place = spread(cell(centre.x, extent.xMin)) | spread(cell(centre.y, extent.yMin)) << 1;
        keys.push_back(place << 32 | static_cast<std::uint32_t>(row));
    }
    std::ranges::sort(keys);
    std::vector<int> rows(keys.size());
    std::ranges::transform(keys, rows.begin(), [](std::uint64_t key) { return static_cast<int>(key & 0xFFFFFFFF); });
    return rows;
}

template <class BoxAt>
std::vector<IntRect> bundled(std::size_t count, BoxAt boxAt) {
    std::vector<IntRect> boxes((count + fanOut - 1) / fanOut);
    for (std::size_t i = 0; i < count; ++i) ExtendIntRect(boxes[i / fanOut], boxAt(i));
    return boxes;
}

}  // namespace

BoundsTree::BoundsTree(const ObjectIndex& index) : entries_(index.entries()), rows_(rowsInZOrder(index)) {
    levels_.push_back(bundled(rows_.size(), [&](std::size_t i) { return entries_[rows_[i] - 1].bounds; }));
    while (levels_.back().size() > 1) {
        levels_.push_back(bundled(levels_.back().size(), [&](std::size_t i) { return levels_.back()[i]; }));
    }
}

bool BoundsTree::search(const IntRect& rect, std::size_t limit, std::vector<int>& rows) const {
    return searchLevel(levels_.size(), 0, rect, limit, rows);
}

/// Looks at the children of one box: rows at level 0, above it the boxes of `levels_[level - 1]`.
bool BoundsTree::searchLevel(std::size_t level, std::size_t parent, const IntRect& rect, std::size_t limit,
                             std::vector<int>& rows) const {
    // Box 2 owns children 32 to 47; the last box of a level may own fewer.
    const std::size_t end = std::min((parent + 1) * fanOut, level == 0 ? rows_.size() : levels_[level - 1].size());
    for (std::size_t child = parent * fanOut; child < end; ++child) {
        if (level == 0) {
            if (entries_[rows_[child] - 1].bounds.meets(rect)) rows.push_back(rows_[child]);
        } else if (levels_[level - 1][child].meets(rect) && !searchLevel(level - 1, child, rect, limit, rows)) {
            return false;
        }
    }
    // The limit covers rows already in the list when the search began. It is tested after a whole
    // box of rows, so the list can overshoot it, and after false it may be incomplete.
    return rows.size() <= limit;
}

}  // namespace tabrix::geo
