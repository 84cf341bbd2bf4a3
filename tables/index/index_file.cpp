/*
 * Keeps the header page of an index file and hands its trees the pages and slots that they work
 * on. Opening reads and checks the header and slots, then compares the recorded sort order with
 * the current one. A change begins with `beginChange`, goes on in memory in `pages_` and `slots_`,
 * and ends with `commit`, which writes the pages, the rest of the header and the magic number in
 * that order. An index number is a position in `slots_` counted from 1.
 */
#include "tables/index/index_file.h"

#include <algorithm>
#include <array>

#include "tables/errors/error_trap.h"
#include "tables/errors/message_table.h"
#include "tables/table_error.h"

namespace tabrix {
namespace {

constexpr std::uint32_t magic = 24242424;
constexpr std::uint16_t ownVersion = 100;
constexpr std::uint16_t laterVersion = 200;

// Byte positions in the header page, whose first four bytes are the magic number.
constexpr std::size_t versionAt = 4;
constexpr std::size_t pageSizeAt = 6;
constexpr std::size_t firstFreeAt = 8;
constexpr std::size_t slotCountAt = 12;
constexpr std::size_t sortKeyAt = 14;
constexpr std::size_t charsetAt = 16;
constexpr std::size_t sortSubKeyAt = 18;
constexpr std::size_t slotsAt = 48;

constexpr std::size_t slotSize = 16;
// Byte positions within a slot, which begins with the four bytes of its root.
constexpr std::size_t maxEntriesInSlot = 4;
constexpr std::size_t depthInSlot = 6;
constexpr std::size_t keyLengthInSlot = 7;

constexpr std::uint32_t ownPageSize = 512;
constexpr std::uint32_t maxPageSize = 32768;
// With pages of 512 bytes this is (512 - 48) / 16 = 29.
static_assert(IndexFile::maxIndexes == (ownPageSize - slotsAt) / slotSize);

// Older writers recorded a sort key alone. Their weights agreed on ASCII, and only Japanese tables had the neutral
// ones.
constexpr std::uint16_t neutralSortKey = 65496;
constexpr std::uint16_t asciiSortSubKey = 0x611D;

constexpr int otherLanguageText = 3706;

// A slot may claim fewer entries than `forKeys` works out for its key length and page size, but
// not more, since more would not fit the page.
bool isSound(const IndexSlot& slot, std::uint32_t pageSize) {
    return slot.keyLength > 0 && slot.depth > 0 && slot.depth <= maxIndexDepth && slot.maxEntries >= 3 &&
           slot.maxEntries % 2 == 1 && slot.maxEntries <= IndexSlot::forKeys(slot.keyLength, pageSize).maxEntries;
}

bool isInUse(const IndexSlot& slot) {
    // Offset 0 is the header page, so no tree can have its root there.
    return slot.root != 0;
}

bool isLatin1(CharsetId charset) {
    return charset == CharsetId::Iso8859_1 || charset == CharsetId::WindowsLatin1;
}

}  // namespace

std::unique_ptr<IndexFile> IndexFile::CreateIndexFile(FileId file) {
    OpenFileId(file, AccessMode::Create);
    // `file` is moved from here on, so later steps must use `index->file_`.
    std::unique_ptr<IndexFile> index(new IndexFile(std::move(file)));
    index->clear();
    try {
        index->beginChange();
    } catch (const TableError&) {
        // Otherwise a file without a valid header would be left behind.
        DeleteFileById(index->file_);
        throw;
    }
    return index;
}

std::unique_ptr<IndexFile> IndexFile::OpenIndexFile(FileId file, AccessMode mode) {
    OpenFileId(file, mode);
    std::unique_ptr<IndexFile> index(new IndexFile(std::move(file)));
    if (!index->readHeader()) index->file_.refuse(error::indexDamaged);
    // This needs the sort order that `readHeader` has just taken from the file.
    if (!index->isOfAnotherLanguage()) return index;
    std::string message = GetMessageText(otherLanguageText);
    ThrowFatalError(message.replace(message.find("%s"), 2, index->file_.name()));
    return nullptr;
}

bool IndexFile::readHeader() {
    std::array<std::uint8_t, slotsAt> header{};
    // A file whose change was never committed ends here as well, because `beginChange` has zeroed
    // its magic number.
    if (ReadAt(file_, 0, header.data(), header.size()) != slotsAt || platform::get32(header.data()) != magic)
        return false;
    version_ = platform::get16(&header[versionAt]);
    sortKey_ = platform::get16(&header[sortKeyAt]);
    charset_ = platform::get<CharsetId>(&header[charsetAt]);
    sortSubKey_ = platform::get16(&header[sortSubKeyAt]);
    if (sortKey_ != 0 && charset_ == CharsetId::Neutral && sortSubKey_ == 0) {
        sortSubKey_ = asciiSortSubKey;
        charset_ = sortKey_ == neutralSortKey ? CharsetId::WindowsJapanese : CharsetId::WindowsLatin1;
    }
    const std::uint32_t pageSize = platform::get16(&header[pageSizeAt]);
    // The page size is checked before it is used, since both `IndexPages` and the test of the
    // length divide by it.
    if ((version_ != ownVersion && version_ != laterVersion) || pageSize < ownPageSize || pageSize > maxPageSize) {
        return false;
    }
    const std::int64_t length = GetFileLength(file_);
    pages_.emplace(file_, pageSize, length, platform::get32(&header[firstFreeAt]));
    return length % pageSize == 0 && readSlots(platform::get16(&header[slotCountAt]));
}

bool IndexFile::readSlots(std::size_t count) {
    // The count comes from the file, so it is checked before memory is taken for it. In a page of
    // 512 bytes, 29 slots end exactly at 512 and 30 are refused.
    if (slotsAt + count * slotSize > pages_->pageSize()) return false;
    platform::Bytes bytes(count * slotSize);
    if (ReadAt(file_, slotsAt, bytes.data(), bytes.size()) != bytes.size()) return false;
    for (std::size_t at = 0; at < bytes.size(); at += slotSize) {
        slots_.push_back({platform::get32(&bytes[at]), platform::get16(&bytes[at + maxEntriesInSlot]),
                          bytes[at + depthInSlot], bytes[at + keyLengthInSlot]});
        // Unused slots are kept without a check, so that the indexes behind them keep their
        // numbers.
        if (isInUse(slots_.back()) && !isSound(slots_.back(), pages_->pageSize())) return false;
    }
    return true;
}

bool IndexFile::isOfAnotherLanguage() const {
    // A different sort key is still accepted if the character set differs too and the sub key is
    // the same. `hasCurrentSortOrder` is false for such a file.
    if (sortKey_ == GetSortKey() || (sortKey_ == 0 && GetSortSubKey() == asciiSortSubKey)) return false;
    return charset_ == CurrentCharset() || sortSubKey_ != GetSortSubKey();
}

bool IndexFile::hasCurrentSortOrder() const {
    // This is stricter than the test at opening: the character sets must match too, except that
    // the two Latin ones stand for each other.
    return sortKey_ == GetSortKey() &&
           (charset_ == CurrentCharset() || (isLatin1(charset_) && isLatin1(CurrentCharset())));
}

bool IndexFile::canAddOrDrop() const {
    return version_ == ownVersion;
}

std::size_t IndexFile::keyLength(int number) const {
    // The range is tested before the slot is read, so any number may be asked for, even 0 or a
    // negative one.
    const bool exists = number >= 1 && number <= std::ssize(slots_) && isInUse(slots_[number - 1]);
    return exists ? slots_[number - 1].keyLength : 0;
}

void IndexFile::beginChange() {
    if (changing_) return;
    constexpr std::array<std::uint8_t, sizeof magic> noMagic{};
    WriteAt(file_, 0, noMagic.data(), noMagic.size());
    // The mark must be on the disk before anything else changes. If writing or syncing throws,
    // `changing_` stays false and the next call tries again.
    SyncFileId(file_);
    changing_ = true;
}

int IndexFile::freeNumber() const {
    const auto used = static_cast<std::size_t>(std::ranges::find_if_not(slots_, isInUse) - slots_.begin());
    // With slots 1 and 3 in use this gives 2. With 29 in use and pages of 512 bytes, a further
    // slot would end at 528, so it gives 0.
    return slotsAt + (used + 1) * slotSize <= pages_->pageSize() ? static_cast<int>(used + 1) : 0;
}

void IndexFile::AddIndexToFile(int number, const IndexEntries& entries) {
    if (number > std::ssize(slots_)) slots_.resize(number);
    // The limits of the slot are set before `tree` passes it on to be built.
    slots_.at(number - 1) = IndexSlot::forKeys(entries.keyLength(), pages_->pageSize());
    tree(number).build(entries);
}

void IndexFile::DropIndexFromFile(int number) {
    // While other indexes remain, only the pages of this tree may go. The last index takes all
    // pages with it, so its tree needn't be walked.
    if (std::ranges::count_if(slots_, isInUse) > 1) return tree(number).release();
    slots_.at(number - 1).root = 0;
    pages_->releaseAll();
}

void IndexFile::clear() {
    version_ = ownVersion;
    sortKey_ = GetSortKey();
    sortSubKey_ = GetSortSubKey();
    charset_ = CurrentCharset();
    slots_.clear();
    // A length of 0 still leaves the header page. The page size returns to 512 whatever it was,
    // and nothing is written yet.
    pages_.emplace(file_, ownPageSize, 0, 0);
}

platform::Bytes IndexFile::headerImage() const {
    platform::Bytes image(pages_->pageSize());
    platform::put32(image.data(), magic);
    platform::put16(&image[versionAt], version_);
    platform::put16(&image[pageSizeAt], pages_->pageSize());
    // The image holds the chain of free pages as it is now, so it must be made after the last page
    // is allocated or released.
    platform::put32(&image[firstFreeAt], pages_->firstFree());
    platform::put16(&image[slotCountAt], slots_.size());
    platform::put16(&image[sortKeyAt], sortKey_);
    platform::put<CharsetId>(&image[charsetAt], charset_);
    platform::put16(&image[sortSubKeyAt], sortSubKey_);
    std::size_t at = slotsAt;
    for (const IndexSlot& slot : slots_) {
        platform::put32(&image[at], slot.root);
        platform::put16(&image[at + maxEntriesInSlot], slot.maxEntries);
        image[at + depthInSlot] = slot.depth;
        image[at + keyLengthInSlot] = slot.keyLength;
        at += slotSize;
    }
    return image;
}

void IndexFile::commit() {
    if (!changing_) return;
    // The magic number goes last, when all else is on the disk. Should it be lost, the index is only built anew.
    const platform::Bytes image = headerImage();
    pages_->write();
    WriteAt(file_, sizeof magic, &image[sizeof magic], image.size() - sizeof magic);
    // Without this the magic number could reach the disk before the pages that it vouches for.
    SyncFileId(file_);
    WriteAt(file_, 0, image.data(), sizeof magic);
    // If a step above throws, this stays set, and a later `commit` does the work again.
    changing_ = false;
}

}  // namespace tabrix
