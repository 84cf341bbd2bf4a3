/*
 * Gives the records of a server table row numbers and reads and writes them by number. Where the
 * table has one usable key column, a listing collects the keys in order and each read or write
 * looks its record up by key. Without one, a listing of whole records is fetched by position and
 * writing is refused. Rows must be counted by fetchAhead before a keyed read, since only counted
 * rows have a key stored. Inserts and updates run in a transaction, and the stored keys are kept
 * in step with what was committed.
 */
#include "tables/records/databases/remote/remote_table.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "platform/text.h"
#include "tables/records/databases/remote/remote_table_name.h"
#include "tables/records/databases/sql_text.h"
#include "tables/table_error.h"

namespace tabrix {
namespace {

constexpr std::int32_t allRows = std::numeric_limits<std::int32_t>::max();

/// Only values that come back exactly as the server holds them can find their record again.
bool canBeKey(const ServerColumn& column) {
    using enum ServerType;
    const ServerType type = column.type;
    // A Decimal serves only without fraction digits: scale 0 passes, scale 2 doesn't.
    return type == Char || type == LongText || type == Integer || type == Smallint || type == Date ||
           (type == Decimal && column.scale == 0);
}

/// Numbers travel as doubles, in which two keys from 2^53 on could be one.
const ServerValue& checkedKey(const ServerValue& key) {
    // A null is refused because no comparison with "=" finds it. From 2^53 on, 9007199254740992
    // and the number after it become the same double.
    require(!key.isNull && std::abs(key.number) < 0x1p53, error::serverFailure, "A key is null or too large.");
    return key;
}

/// What is done while it lives is taken back, unless it is committed.
class Transaction {
public:
    // If the server refuses to begin, the constructor throws and the destructor doesn't run, so
    // nothing is rolled back that wasn't begun.
    explicit Transaction(RemoteConnection& connection) : connection_(connection) {
        check(connection.entries->SrvBeginTransaction);
    }
    Transaction(const Transaction&) = delete;
    Transaction& operator=(const Transaction&) = delete;
    ~Transaction() {
        // The result is ignored, since this often runs while another error is on its way out.
        if (!committed_) connection_.entries->SrvRollback(&connection_);
    }

    void commit() {
        check(connection_.entries->SrvCommit);
        // Set only after success, so a commit that fails is followed by a rollback.
        committed_ = true;
    }

private:
    void check(bool (*entry)(ServerConnection*)) { requireServer(entry(&connection_), connection_.error); }

