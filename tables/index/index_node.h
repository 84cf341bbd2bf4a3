#pragma once

#include <cstdint>
#include <cstring>

#include "platform/bytes.h"
#include "tables/index/index_pages.h"

namespace tabrix {

/// A view of one page of a tree: its neighbours on its level, and entries of a key and a value each. In a leaf the
/// value is a row, elsewhere a page whose keys are not below the entry's.
class IndexNode {
public:
    IndexNode() = default;
    IndexNode(std::uint8_t* bytes, std::uint32_t offset, std::uint32_t keyLength)
        : bytes_(bytes), offset_(offset), keyLength_(keyLength) {}

    std::uint32_t offset() const { return offset_; }
    std::uint32_t count() const { return platform::get32(bytes_ + IndexPage::countAt); }
    std::uint32_t previous() const { return platform::get32(bytes_ + IndexPage::previousAt); }
    std::uint32_t next() const { return platform::get32(bytes_ + IndexPage::nextAt); }
    const std::uint8_t* key(std::uint32_t i) const { return entry(i); }
    std::uint32_t value(std::uint32_t i) const { return platform::get32(entry(i) + keyLength_); }

    void setPrevious(std::uint32_t offset) const { platform::put32(bytes_ + IndexPage::previousAt, offset); }
    void setNext(std::uint32_t offset) const { platform::put32(bytes_ + IndexPage::nextAt, offset); }
    void setKey(std::uint32_t i, const std::uint8_t* key) const { std::memmove(entry(i), key, keyLength_); }

    /// Inserts an entry at position `i`. The page must have room for it.
    void insert(std::uint32_t i, const std::uint8_t* key, std::uint32_t value) const {
        openGap(i, 1);
        setKey(i, key);
        platform::put32(entry(i) + keyLength_, value);
    }

    /// Removes entries. It leaves zeros behind the last, so that what stands there tells of a damaged count.
    void erase(std::uint32_t first, std::uint32_t entries) const {
        std::memmove(entry(first), entry(first + entries), (count() - first - entries) * entrySize());
        setCount(count() - entries);
        std::memset(entry(count()), 0, entries * entrySize());
    }

    /// Moves entries to position `at` of another page.
    void moveTo(const IndexNode& other, std::uint32_t at, std::uint32_t first, std::uint32_t entries) const {
        other.openGap(at, entries);
        std::memcpy(other.entry(at), entry(first), entries * entrySize());
        erase(first, entries);
    }

private:
    std::size_t entrySize() const { return keyLength_ + sizeof(std::uint32_t); }
    std::uint8_t* entry(std::uint32_t i) const { return bytes_ + IndexPage::entriesAt + i * entrySize(); }
    void setCount(std::uint32_t count) const { platform::put32(bytes_ + IndexPage::countAt, count); }

    void openGap(std::uint32_t at, std::uint32_t entries) const {
        if (at < count()) std::memmove(entry(at + entries), entry(at), (count() - at) * entrySize());
        setCount(count() + entries);
    }

    std::uint8_t* bytes_ = nullptr;
    std::uint32_t offset_ = 0;
    std::uint32_t keyLength_ = 0;
};

}  // namespace tabrix
