#pragma once

#include <cstdint>
#include <memory>
#include <string_view>
#include <vector>

#include "platform/door.h"
#include "tables/files/file_id.h"
#include "tables/table_error.h"

namespace tabrix LU_DOOR {

/// Thrown when an index file is damaged or full, and so has to be built anew or given up: 972, with what is wrong.
class IndexUnusable : public TableError {
public:
    explicit IndexUnusable(std::string_view reason) : TableError(error::indexDamaged, {}, reason) {}
};

/// Thrown for an index file that looks damaged in a way in which other writers also leave sound ones.
class IndexInDoubt : public IndexUnusable {
public:
    using IndexUnusable::IndexUnusable;
};

/// One page in memory.
struct IndexPage {
    static constexpr std::size_t countAt = 0;
    static constexpr std::size_t previousAt = 4;
    static constexpr std::size_t nextAt = 8;  ///< Also the link of a free page.
    static constexpr std::size_t entriesAt = 12;

    std::unique_ptr<std::uint8_t[]> bytes;
    /// What the page has been checked as, so that a damaged link can't make it serve two purposes; 0 for nothing.
    std::uint32_t role = 0;
    bool changed = false;
};

/// The pages of an index file behind its first, known by their offsets. They are read when they are first needed and
/// then stay in memory; nothing is written before `write`. Failures throw `TableError`.
class IndexPages {
public:
    IndexPages(FileId& file, std::uint32_t pageSize, std::int64_t fileLength, std::uint32_t firstFree);

    std::uint32_t pageSize() const { return pageSize_; }
    std::size_t pageCount() const { return pages_.size(); }
    std::uint32_t firstFree() const { return firstFree_; }

    /// The page at an offset. Its bytes stay in place until it is released; eight more than `pageSize` may be read.
    IndexPage& at(std::uint32_t offset);
    /// Brings the pages that are not in memory there, as far as the file has them.
    void readAll();

    /// Takes a page of zeros, a free one or else a new one at the end, and returns its offset.
    std::uint32_t allocate();
    /// Frees a page: cuts it off when it is the last, else chains it before the other free ones.
    void release(std::uint32_t offset);
    void chainAsFree(std::uint32_t offset);
    void releaseAll();

    /// Writes the changed pages and gives the file its length.
    void write();

private:
    std::unique_ptr<std::uint8_t[]> newBytes() const;

    FileId& file_;
    std::uint32_t pageSize_;
    std::uint32_t firstFree_;
    std::vector<IndexPage> pages_;
};

}  // namespace tabrix
