#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "platform/door.h"
#include "tables/index/key_walk.h"
#include "tables/records/table_data.h"

namespace tabrix LU_DOOR {

class IndexFile;

/// The indexes of one open table, and the way to change its rows so that they never drift from the data.
///
/// Which fields are indexed stands in their `link`s; whoever changes those through this class saves the definition.
/// Keys are made from what the data holds, not from what was offered to it. Before the first change the index file is
/// marked as unusable, and it becomes usable again only after the rows are on the disk; so whatever stops the process,
/// the next open finds an index that is right or one that it builds anew.
///
/// No search believes the file: every entry that it meets, and those on both sides of the key, are held against their
/// rows. An index found wrong then is built anew, in read mode in memory only.
///
///     BeginDataAccess(data, mode);
///     FieldIndexes indexes(tabPath, data, fields);
///     if (indexes.open(mode) == FieldIndexes::Opened::LinksChanged) save the definition;
///     ... indexes.insertRow() ...
///     indexes.close();
///     EndDataAccess(data);
///
/// Failures throw `TableError`.
class FieldIndexes {
public:
    enum class Opened : std::uint8_t { AsDefined, LinksChanged };

    /// Data and fields must outlive this, and the data's access must last from `open` to `close`.
    FieldIndexes(std::string_view tabPath, TableData& data, FieldList& fields);
    FieldIndexes(const FieldIndexes&) = delete;
    FieldIndexes& operator=(const FieldIndexes&) = delete;
    ~FieldIndexes();

    /// Opens the .IND when a field has a link. One that is missing, damaged, stale (`knownStale`, or found so) or made
    /// under another sort order is built anew in update mode; in read mode, or when that fails, the fields lose their
    /// links. One that is in use elsewhere is neither replaced nor given up: update mode fails with 825. Only update
    /// mode answers `LinksChanged`.
    Opened open(AccessMode mode, bool knownStale = false);
    /// Commits the data's rows, then writes the indexes. It ends the use of the file even when either fails.
    void close();

    /// `InsertDataRecord` and `UpdateDataRecord`, with the keys. A duplicate in a unique index gets no key.
    void insertRow();
    void updateRow(std::int32_t row);

    /// Builds the index of a field (from 0) and sets its link, unless it has such an index already. Fails with 390
    /// (indexed otherwise), 508 (type), 389 (equal keys), 388 (file) or 387 (no room).
    void CreateFieldIndex(std::size_t field, bool unique = false);
    /// Takes the field's link away, and with the last one the .IND.
    void DropFieldIndex(std::size_t field);

    /// The first row whose field equals the value, texts by the sort order; 0 when there is none. Fails when the field
    /// has no index (873) or the index is damaged and can't be built anew (972).
    std::int32_t FindFieldKey(std::size_t field, const TableValue& value);
    /// The next row of the field's last search; 0 when there is none or the table has changed since.
    std::int32_t NextFieldKey(std::size_t field);
    /// Moves a walk through a field's index, over the rows that `mapRow` gives a number other than 0, and gives that
    /// number; 0 when the command finds nothing. Fails as `FindFieldKey` does.
    std::int32_t moveWalk(std::size_t field, KeyWalk& walk, KeyCommand command, const TableValue& value,
                          const std::function<std::int32_t(std::int32_t)>& mapRow = std::identity());

private:
    struct FieldIndex;
    struct Sought;

    void listIndex(std::size_t field);
    FieldIndex* indexOf(std::size_t field);
    bool attach();
    bool isInStep(FieldIndex& index);
    bool isOfAnotherOrder(std::size_t field) const;
    bool renumber();
    void makeFile();
    void rebuild();
    void discardFile();
    void gather(std::size_t field, IndexEntries& entries);
    void addIndex(std::size_t field, bool unique);

    RowRead readKey(std::int32_t row, std::size_t field, IndexKey& key);
    void beginChange();
    template <class Work>
    void keepUp(Work work);
    void replaceKey(FieldIndex& index, std::int32_t row);
    void settle(FieldIndex& index);

    std::optional<Sought> soughtIn(std::size_t field, const TableValue& value) const;
    template <class Search>
    std::int32_t searchTree(std::size_t field, Search search);
    bool confirm(FieldIndex& index, const IndexTree::Entry& entry);
    void confirmBeside(FieldIndex& index, IndexTree& tree, const IndexKey& key, bool behind);
    bool hasWholeText(const Sought& sought) const;
    std::int32_t stepSearch(FieldIndex& index, IndexTree& tree);

    std::string path_;
    TableData& data_;
    FieldList& fields_;
    AccessMode mode_ = AccessMode::Read;
    std::unique_ptr<IndexFile> file_;
    std::vector<FieldIndex> indexes_;
    /// The trees were found to be wrong. They are not kept up, and are built anew before they are used or written.
    bool damaged_ = false;
    /// The value that `readKey` read last.
    TableValue value_;
};

}  // namespace tabrix
