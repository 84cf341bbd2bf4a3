#include "tables/records/field_indexes.h"

#include <algorithm>
#include <bitset>
#include <limits>

#include "platform/file.h"
#include "platform/path.h"
#include "tables/errors/cleanup.h"
#include "tables/index/index_file.h"
#include "tables/table_error.h"

namespace tabrix {
namespace {

std::size_t keyLengthOf(const FieldRecord& field) {
    return std::min(IndexKeySize(field.type, field.width), IndexFile::maxKeyLength);
}

}  // namespace

struct FieldIndexes::Sought {
    IndexKey key;
    /// A key may hold only the start of a text.
    std::string wholeText;
};

struct FieldIndexes::FieldIndex {
    struct Search {
        Sought sought;
        std::int32_t lastRow = 0;
        std::optional<IndexPosition> position{};
    };

    std::size_t field;
    FieldIndexLink link;
    /// Of the row at hand, before and after its change.
    IndexKey oldKey;
    IndexKey key;
    /// The keys of appended rows wait here until the tree is needed: sorted, they go in at a fraction of the cost.
    IndexEntries waiting;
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

RowRead FieldIndexes::readKey(std::int32_t row, std::size_t field, IndexKey& key) {
    const RowRead outcome = ReadDataValue(data_, fields_, row, field, value_);
    if (outcome != RowRead::Read) return outcome;
    return StoreValueInField(value_, fields_[field].type, fields_[field].decimals, key) ? outcome : RowRead::Failed;
}

/// Runs work on the trees unless they are damaged, and notes when it can't keep them right.
template <class Work>
void FieldIndexes::keepUp(Work work) {
    if (damaged_) return;
    // Set beforehand, so that trees that any exception leaves half changed are never written.
    damaged_ = true;
    try {
        work();
    } catch (const TableError&) {
        return;
    }
    damaged_ = false;
}

FieldIndexes::Opened FieldIndexes::open(AccessMode mode, bool knownStale) {
    mode_ = mode;
    const bool renumbered = renumber();
    for (std::size_t field = 0; field < fields_.size(); ++field) listIndex(field);
    bool usable = indexes_.empty() || (!renumbered && !knownStale && attach());
    if (!usable && mode != AccessMode::Read) {
        file_.reset();
        usable = attempt([&] {
            makeFile();
            rebuild();
            file_->writePages();
        });
    }
    // Only others that use it can keep us from opening a file that we may write.
    const bool isTaken =
        !usable && !file_ && mode != AccessMode::Read && platform::fileExists(path_) && !platform::isReadOnly(path_);
    require(!isTaken, error::fileReadOnly, path_);
    if (!usable) {
        for (FieldRecord& field : fields_) field.link.reset();
        discardFile();
    }
    return mode != AccessMode::Read && (renumbered || !usable) ? Opened::LinksChanged : Opened::AsDefined;
}

/// Numbers the indexes from 1 when their numbers can't stand together in one file.
bool FieldIndexes::renumber() {
    std::bitset<IndexFile::maxIndexes + 1> taken;
    const auto clashes = [&](const FieldRecord& field) {
        if (!field.link) return false;
        const int number = field.link->number;
        if (number < 1 || number > IndexFile::maxIndexes || taken[number] || keyLengthOf(field) == 0) return true;
        taken.set(number);
        return false;
    };
    if (std::ranges::none_of(fields_, clashes)) return false;
    int count = 0;
    for (FieldRecord& field : fields_) {
        if (count == IndexFile::maxIndexes || keyLengthOf(field) == 0) field.link.reset();
        if (field.link) field.link->number = ++count;
    }
    return true;
}

/// Whether the file can be used as it is.
bool FieldIndexes::attach() {
    bool inStep = false;
    keepUp([&] {
        file_ = IndexFile::OpenIndexFile(RegisterFile(path_), mode_);
        try {
            inStep = file_ && std::ranges::all_of(indexes_, [&](FieldIndex& index) { return isInStep(index); });
        } catch (const IndexInDoubt&) {
            // A reader keeps such an index, and the first search builds it anew.
            inStep = mode_ == AccessMode::Read;
            throw;
        }
    });
    // Keys of another order would hide texts that are not ASCII, so the first search makes its own.
    damaged_ = damaged_ || (inStep && std::ranges::any_of(indexes_, [&](const FieldIndex& index) {
                                return isOfAnotherOrder(index.field);
                            }));
    return inStep;
}

bool FieldIndexes::isOfAnotherOrder(std::size_t field) const {
    return fields_[field].type == FieldType::Char && !file_->hasCurrentSortOrder();
}

/// What can be told without a pass over the rows. An index that missed appended rows lacks the key of the last.
bool FieldIndexes::isInStep(FieldIndex& index) {
    if (file_->keyLength(index.link.number) != index.key.size()) return false;
    if (isOfAnotherOrder(index.field)) return mode_ == AccessMode::Read;
    bool hasKey = false;
    // Without it nothing speaks against the index.
    attempt([&] { hasKey = readKey(data_.rowCount, index.field, index.key) == RowRead::Read; });
    if (!hasKey) return true;
    IndexTree tree = file_->tree(index.link.number);
    return index.link.unique ? tree.contains(index.key.data()) : tree.contains(index.key.data(), data_.rowCount);
}

void FieldIndexes::gather(std::size_t field, IndexEntries& entries) {
    IndexKey key(entries.keyLength());
    for (std::int32_t row = 1; row <= data_.rowCount; ++row) {
        const RowRead outcome = readKey(row, field, key);
        if (outcome == RowRead::Failed) data_.file.refuse(error::dataAccessFailed);
        if (outcome == RowRead::Read) entries.add(key, row);
    }
    entries.sort();
}

void FieldIndexes::makeFile() {
    try {
        file_ = IndexFile::CreateIndexFile(RegisterFile(path_));
    } catch (const TableError& failure) {
        throw TableError(error::indexFileNotOpened, platform::fileNameOf(path_), failure.cause());
    }
}

void FieldIndexes::rebuild() {
    if (mode_ != AccessMode::Read) file_->beginChange();
    file_->clear();
    damaged_ = true;
    for (FieldIndex& index : indexes_) {
        index.waiting.clear();
        if (index.search) index.search->position.reset();
        IndexEntries entries(index.key.size());
        gather(index.field, entries);
        if (index.link.unique) entries.dropDuplicates();
        file_->AddIndexToFile(index.link.number, entries);
    }
    damaged_ = false;
}

/// For when no field has an index any more.
void FieldIndexes::discardFile() {
    file_.reset();
    indexes_.clear();
    damaged_ = false;
    if (mode_ != AccessMode::Read && !IsFileRegistered(path_)) platform::removeFile(path_);
}

void FieldIndexes::close() {
    const auto write = [&] {
        CommitDataRecords(data_);
        if (!file_ || mode_ == AccessMode::Read) return;
        keepUp([&] {
            for (FieldIndex& index : indexes_) settle(index);
        });
        if (damaged_) rebuild();
        file_->commit();
    };
    const auto letGo = [&] {
        file_.reset();
        indexes_.clear();
    };
    takeAll(write, letGo);
}

void FieldIndexes::beginChange() {
    for (FieldIndex& index : indexes_) index.search.reset();
    if (file_) file_->beginChange();
}

void FieldIndexes::settle(FieldIndex& index) {
    if (index.waiting.size() == 0) return;
    index.waiting.sort();
    file_->tree(index.link.number).append(index.waiting, index.link.unique);
    index.waiting.clear();
}

void FieldIndexes::insertRow() {
    beginChange();
    InsertDataRecord(data_, fields_);
    keepUp([&] {
        for (FieldIndex& index : indexes_) {
            if (readKey(data_.rowCount, index.field, index.key) != RowRead::Read) throw IndexUnusable("A row is lost");
            index.waiting.add(index.key, data_.rowCount);
        }
    });
}

void FieldIndexes::replaceKey(FieldIndex& index, std::int32_t row) {
    if (readKey(row, index.field, index.key) != RowRead::Read) throw IndexUnusable("A row is lost");
    if (index.key == index.oldKey) return;
    settle(index);
    IndexTree tree = file_->tree(index.link.number);
    // In a unique index the later of two equal rows has no key.
    if (!tree.erase(index.oldKey.data(), row) && !index.link.unique) throw IndexUnusable("A row has no key");
    if (!index.link.unique || !tree.contains(index.key.data())) tree.insert(index.key.data(), row);
}

void FieldIndexes::updateRow(std::int32_t row) {
    const auto isTouched = [&](const FieldIndex& index) { return fields_[index.field].changed; };
    if (std::ranges::any_of(indexes_, isTouched)) beginChange();
    bool hasOldKeys = true;
    for (FieldIndex& index : indexes_) {
        index.search.reset();
        if (isTouched(index) && readKey(row, index.field, index.oldKey) != RowRead::Read) hasOldKeys = false;
    }
    bool isUpdated = false;
    const auto update = [&] {
        UpdateDataRecord(data_, fields_, row);
        isUpdated = true;
    };
    const auto followWithKeys = [&] {
        // Even a write that failed may have changed part of the record.
        if (!isUpdated && !hasOldKeys) return;
        damaged_ = damaged_ || !hasOldKeys;
        keepUp([&] {
            for (FieldIndex& index : indexes_) {
                if (isTouched(index)) replaceKey(index, row);
            }
        });
    };
    takeAll(update, followWithKeys);
}

void FieldIndexes::CreateFieldIndex(std::size_t field, bool unique) {
    const FieldRecord& record = fields_.at(field);
    if (record.link && record.link->unique == unique) return;
    require(!record.link, error::indexedOtherwise, record.name);
    require(keyLengthOf(record) > 0, error::typeNotIndexable, std::to_string(static_cast<int>(record.type)));
    try {
        addIndex(field, unique);
    } catch (...) {
        if (file_ && indexes_.empty()) discardFile();
        throw;
    }
}

void FieldIndexes::addIndex(std::size_t field, bool unique) {
    const std::string fileName = platform::fileNameOf(path_);
    require(mode_ != AccessMode::Read, error::indexFileNotOpened, fileName);
    IndexEntries entries(keyLengthOf(fields_[field]));
    gather(field, entries);
    require(!unique || !entries.dropDuplicates(), error::indexNotCreated, fields_[field].name);

    if (!file_) makeFile();
    beginChange();
    require(file_->canAddOrDrop(), error::indexNotAdded, fileName);
    if (damaged_ || isOfAnotherOrder(field)) rebuild();
    const int number = file_->freeNumber();
    require(number != 0, error::indexNotAdded, fileName);

    keepUp([&] {
        file_->AddIndexToFile(number, entries);
        file_->writePages();
    });
    require(!damaged_, error::indexNotAdded, fileName);
    fields_[field].link = FieldIndexLink{number, unique};
    listIndex(field);
}

void FieldIndexes::DropFieldIndex(std::size_t field) {
    const FieldIndex* index = indexOf(field);
    if (index == nullptr) return;
    if (mode_ == AccessMode::Read || !file_->canAddOrDrop()) file_->file().refuse(error::indexFileNotOpened);
    beginChange();
    keepUp([&] { file_->DropIndexFromFile(index->link.number); });
    fields_[field].link.reset();
    std::erase_if(indexes_, [field](const FieldIndex& listed) { return listed.field == field; });
    if (indexes_.empty()) discardFile();
}

/// None for a value that the field can't have.
std::optional<FieldIndexes::Sought> FieldIndexes::soughtIn(std::size_t field, const TableValue& value) const {
    const FieldRecord& record = fields_.at(field);
    Sought sought{IndexKey(keyLengthOf(record)), record.type == FieldType::Char ? KeyText(ValueToText(value)) : ""};
    if (!StoreValueInField(value, record.type, record.decimals, sought.key)) return std::nullopt;
    return sought;
}

/// Runs a search through a field's tree, and once more when it has met damage that can be mended.
template <class Search>
std::int32_t FieldIndexes::searchTree(std::size_t field, Search search) {
    FieldIndex* index = indexOf(field);
    require(index != nullptr, error::noIndex, fields_.at(field).name);
    std::int32_t row = 0;
    const auto searchOnce = [&] {
        settle(*index);
        IndexTree tree = file_->tree(index->link.number);
        row = search(*index, tree);
    };
    keepUp(searchOnce);
    if (damaged_) {
        rebuild();
        keepUp(searchOnce);
        if (damaged_) file_->file().refuse(error::indexDamaged);
    }
    return row;
}

/// Throws unless an entry has the key of its row. False for a deleted row.
bool FieldIndexes::confirm(FieldIndex& index, const IndexTree::Entry& entry) {
    const RowRead outcome = readKey(entry.row, index.field, index.key);
    if (outcome == RowRead::Deleted) return false;
    if (outcome == RowRead::Failed || !std::equal(index.key.begin(), index.key.end(), entry.key)) {
        throw IndexUnusable("A key isn't its row's");
    }
    return true;
}

/// An entry whose key is damaged, but still in order, stands right before or behind those of its true key.
void FieldIndexes::confirmBeside(FieldIndex& index, IndexTree& tree, const IndexKey& key, bool behind) {
    IndexPosition position;
    tree.seek(position, key.data(), behind ? std::numeric_limits<std::int32_t>::max() : 0);
    const IndexTree::Entry entry = behind ? tree.next(position) : tree.previous(position);
    if (entry.key != nullptr) confirm(index, entry);
}

/// For the row that was confirmed last, and has the sought key.
bool FieldIndexes::hasWholeText(const Sought& sought) const {
    return value_.kind != FieldType::Char || KeyText(value_.text) == sought.wholeText;
}

std::int32_t FieldIndexes::FindFieldKey(std::size_t field, const TableValue& value) {
    if (FieldIndex* index = indexOf(field)) {
        index->search.reset();
        if (auto sought = soughtIn(field, value)) index->search = {std::move(*sought)};
    }
    return NextFieldKey(field);
}

std::int32_t FieldIndexes::NextFieldKey(std::size_t field) {
    return searchTree(field, [&](FieldIndex& index, IndexTree& tree) { return stepSearch(index, tree); });
}

std::int32_t FieldIndexes::stepSearch(FieldIndex& index, IndexTree& tree) {
    if (!index.search) return 0;
    auto& [sought, lastRow, position] = *index.search;
    if (!position) {
        confirmBeside(index, tree, sought.key, false);
        tree.seek(position.emplace(), sought.key.data(), lastRow);
    }
    for (auto entry = tree.next(*position); entry.key != nullptr; entry = tree.next(*position)) {
        const bool isLive = confirm(index, entry);
        if (!tree.isKey(entry, sought.key.data())) break;
        if (isLive && hasWholeText(sought)) return lastRow = entry.row;
    }
    index.search.reset();
    return 0;
}

std::int32_t FieldIndexes::moveWalk(std::size_t field, KeyWalk& walk, KeyCommand command, const TableValue& value,
                                    const std::function<std::int32_t(std::int32_t)>& mapRow) {
    const auto sought = TakesKey(command) ? soughtIn(field, value) : Sought{};
    return searchTree(field, [&](FieldIndex& index, IndexTree& tree) {
        if (!sought) return 0;
        if (command == KeyCommand::Find || command == KeyCommand::FindLast) {
            confirmBeside(index, tree, sought->key, command == KeyCommand::FindLast);
        }
        return walk.move(tree, command, sought->key, [&](const IndexTree::Entry& entry) {
            if (!confirm(index, entry)) return 0;
            return index.key != sought->key || hasWholeText(*sought) ? mapRow(entry.row) : 0;
        });
    });
}

}  // namespace tabrix
