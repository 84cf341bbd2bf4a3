/*
 * Gathers keys of one length in a single byte array and sorts small entries that point into it, so
 * that the keys stay where they are. Sorting takes eight bytes of the keys at a time and goes
 * deeper only into runs that are still equal. Entries are added first, then sorted, then freed of
 * duplicates, because that last step compares neighbours only.
 */
#include "tables/index/index_entries.h"

#include <algorithm>
#include <array>
#include <numeric>
#include <span>

namespace tabrix {

void IndexEntries::add(const IndexKey& key, std::int32_t row) {
    // The place is counted before the key is appended: with keys of 10 bytes and 30 bytes stored
    // it is 3. Each key must have exactly `keyLength_` bytes, or the later places would be wrong.
    entries_.push_back({0, static_cast<std::uint32_t>(keys_.size() / keyLength_), row});
    keys_.insert(keys_.end(), key.begin(), key.end());
}

void IndexEntries::clear() {
    keys_.clear();
    entries_.clear();
}

void IndexEntries::sort() {
    // So that the prefix of the last key can be read.
    const std::size_t keyBytes = keys_.size();
    keys_.resize(keyBytes + sizeof(std::uint64_t));
    std::vector<Entry> spare(entries_.size());
    sortFrom(0, 0, entries_.size(), spare);
    // `add` works out places from this size, so the padding must not stay.
    keys_.resize(keyBytes);
}

/// Sorts entries whose keys agree before `keyOffset`, by eight bytes at a time.
void IndexEntries::sortFrom(std::size_t keyOffset, std::size_t first, std::size_t end, std::vector<Entry>& spare) {
    for (std::size_t i = first; i < end; ++i) {
        entries_[i].prefix = KeyPrefix(keyOf(entries_[i]) + keyOffset, keyLength_ - keyOffset);
    }
    sortByPrefix(first, end, spare);

    const std::size_t nextOffset = keyOffset + sizeof(std::uint64_t);
    // Keys of 20 bytes are sorted at offsets 0, 8 and 16. What is equal after that is a duplicate
    // and keeps its order.
    if (nextOffset >= keyLength_) return;
    while (first < end) {
        std::size_t runEnd = first + 1;
        while (runEnd < end && entries_[runEnd].prefix == entries_[first].prefix) ++runEnd;
        if (runEnd - first > 1) sortFrom(nextOffset, first, runEnd, spare);
        first = runEnd;
    }
}

/// A radix sort from the lowest byte up, which passes over the bytes in which no two prefixes differ.
void IndexEntries::sortByPrefix(std::size_t first, std::size_t end, std::vector<Entry>& spare) {
    constexpr std::size_t fewEntries = 128;
    const std::span all(entries_.data() + first, end - first);
    if (all.size() < fewEntries) {
        // This sort isn't stable, so the place decides between equal prefixes.
        std::ranges::sort(all, {}, [](const Entry& entry) { return std::pair(entry.prefix, entry.place); });
        return;
    }
    std::uint64_t differing = 0;
    for (const Entry& entry : all) differing |= entry.prefix ^ all.front().prefix;

    std::span<Entry> from = all;
    std::span<Entry> to(spare.data(), all.size());
    for (unsigned shift = 0; shift < 64; shift += 8) {
        const auto byteOf = [shift](std::uint64_t bits) { return static_cast<std::uint8_t>(bits >> shift); };
        if (byteOf(differing) == 0) continue;
        std::array<std::size_t, 256> next{};
        for (const Entry& entry : from) ++next[byteOf(entry.prefix)];
        // Turns counts into starting positions: 2, 3, 1 become 0, 2, 5.
        std::exclusive_scan(next.begin(), next.end(), next.begin(), std::size_t{0});
        // Entries are taken in order, so each pass keeps what the passes over lower bytes have
        // achieved.
        for (const Entry& entry : from) to[next[byteOf(entry.prefix)]++] = entry;
        std::swap(from, to);
    }
    // After an odd number of passes the result lies in `spare`.
    if (from.data() != all.data()) std::ranges::copy(from, all.begin());
}

bool IndexEntries::dropDuplicates() {
    const auto dropped = std::ranges::unique(
        entries_, [&](const Entry& a, const Entry& b) { return std::memcmp(keyOf(a), keyOf(b), keyLength_) == 0; });
    const bool any = !dropped.empty();
    entries_.erase(dropped.begin(), dropped.end());
    return any;
}

}  // namespace tabrix
