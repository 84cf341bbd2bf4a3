/*
 * Keeps the totals of a table's index (counts by group, live size, extent) in step with its
 * entries. Entries change through `set`, which takes the old one out of the totals before it adds
 * the new one; `dropRowsAbove` empties rows through it too. The extent grows with each entry and
 * is computed anew on demand once it may have shrunk.
 */
#include "tables/geo/store/object_index.h"

#include <algorithm>

namespace tabrix::geo {
namespace {

std::size_t groupOf(ObjectType type) {
    const auto group = [type] {
        switch (type) {
            case ObjectType::Point:
            case ObjectType::Multipoint: return ObjectGroup::Points;
            case ObjectType::Line:
            case ObjectType::Arc:
            case ObjectType::Polyline: return ObjectGroup::Lines;
            case ObjectType::Region:
            case ObjectType::Rectangle:
            case ObjectType::RoundedRectangle:
            case ObjectType::Ellipse: return ObjectGroup::Regions;
            default: return ObjectGroup::Others;
        }
    }();
    return static_cast<std::size_t>(group);
}

bool touchesEdge(const IntRect& inner, const IntRect& outer) {
    return inner.xMin == outer.xMin || inner.yMin == outer.yMin || inner.xMax == outer.xMax || inner.yMax == outer.yMax;
}

}  // namespace

const IndexEntry* ObjectIndex::find(int row) const {
    return row >= 1 && row <= rowCount() && entries_[row - 1].present() ? &entries_[row - 1] : nullptr;
}

IntRect ObjectIndex::extent() const {
    if (extentExact_) return extent_;
    IntRect extent;
    for (const IndexEntry& entry : entries_) ExtendIntRect(extent, entry.bounds);
    return extent;
}

void ObjectIndex::reserve(int row) {
    const auto wanted = static_cast<std::size_t>(row);
    // Doubling spares a table filled row by row a reallocation at each row: with a capacity of
    // 100, row 101 takes room for 200.
    if (wanted > entries_.capacity()) entries_.reserve(std::max(wanted, 2 * entries_.capacity()));
}

void ObjectIndex::set(int row, const IndexEntry& entry) {
    if (const IndexEntry* old = find(row)) {
        --counts_[groupOf(old->type)];
        liveSize_ -= old->recordSize();
        // The object that goes may have set this edge. The flag stays false from then on, and
        // `extent` walks all entries.
        extentExact_ = extentExact_ && !touchesEdge(old->bounds, extent_);
        entries_[row - 1] = {};
    }
    if (!entry.present()) return;

    if (row > rowCount()) {
        // With 3 rows, setting row 6 first makes rows 4 and 5 without objects.
        entries_.resize(row - 1);
        entries_.push_back(entry);
    } else {
        entries_[row - 1] = entry;
    }
    ++counts_[groupOf(entry.type)];
    liveSize_ += entry.recordSize();
    ExtendIntRect(extent_, entry.bounds);
}

void ObjectIndex::dropRowsAbove(int row) {
    // A negative row counts as 0, so the loop ends before an empty vector is popped.
    while (rowCount() > std::max(row, 0)) {
        set(rowCount(), {});
        entries_.pop_back();
    }
}

}  // namespace tabrix::geo
