#pragma once

#include <cstdint>
#include <vector>

#include "platform/door.h"
#include "tables/index/index_key.h"

namespace tabrix LU_DOOR {

/// Keys with their rows, gathered in the order of the rows in order to be sorted and put into a tree at once.
class IndexEntries {
public:
    explicit IndexEntries(std::size_t keyLength) : keyLength_(keyLength) {}

    void add(const IndexKey& key, std::int32_t row);
    void clear();

    /// Sorts the entries by key; equal keys keep their order.
    void sort();
    /// Of each run of equal keys keeps the first, and tells whether that dropped any. For sorted entries.
    bool dropDuplicates();

    std::size_t keyLength() const { return keyLength_; }
    std::size_t size() const { return entries_.size(); }
    const std::uint8_t* key(std::size_t i) const { return keyOf(entries_[i]); }
    std::int32_t row(std::size_t i) const { return entries_[i].row; }

private:
    struct Entry {
        std::uint64_t prefix;
        std::uint32_t place;  ///< Among the keys, which never move.
        std::int32_t row;
    };

    const std::uint8_t* keyOf(const Entry& entry) const { return keys_.data() + entry.place * keyLength_; }
    void sortByPrefix(std::size_t first, std::size_t end, std::vector<Entry>& spare);
    void sortFrom(std::size_t keyOffset, std::size_t first, std::size_t end, std::vector<Entry>& spare);

    std::size_t keyLength_;
    std::vector<std::uint8_t> keys_;
    std::vector<Entry> entries_;
};

}  // namespace tabrix
