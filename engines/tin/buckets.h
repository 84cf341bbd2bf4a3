#pragma once

#include <cstddef>
#include <numeric>
#include <span>

#include "engines/geometry/bulk_vector.h"

namespace tin {

/// Items sorted into numbered buckets by counting, in one array. Each bucket keeps the order in which they came.
template <class Item>
class Buckets {
public:
    /// `produce(add)` calls `add(bucket, item)` for every item. It runs twice.
    template <class Produce>
    Buckets(std::size_t bucketCount, Produce produce) : starts_(bucketCount + 2, 0) {
        produce([&](std::size_t bucket, const Item&) { ++starts_[bucket + 2]; });
        std::partial_sum(starts_.begin(), starts_.end(), starts_.begin());
        items_.resize(starts_.back());
        produce([&](std::size_t bucket, const Item& item) { items_[starts_[bucket + 1]++] = item; });
    }

    std::span<Item> operator[](std::size_t bucket) {
        return {items_.data() + starts_[bucket], items_.data() + starts_[bucket + 1]};
    }
    std::span<const Item> all() const { return items_; }

private:
    geometry::BulkVector<std::size_t> starts_;
    geometry::BulkVector<Item> items_;
};

}  // namespace tin
