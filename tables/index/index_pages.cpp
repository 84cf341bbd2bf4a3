/*
 * Holds the pages of an index file in memory, reads them when they are first needed and writes the
 * changed ones back in runs. A link is a byte offset, and divided by the page size it gives the
 * position in `pages_`, where the first element stands for the header and never gets bytes here.
 * Released pages form a chain from `firstFree_` through their next links, which `allocate` uses up
 * before it lets the file grow. Links and pages that can't be right throw `IndexUnusable`.
 */
#include "tables/index/index_pages.h"

#include <algorithm>
#include <limits>

#include "platform/bytes.h"

namespace tabrix {
namespace {

/// Links between pages have 32 bits.
constexpr std::int64_t maxFileLength = std::numeric_limits<std::uint32_t>::max();
constexpr std::uint32_t freeRole = std::numeric_limits<std::uint32_t>::max();
constexpr std::size_t maxRunBytes = std::size_t{256} * 1024;

}  // namespace

IndexPages::IndexPages(FileId& file, std::uint32_t pageSize, std::int64_t fileLength, std::uint32_t firstFree)
    : file_(file),
      pageSize_(pageSize),
      firstFree_(firstFree),
      pages_(std::clamp<std::int64_t>(fileLength, pageSize, maxFileLength) / pageSize) {}

std::unique_ptr<std::uint8_t[]> IndexPages::newBytes() const {
    // The eight extra bytes let `KeyPrefix` read a full number even at the very end of a page.
    return std::make_unique<std::uint8_t[]>(pageSize_ + sizeof(std::uint64_t));
}

IndexPage& IndexPages::at(std::uint32_t offset) {
    const std::uint32_t number = offset / pageSize_;
    // With pages of 512 bytes, 1536 is page 3, while 0 is the header and 1540 lies inside a page.
    if (number == 0 || number >= pages_.size() || offset % pageSize_ != 0)
        throw IndexUnusable("A link leads to no page");
    IndexPage& page = pages_[number];
    if (!page.bytes) {
        auto bytes = newBytes();
        if (ReadAt(file_, offset, bytes.get(), pageSize_) != pageSize_) throw IndexUnusable("A page can't be read");
        // The bytes are attached only after a full read, so a failed one leaves the page unread.
        page.bytes = std::move(bytes);
    }
    return page;
}

void IndexPages::readAll() {
    platform::Bytes run(maxRunBytes);
    for (std::size_t first = 1; first < pages_.size(); ++first) {
        // Pages already in memory may hold changes, so they are not read again.
        if (pages_[first].bytes) continue;
        const std::size_t got = ReadAt(file_, static_cast<std::int64_t>(first * pageSize_), run.data(), run.size());
        // The rest stays unread, and `at` reports the failure if such a page is needed.
        if (got < pageSize_) return;
        const std::size_t end = std::min(first + got / pageSize_, pages_.size());
        for (std::size_t number = first; number < end; ++number) {
            if (pages_[number].bytes) continue;
            pages_[number].bytes = newBytes();
            std::copy_n(&run[(number - first) * pageSize_], pageSize_, pages_[number].bytes.get());
        }
    }
}

std::uint32_t IndexPages::allocate() {
    if (firstFree_ == 0) {
        const auto end = static_cast<std::int64_t>(pages_.size() * pageSize_);
        if (end + pageSize_ > maxFileLength) throw IndexUnusable("The file is full");
        pages_.push_back({.bytes = newBytes(), .changed = true});
        return static_cast<std::uint32_t>(end);
    }
    const std::uint32_t offset = firstFree_;
    IndexPage& page = at(offset);
    if (page.role != 0 && page.role != freeRole) throw IndexUnusable("A page in use is listed as free");
    // The link to the next free page must be saved before the page is zeroed.
    firstFree_ = platform::get32(&page.bytes[IndexPage::nextAt]);
    std::fill_n(page.bytes.get(), pageSize_, 0);
    page.role = 0;
    page.changed = true;
    return offset;
}

void IndexPages::release(std::uint32_t offset) {
    if (&at(offset) == &pages_.back()) {
        // The last page is cut off instead of chained, and `write` then shortens the file.
        pages_.pop_back();
    } else {
        chainAsFree(offset);
    }
}

void IndexPages::chainAsFree(std::uint32_t offset) {
    IndexPage& page = at(offset);
    // Chaining a page twice would make the chain run in a circle.
    if (page.role == freeRole) throw IndexUnusable("Two links lead to one page");
    platform::put32(&page.bytes[IndexPage::nextAt], firstFree_);
    page.role = freeRole;
    page.changed = true;
    firstFree_ = offset;
}

void IndexPages::releaseAll() {
    // The element for the header stays, since positions are counted from it.
    pages_.resize(1);
    firstFree_ = 0;
}

void IndexPages::write() {
    platform::Bytes run;
    // Goes one past the last page, so that a run reaching the end is written too.
    for (std::size_t number = 1; number <= pages_.size(); ++number) {
        const bool changed = number < pages_.size() && pages_[number].changed;
        if (!run.empty() && (!changed || run.size() >= maxRunBytes)) {
            // `number` is the page behind the run: for changed pages 3 and 4 of 512 bytes it is 5,
            // and the start is 2560 - 1024 = 1536.
            const auto start = static_cast<std::int64_t>(number * pageSize_ - run.size());
            WriteAt(file_, start, run.data(), run.size());
            run.clear();
        }
        if (changed) run.insert(run.end(), pages_[number].bytes.get(), pages_[number].bytes.get() + pageSize_);
    }
    // The marks go only after all writes have succeeded, so a failed `write` can be repeated.
    for (IndexPage& page : pages_) page.changed = false;
    SetFileLength(file_, static_cast<std::int64_t>(pages_.size() * pageSize_));
}

}  // namespace tabrix
