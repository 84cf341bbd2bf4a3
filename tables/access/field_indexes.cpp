/*
 * Keeps the index trees of one table in step with its rows and finds rows through them. A change
 * goes to the data first, then to the trees; keys of appended rows stay in memory until a search,
 * a changed key or `close` needs them in the tree. Tree changes run through `keepUp`, which leaves
 * `damaged_` set when they fail. From then on the trees are left alone until `rebuild` makes them
 * anew from the rows. `open` comes first, since it sets `mode_` and fills `indexes_`.
 */
#include "tables/access/field_indexes.h"

#include <algorithm>
#include <bitset>

#include "platform/file.h"
#include "platform/path.h"
#include "tables/access/errors.h"
#include "tables/access/index_file.h"

namespace tabrix {
namespace {

// Cut to `maxKeyLength`, so a long text is indexed by its start only. A length of 0 marks a field
// that can't have an index; `renumber` and `CreateFieldIndex` test for it.
std::size_t keyLengthOf(const FieldRecord& field) {
    return std::min(IndexKeySize(field.type, field.width), IndexFile::maxKeyLength);
}

struct Search {
    IndexKey key;
    /// A key may hold only the start of a text.
    std::string wholeText{};
    // The last row given out. When a rebuild takes `position` away, the search goes on from here
    // instead of starting over.
    std::int32_t lastRow = 0;
    std::optional<IndexPosition> position{};
};

}  // namespace

struct FieldIndexes::FieldIndex {
    std::size_t field;
    FieldIndexLink link;
    /// Of the row at hand, before and after its change.
    IndexKey oldKey;
    IndexKey key;
    /// The keys of appended rows wait here until the tree is needed: sorted, they go in at a fraction of the cost.
    IndexEntries waiting;
    // Set by `FindFieldKey` and emptied when the matches run out or a change begins.
    std::optional<Search> search{};
};

FieldIndexes::FieldIndexes(std::string_view tabPath, TableData& data, FieldList& fields)
    : path_(BuildFilePath(tabPath, FileKind::Ind)), data_(data), fields_(fields) {}

FieldIndexes::~FieldIndexes() = default;

void FieldIndexes::listIndex(std::size_t field) {
    if (const auto& link = fields_[field].link) {
        const IndexKey key(keyLengthOf(fields_[field]));
        indexes_.push_back({field, *link, key, key, IndexEntries(key.size())});
    }
}

FieldIndexes::FieldIndex* FieldIndexes::indexOf(std::size_t field) {
    const auto found = std::ranges::find(indexes_, field, &FieldIndex::field);
    return found != indexes_.end() ? &*found : nullptr;
}

// Leaves the value itself in `value_`, where `stepSearch` looks at it afterwards. A value that
// can't be made into a key counts as a failed read.
RowRead FieldIndexes::readKey(std::int32_t row, std::size_t field, IndexKey& key) {
    const RowRead outcome = ReadDataValue(data_, fields_, row, field, value_);
    if (outcome != RowRead::Read) return outcome;
    return StoreValueInField(value_, fields_[field].type, fields_[field].decimals, key) ? outcome : RowRead::Failed;
}

/// Runs work on the trees unless they are damaged, and notes when it finds them so.
template <class Work>
void FieldIndexes::keepUp(Work work) {
    // Skipped work isn't reported: callers that depend on it must look at `damaged_` afterwards.
    if (damaged_) return;
    // Set beforehand, so that trees that any exception leaves half changed are never written.
    damaged_ = true;
    try {
        work();
    } catch (const IndexUnusable&) {
        return;
    }
    damaged_ = false;
}

// Tries the file as it stands, then, if writing is allowed, a new one built from the rows. When
// both fail, the links are cleared and the table opens without indexes.
FieldIndexes::Opened FieldIndexes::open(AccessMode mode, bool knownStale) {
    mode_ = mode;
    const bool renumbered = renumber();
    for (std::size_t field = 0; field < fields_.size(); ++field) listIndex(field);
    const ErrorMark mark;
    bool usable = indexes_.empty() || (!renumbered && !knownStale && attach());
    if (!usable && mode != AccessMode::Read) {
        file_.reset();
        file_ = IndexFile::CreateIndexFile(RegisterFile(path_));
        usable = file_ && rebuild() && file_->writePages();
    }
    if (!usable) {
        for (FieldRecord& field : fields_) field.link.reset();
        discardFile();
    }
    mark.dropErrors();
    // Links may be cleared in read mode too, but only a writer is told that they changed.
    return mode != AccessMode::Read && (renumbered || !usable) ? Opened::LinksChanged : Opened::AsDefined;
}

/// Numbers the indexes from 1 when their numbers can't stand together in one file.
bool FieldIndexes::renumber() {
    // One bit more than there are indexes, so that a number from 1 to `maxIndexes` is its own
    // position.
    std::bitset<IndexFile::maxIndexes + 1> taken;
    const auto clashes = [&](const FieldRecord& field) {
        if (!field.link) return false;
        const int number = field.link->number;
        // The range is tested before `taken[number]`, which must not be asked beyond its size.
        // Links numbered 2, 5, 5 clash at the third and all are renumbered to 1, 2, 3.
        if (number < 1 || number > IndexFile::maxIndexes || taken[number] || keyLengthOf(field) == 0) return true;
        taken.set(number);
        return false;
    };
    if (std::ranges::none_of(fields_, clashes)) return false;
    int count = 0;
    for (FieldRecord& field : fields_) {
        // Fields beyond the last possible number lose their index.
        if (count == IndexFile::maxIndexes || keyLengthOf(field) == 0) field.link.reset();
        if (field.link) field.link->number = ++count;
    }
    return true;
}

bool FieldIndexes::attach() {
    file_ = IndexFile::OpenIndexFile(RegisterFile(path_), mode_);
    bool inStep = false;
    keepUp(
        [&] { inStep = file_ && std::ranges::all_of(indexes_, [&](FieldIndex& index) { return isInStep(index); }); });
    return inStep;
}

/// What can be told without a pass over the rows. An index that missed appended rows lacks the key of the last.
bool FieldIndexes::isInStep(FieldIndex& index) {
    if (file_->keyLength(index.link.number) != index.key.size()) return false;
    // Such an index finds ASCII texts, but must not be given keys of another order.
    if (fields_[index.field].type == FieldType::Char && !file_->hasCurrentSortOrder()) return mode_ == AccessMode::Read;
    // If the last row is deleted or can't be read, it proves nothing against the index, which then
    // passes.
    if (readKey(data_.rowCount, index.field, index.key) != RowRead::Read) return true;
    IndexTree tree = file_->tree(index.link.number);
    // In a unique index the key may stand there for an earlier row with the same value, so the row
    // number isn't asked for.
    return index.link.unique ? tree.contains(index.key.data()) : tree.contains(index.key.data(), data_.rowCount);
}

// Deleted rows are left out, but one unreadable row fails the whole pass, as an index lacking it
// would miss matches.
bool FieldIndexes::gather(std::size_t field, IndexEntries& entries) {
    IndexKey key(entries.keyLength());
    for (std::int32_t row = 1; row <= data_.rowCount; ++row) {
        const RowRead outcome = readKey(row, field, key);
        if (outcome == RowRead::Failed) return false;
        if (outcome == RowRead::Read) entries.add(key, row);
    }
    entries.sort();
    return true;
}

bool FieldIndexes::rebuild() {
    if (mode_ == AccessMode::Read || !file_->beginChange()) return false;
    file_->clear();
    // `keepUp` would otherwise skip the work, since a rebuild mostly starts from damaged trees.
    damaged_ = false;
    keepUp([&] {
        for (FieldIndex& index : indexes_) {
            // The pass over the rows takes in the appended ones too; waiting keys that stayed
            // would be added twice.
            index.waiting.clear();
            // The position belongs to the old tree. The search itself stays, and `stepSearch`
            // seeks again from its `lastRow`.
            if (index.search) index.search->position.reset();
            IndexEntries entries(index.key.size());
            if (!gather(index.field, entries)) throw IndexUnusable("A row can't be read");
            if (index.link.unique) entries.dropDuplicates();
            file_->AddIndexToFile(index.link.number, entries);
        }
    });
    return !damaged_;
}

/// For when no field has an index any more.
void FieldIndexes::discardFile() {
    file_.reset();
    indexes_.clear();
    damaged_ = false;
    if (mode_ != AccessMode::Read && !IsFileRegistered(path_)) platform::removeFile(path_);
}

bool FieldIndexes::close() {
    // The rows are committed before the indexes; if that fails, the index file isn't committed
    // either.
    bool written = CommitDataRecords(data_);
    if (written && file_ && mode_ != AccessMode::Read) {
        keepUp([&] {
            for (FieldIndex& index : indexes_) settle(index);
        });
        // Damage noted earlier, or found while settling, is mended here by one rebuild before the
        // file is committed.
        written = (!damaged_ || rebuild()) && file_->commit();
        if (!written) pushErrorUnlessListed(error::rowNotWritten, file_->file().name());
    }
    file_.reset();
    indexes_.clear();
    return written;
}

// Ends the running searches of all indexes, so `NextFieldKey` gives 0 until `FindFieldKey` is
// called again.
bool FieldIndexes::beginChange() {
    for (FieldIndex& index : indexes_) index.search.reset();
    if (!file_ || file_->beginChange()) return true;
    pushErrorUnlessListed(error::rowNotWritten, file_->file().name());
    return false;
}

void FieldIndexes::settle(FieldIndex& index) {
    if (index.waiting.size() == 0) return;
    index.waiting.sort();
    file_->tree(index.link.number).append(index.waiting, index.link.unique);
    index.waiting.clear();
}

// Once the row is stored the result is true even if its keys can't be taken. The trees then count
// as damaged, and the next search or `close` rebuilds them.
bool FieldIndexes::insertRow() {
    if (!beginChange() || !InsertDataRecord(data_, fields_)) return false;
    keepUp([&] {
        for (FieldIndex& index : indexes_) {
            if (readKey(data_.rowCount, index.field, index.key) != RowRead::Read) throw IndexUnusable("A row is lost");
            index.waiting.add(index.key, data_.rowCount);
        }
    });
    return true;
}

void FieldIndexes::replaceKey(FieldIndex& index, std::int32_t row) {
    if (readKey(row, index.field, index.key) != RowRead::Read) throw IndexUnusable("A row is lost");
    if (index.key == index.oldKey) return;
    // The row may have been appended a moment ago, with its old key still waiting and not yet in
    // the tree.
    settle(index);
    IndexTree tree = file_->tree(index.link.number);
    // In a unique index the later of two equal rows has no key.
    if (!tree.erase(index.oldKey.data(), row) && !index.link.unique) throw IndexUnusable("A row has no key");
    // Say rows 2 and 5 share a key in a unique index and only row 2 has an entry. When row 5
    // changes, there is nothing to erase, and its new key goes in unless another row holds it
    // already.
    if (!index.link.unique || !tree.contains(index.key.data())) tree.insert(index.key.data(), row);
}

// The old keys must be read before the record is overwritten, as they are needed to find the
// entries to erase.
bool FieldIndexes::updateRow(std::int32_t row) {
    const auto isTouched = [&](const FieldIndex& index) { return fields_[index.field].changed; };
    if (std::ranges::any_of(indexes_, isTouched) && !beginChange()) return false;
    bool hasOldKeys = true;
    for (FieldIndex& index : indexes_) {
        index.search.reset();
        if (isTouched(index) && readKey(row, index.field, index.oldKey) != RowRead::Read) hasOldKeys = false;
    }
    const bool updated = UpdateDataRecord(data_, fields_, row);
    // Even a write that failed may have changed part of the record.
    if (updated || hasOldKeys) {
        // Without the old key its entry can't be found, so the trees are given up and `keepUp`
        // does nothing until a rebuild.
        damaged_ = damaged_ || !hasOldKeys;
        keepUp([&] {
            for (FieldIndex& index : indexes_) {
                if (isTouched(index)) replaceKey(index, row);
            }
        });
    }
    return updated;
}

bool FieldIndexes::CreateFieldIndex(std::size_t field, bool unique) {
    const FieldRecord& record = fields_.at(field);
    // Asking again for the same kind of index succeeds without work; asking for the other kind is
    // an error.
    if (record.link && record.link->unique == unique) return true;
    if (record.link) {
        PushError(error::indexedOtherwise, record.name);
    } else if (keyLengthOf(record) == 0) {
        PushError(error::typeNotIndexable, std::to_string(static_cast<int>(record.type)));
    } else if (addIndex(field, unique)) {
        return true;
    }
    // `addIndex` may have made the file before it failed, and a file without indexes isn't kept.
    if (file_ && indexes_.empty()) discardFile();
    PushError(error::indexNotCreated, record.name);
    return false;
}

bool FieldIndexes::addIndex(std::size_t field, bool unique) {
    const auto fail = [&](int errorId) {
        PushError(errorId, platform::fileNameOf(path_));
        return false;
    };
    if (mode_ == AccessMode::Read) return fail(error::indexFileNotOpened);
    IndexEntries entries(keyLengthOf(fields_[field]));
    // The keys are gathered before the file is touched, so unreadable rows or duplicates in a
    // unique index leave it as it was.
    if (!gather(field, entries)) return fail(error::dataAccessFailed);
    if (unique && entries.dropDuplicates()) return false;

    if (!file_) file_ = IndexFile::CreateIndexFile(RegisterFile(path_));
    if (!file_ || !beginChange()) return fail(error::indexFileNotOpened);
    if (!file_->canAddOrDrop()) return fail(error::indexNotAdded);
    const bool needsOtherOrder = fields_[field].type == FieldType::Char && !file_->hasCurrentSortOrder();
    // A rebuild makes the other indexes anew as well, so that all trees in the file share one sort
    // order.
    if ((damaged_ || needsOtherOrder) && !rebuild()) return fail(error::indexNotAdded);
    const int number = file_->freeNumber();
    if (number == 0) return fail(error::indexNotAdded);

    keepUp([&] {
        file_->AddIndexToFile(number, entries);
        if (!file_->writePages()) throw IndexUnusable("A page can't be written");
    });
    if (damaged_) return fail(error::indexNotAdded);
    // The link is set only when the pages are written, and before `listIndex`, which lists nothing
    // for a field without one.
    fields_[field].link = FieldIndexLink{number, unique};
    listIndex(field);
    return true;
}

bool FieldIndexes::DropFieldIndex(std::size_t field) {
    const FieldIndex* index = indexOf(field);
    if (index == nullptr) return true;
    if (mode_ == AccessMode::Read || !file_->canAddOrDrop() || !beginChange()) return false;
    // With damaged trees this is skipped, but the index also leaves `indexes_`, so the next
    // rebuild omits it. `index` points into that list and is not to be used after the erasure
    // below.
    keepUp([&] { file_->DropIndexFromFile(index->link.number); });
    fields_[field].link.reset();
    std::erase_if(indexes_, [field](const FieldIndex& listed) { return listed.field == field; });
    if (indexes_.empty()) discardFile();
    return true;
}

// Gives the first matching row, 0 when there is none, and nothing when the index is missing or
// can't be read. A value that doesn't fit the field starts no search and so gives 0.
std::optional<std::int32_t> FieldIndexes::FindFieldKey(std::size_t field, const TableValue& value) {
    if (FieldIndex* index = indexOf(field)) {
        const FieldRecord& record = fields_[field];
        index->search.reset();
        if (StoreValueInField(value, record.type, record.decimals, index->key)) {
            index->search = Search{index->key, record.type == FieldType::Char ? KeyText(ValueToText(value)) : ""};
        }
    }
    return NextFieldKey(field);
}

std::optional<std::int32_t> FieldIndexes::NextFieldKey(std::size_t field) {
    std::optional<std::int32_t> row;
    readTree(field, [&](IndexTree& tree) { row = stepSearch(*indexOf(field), tree); });
    return row;
}

// `work` may run twice, the second time on rebuilt trees, so it must not rely on what a broken
// first run left behind. In read mode there is no rebuild, and damage ends in an error.
bool FieldIndexes::readTree(std::size_t field, const std::function<void(IndexTree&)>& work) {
    FieldIndex* index = indexOf(field);
    if (index == nullptr) {
        PushError(error::noIndex, fields_.at(field).name);
        return false;
    }
    const auto attempt = [&] {
        settle(*index);
        IndexTree tree = file_->tree(index->link.number);
        work(tree);
    };
    keepUp(attempt);
    if (damaged_ && rebuild()) keepUp(attempt);
    if (damaged_) PushError(error::indexDamaged, file_->file().name());
    return !damaged_;
}

/// Every entry is held against its row, so that a stale index is found out instead of giving a wrong one.
std::int32_t FieldIndexes::stepSearch(FieldIndex& index, IndexTree& tree) {
    if (!index.search) return 0;
    Search& search = *index.search;
    if (!search.position) tree.seek(search.position.emplace(), search.key.data(), search.lastRow);

    for (auto entry = tree.next(*search.position); tree.isKey(entry, search.key.data());
         entry = tree.next(*search.position)) {
        const RowRead outcome = readKey(entry.row, index.field, index.key);
        if (outcome == RowRead::Deleted) continue;
        // The exception makes `readTree` rebuild and try again. If row 3 was given out and the
        // entry of row 8 proves stale, the search resumes from row 3.
        if (outcome == RowRead::Failed || index.key != search.key) throw IndexUnusable("A key isn't its row's");
        // Long texts with the same start share a key, so the whole text decides.
        if (value_.kind == FieldType::Char && KeyText(value_.text) != search.wholeText) continue;
        search.lastRow = entry.row;
        return entry.row;
    }
    index.search.reset();
    return 0;
}

}  // namespace tabrix
