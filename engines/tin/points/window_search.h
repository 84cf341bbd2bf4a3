#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <span>
#include <vector>

#include "engines/geometry/box.h"
#include "engines/tin/buckets.h"

namespace tin {

/// Finds the points that lie less than a reach from a point in x and in y. The points are sorted by square cells of
/// that size, column after column, so neither lines nor clusters make it slow.
class WindowSearch {
public:
    /// Borrows the places, all of which lie in `extent`. The reach is above 0.
    WindowSearch(std::span<const geometry::Point2> places, const geometry::Box& extent, double reach);

    /// All points that have another in their window, and a few more; found in one sweep.
    std::vector<std::uint32_t> crowdedPoints() const;

    /// Calls `visit(number)` for the points in the window around a point, itself included.
    template <class Visit>
    void forEachNear(std::uint32_t point, Visit visit) const {
        const geometry::Point2 centre = places_[point];
        const std::span<const Entry> entries = entries_.all();
        const Cell cell = cellOf(centre);
        for (const Cell middle : {cell - columnStep, cell, cell + columnStep}) {
            auto entry = std::ranges::lower_bound(entries, middle - 1, {}, &Entry::cell);
            for (; entry != entries.end() && entry->cell <= middle + 1; ++entry) {
                const geometry::Point2 offset = places_[entry->point] - centre;
                if (std::abs(offset.x) < reach_ && std::abs(offset.y) < reach_) visit(entry->point);
            }
        }
    }

private:
    /// column × columnStep + row
    using Cell = std::int64_t;
    static constexpr Cell columnStep = Cell{1} << 32;

    struct Entry {
        Cell cell;
        std::uint32_t point;
    };

    Cell cellOf(geometry::Point2 place) const;
    Buckets<Entry> sortedEntries(const geometry::Box& extent) const;

    std::span<const geometry::Point2> places_;
    double reach_;
    geometry::Point2 origin_;
    double cellSize_;
    Buckets<Entry> entries_;
};

}  // namespace tin
