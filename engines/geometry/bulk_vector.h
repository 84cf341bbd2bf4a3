#pragma once

#include <cstddef>
#include <memory>
#include <vector>

#include "platform/bulk_memory.h"

namespace geometry {

template <class T>
struct BulkAllocator {
    using value_type = T;

    BulkAllocator() = default;
    template <class Other>
    explicit BulkAllocator(const BulkAllocator<Other>&) {}

    T* allocate(std::size_t count) { return static_cast<T*>(platform::allocateBulk(count * sizeof(T))); }
    void deallocate(T* memory, std::size_t count) noexcept { platform::freeBulk(memory, count * sizeof(T)); }

    void construct(T* place) { ::new (static_cast<void*>(place)) T; }
    void construct(T* place, const T& value) { std::construct_at(place, value); }

    friend bool operator==(const BulkAllocator&, const BulkAllocator&) = default;
};

/// A vector for millions of plain records that are about to be written by many threads. New elements are left unset,
/// and large blocks ask for huge pages: clearing and faulting in small pages on one thread would take as long as
/// triangulating on eight.
template <class T>
using BulkVector = std::vector<T, BulkAllocator<T>>;

}  // namespace geometry
