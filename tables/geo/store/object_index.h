#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "tables/geo/store/map_format.h"

namespace tabrix::geo {

/// Where a row's object stands in the .MAP. A row without one has empty bounds, which no search meets.
struct IndexEntry {
    std::uint64_t offset = 0;
    IntRect bounds;
    std::uint32_t payloadSize = 0;
    ObjectType type = ObjectType::None;

    bool present() const { return type != ObjectType::None; }
    std::size_t recordSize() const { return recordHeadSize + payloadSize; }
};

enum class ObjectGroup { Points, Lines, Regions, Others };

/// The entries of all rows, and what they add up to.
class ObjectIndex {
public:
    /// The entries of all rows, row 1 first.
    std::span<const IndexEntry> entries() const { return entries_; }
    int rowCount() const { return static_cast<int>(entries_.size()); }
    /// A row's entry; null for a row without an object.
    const IndexEntry* find(int row) const;

    int count(ObjectGroup group) const { return counts_[static_cast<std::size_t>(group)]; }
    IntRect extent() const;
    /// The size of a .MAP that holds nothing but the present objects.
    std::uint64_t liveSize() const { return liveSize_; }

    /// Takes the memory for a row, so that setting it cannot fail.
    void reserve(int row);
    void set(int row, const IndexEntry& entry);
    void apply(std::uint64_t offset, const RecordHead& head) {
        set(head.row, {offset, head.bounds, head.payloadSize, head.type});
    }
    void dropRowsAbove(int row);

private:
    std::vector<IndexEntry> entries_;
    std::array<int, 4> counts_{};
    IntRect extent_;
    bool extentExact_ = true;  ///< else an object at its edge has gone
    std::uint64_t liveSize_ = mapHeaderSize;
};

}  // namespace tabrix::geo
