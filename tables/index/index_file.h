#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "platform/door.h"
#include "tables/files/file_id.h"
#include "tables/index/index_tree.h"
#include "tables/text/charset.h"
#include "tables/values/field.h"

namespace tabrix LU_DOOR {

/// An open .IND file: a header page with up to 29 slots, and the pages of one tree for each. Tables use it through
/// `FieldIndexes`.
///
/// Changes stay in memory until `commit`. From `beginChange` until then the file on the disk lacks its magic number, so
/// that no reader takes it for the index of rows that have changed meanwhile. Failures throw `TableError`.
class IndexFile {
public:
    static constexpr std::size_t maxKeyLength = 128;
    static constexpr int maxIndexes = 29;

    /// Makes a file without indexes, marked as being changed.
    static std::unique_ptr<IndexFile> CreateIndexFile(FileId file);
    /// Opens an index file. Fails with 972 when its header is bad; null for one that was made under another sort order.
    static std::unique_ptr<IndexFile> OpenIndexFile(FileId file, AccessMode mode);

    const FileId& file() const { return file_; }
    /// Whether keys made now would equal those in the file even for texts that are not ASCII.
    bool hasCurrentSortOrder() const;
    /// Whether indexes may be added or dropped: files of a later version are only searched and kept up.
    bool canAddOrDrop() const;

    /// The bytes of an index's keys; 0 when there is no index of that number.
    std::size_t keyLength(int number) const;
    /// The tree of an index, which must exist. It becomes void when indexes are added or dropped.
    IndexTree tree(int number) { return {*pages_, slots_.at(number - 1), number}; }

    /// Marks the file as being changed. This must succeed before an index, or the data it stands for, is changed.
    void beginChange();

    /// The lowest number that no index has; 0 when the header has no room.
    int freeNumber() const;
    /// Makes an index of a free number from sorted entries.
    void AddIndexToFile(int number, const IndexEntries& entries);
    void DropIndexFromFile(int number);
    /// Starts afresh, without looking at what the file holds.
    void clear();

    /// Writes the pages but leaves the file marked as being changed.
    void writePages() { pages_->write(); }
    /// Writes all that was changed and makes the file usable again.
    void commit();

private:
    explicit IndexFile(FileId file) : file_(std::move(file)) {}

    bool readHeader();
    bool readSlots(std::size_t count);
    bool isOfAnotherLanguage() const;
    platform::Bytes headerImage() const;

    FileId file_;
    std::uint16_t version_ = 0;
    std::uint16_t sortKey_ = 0;
    std::uint16_t sortSubKey_ = 0;
    CharsetId charset_ = CharsetId::Neutral;
    std::vector<IndexSlot> slots_;
    std::optional<IndexPages> pages_;
    bool changing_ = false;
};

}  // namespace tabrix