    RemoteConnection& connection_;
    bool committed_ = false;
};

}  // namespace

RemoteTable::RemoteTable(RemoteConnection& connection, const std::string& owner, const std::string& name)
    : connection_(&connection) {
    require(!name.empty(), error::noRemoteTable);
    describe(owner, name);
    require(!columns_.empty(), error::noResultColumns, name);
    if (!keyColumn_) {
        listing_ = execute(selectText());
        return;
    }
    // The order of the keys fixes the row numbers. Records inserted later go to the end whatever
    // their key.
    listing_ = execute("SELECT " + quoted(*keyColumn_) + " FROM " + sqlName_ + " ORDER BY 1");
    byKey_ = prepareOwned(connection_, selectText() + " WHERE " + quoted(*keyColumn_) + " = ?");
}

void RemoteTable::describe(const std::string& owner, const std::string& name) {
    // The condition is false for each record, so the server describes the columns without sending
    // rows.
    const OwnedStatement all = execute("SELECT * FROM " + quotedTableName(*connection_, owner, name) + " WHERE 0 = 1");
    const ServerEntries& driver = *connection_->entries;
    int number = 0;
    for (const ServerColumn& column : all->columns) {
        // The number counts unsupported columns too, although they are left out of columns_: if
        // the second of three is unsupported, the third is asked for as 3 but stored at index 1.
        const bool editable = driver.SrvColumnEditable(connection_, all.get(), ++number);
        if (column.type != ServerType::Unsupported) columns_.push_back({column, editable});
    }

    std::vector<std::string> owners;
    std::vector<std::string> keys;
    requireServer(driver.SrvTableInfo(connection_, all.get(), name.c_str(), receiverFor(owners), receiverFor(keys)),
                  connection_->error);
    const std::string& trueOwner = owner.empty() && !owners.empty() ? owners.front() : owner;
    fullName_ = trueOwner.empty() ? name : trueOwner + '.' + name;
    sqlName_ = quotedTableName(*connection_, trueOwner, name);
    // With no key, or one of several columns, keyColumn_ stays empty and the table can only be
    // read. The same goes for a key whose column was left out or is of an unsuitable type.
    if (keys.size() != 1) return;
    const auto key = std::ranges::find(columns_, keys.front(), &Column::alias);
    if (key != columns_.end() && canBeKey(*key)) keyColumn_ = key - columns_.begin();
}

void RemoteTable::fetchAhead(std::int64_t row) {
    while (!allRowsFetched_ && rowCount_ < std::min<std::int64_t>(row, allRows)) {
        // The cursor of a table without a key also serves the reads, which leave it anywhere.
        if (!fetch(*listing_, keyColumn_ ? FetchNext : rowCount_ + 1)) {
            allRowsFetched_ = true;
            // The keys are all stored now, so the keyed listing is done with. Without a key the
            // listing stays, because read fetches from it.
            if (keyColumn_) listing_.reset();
            return;
        }
        try {
            if (keyColumn_) rowKeys_.push_back(checkedKey(listing_->value(1)));
        } catch (const TableError&) {
            // The next attempt must meet this key again, not pass it by.
            fetch(*listing_, FetchPrevious);
            throw;
        }
        // Counted only once its key is stored, so in a keyed table rowKeys_ has one entry for each
        // counted row.
        ++rowCount_;
    }
}

std::optional<std::vector<ServerValue>> RemoteTable::read(std::int32_t row) {
    RemoteStatement& statement = keyColumn_ ? *byKey_ : *listing_;
    // Running the statement again closes its earlier cursor, including one left open when a record
    // wasn't found. A row that hasn't been counted has no key, and at() throws.
    if (keyColumn_) executePrepared(connection_, &statement, {&rowKeys_.at(row - 1), 1});
    if (!fetch(statement, keyColumn_ ? FetchNext : row)) return std::nullopt;

    std::vector<ServerValue> values;
    for (int column = 1; column <= std::ssize(columns_); ++column) values.push_back(statement.value(column));
    if (keyColumn_) CloseRemoteCursor(connection_, &statement);
    return values;
}

void RemoteTable::insert(const Changes& values) {
    require(hasKey(), error::rowNotWritten, fullName_);
    // The new record takes the number after the last, so the rows must be counted to their end:
    // with 50 of 200 counted it would become 51 instead of 201, and the listing might meet it
    // again.
    fetchAhead(allRows);
    std::string names;
    std::string marks;
    std::vector<ServerValue> parameters;
    for (std::size_t column = 0; column < columns_.size(); ++column) {
        if (!values.at(column)) continue;
        addToList(names, quoted(column));
        addToList(marks, "?");
        parameters.push_back(*values[column]);
    }
    const std::string content = names.empty() ? " DEFAULT VALUES" : " (" + names + ") VALUES (" + marks + ')';

    Transaction transaction(*connection_);
    const std::optional<ServerValue>& given = values[*keyColumn_];
    // The highest key must be asked for before the insert, as queryNewKey looks for what lies
    // above it. A key that the caller gives needs no search.
    const ServerValue highest = given ? ServerValue() : queryHighestKey();
    changeOneRecord("INSERT INTO " + sqlName_ + content, parameters);
    // Stored before the commit, so that a key that is refused or can't be told still rolls the
    // record back. If the commit fails, the key is taken out again, and rowKeys_ matches
    // rowCount_.
    rowKeys_.push_back(checkedKey(given ? *given : queryNewKey(highest)));
    try {
        transaction.commit();
    } catch (const TableError&) {
        rowKeys_.pop_back();
        throw;
    }
    ++rowCount_;
}

void RemoteTable::update(std::int32_t row, const Changes& values) {
    require(hasKey(), error::rowNotWritten, fullName_);
    // A copy, because fetchAhead may move the stored keys, and the condition needs the old key
    // even when a new one is being set.
    const ServerValue oldKey = rowKeys_.at(row - 1);
    const ServerValue key = checkedKey(values.at(*keyColumn_).value_or(oldKey));
    // A listing still under way could meet the record a second time under its new key, so it is
    // finished first.
    if (key != oldKey) fetchAhead(allRows);
    std::string list;
    std::vector<ServerValue> parameters;
    for (std::size_t column = 0; column < columns_.size(); ++column) {
        if (!values.at(column)) continue;
        addToList(list, quoted(column) + " = ?");
        parameters.push_back(*values[column]);
    }
    if (list.empty()) return;
    // The old key fills the last mark, that of the condition: two changed columns make three
    // parameters.
    parameters.push_back(oldKey);

    Transaction transaction(*connection_);
    changeOneRecord("UPDATE " + sqlName_ + " SET " + list + " WHERE " + quoted(*keyColumn_) + " = ?", parameters);
    transaction.commit();
    // Changed only after the commit, so a failed update leaves the row tied to its old key. The
    // row keeps its number even if the new key sorts elsewhere.
    rowKeys_[row - 1] = key;
}

std::string RemoteTable::quoted(std::size_t column) const {
    return sqlQuoted(columns_[column].alias, connection_->identifierQuote);
}

std::string RemoteTable::selectText() const {
    std::string list;
    for (std::size_t column = 0; column < columns_.size(); ++column) addToList(list, quoted(column));
    return "SELECT " + list + " FROM " + sqlName_;
}

void RemoteTable::changeOneRecord(const std::string& sql, const std::vector<ServerValue>& values) const {
    const OwnedStatement statement = prepareOwned(connection_, sql);
    const std::int64_t changed = executePrepared(connection_, statement.get(), values);
    // Zero means that the record is gone, two or more that the key isn't unique. A negative count
    // passes, as the driver can't tell. The exception makes the caller's transaction roll back.
    require(changed == 1 || changed < 0, error::rowNotWritten, fullName_);
}

ServerValue RemoteTable::queryHighestKey() const {
    const OwnedStatement highest = execute("SELECT max(" + quoted(*keyColumn_) + ") from " + sqlName_ + ' ');
    // max gives one row even for an empty table, with a null in it, which is passed on as a null
    // key.
    require(fetch(*highest, FetchNext), error::rowNotWritten, fullName_);
    // Not every server knows the type of such a result.
    const TableValue value = convertedValue(highest->value(1).asTableValue(CurrentCharset()), FieldType::Float);
    return {columns_[*keyColumn_].type, highest->value(1).isNull, value.real};
}

/// Another program may have added records at the same moment, and where it has set a key by hand, the one that the
/// server has just made may lie below it.
ServerValue RemoteTable::queryNewKey(const ServerValue& highestBefore) const {
    const std::string key = quoted(*keyColumn_);
    // If the highest key was 41 and one record now lies above it, that one's key is the new one. A
    // null means there was no key before, so the search takes in the whole table.
    const std::string condition = highestBefore.isNull ? "" : " WHERE " + key + " > ?";
    const OwnedStatement added = prepareOwned(connection_, "SELECT " + key + " FROM " + sqlName_ + condition);
    const std::span parameters(&highestBefore, highestBefore.isNull ? 0 : 1);
    executePrepared(connection_, added.get(), parameters);
    const std::string reason = "The new record's key can't be told.";
    require(fetch(*added, FetchNext), error::rowNotWritten, reason);
    ServerValue found = added->value(1);
    // A second record above the old highest leaves it open which one is ours, so the insert fails
    // and is rolled back. The key is taken before this fetch, which uses the same buffers.
    require(!fetch(*added, FetchNext), error::rowNotWritten, reason);
    return found;
}

}  // namespace tabrix
