// Tables whose rows are the records of a table on a database server. Only code reaches them, through `RemoteOptions`.
#include <algorithm>
#include <optional>

#include "tables/errors/cleanup.h"
#include "tables/records/databases/remote/remote_table.h"
#include "tables/records/databases/remote/spatial_servers.h"
#include "tables/records/linked_cache.h"
#include "tables/records/table_driver.h"

namespace tabrix {
namespace {

constexpr int rowsAhead = 50;
constexpr int remoteVersion = 500;
constexpr int remoteVersionWithTimes = 900;

// One Time or DateTime field is enough for 900; a table without either gets 500.
int GetRemoteObjectVersion(const FieldList& fields) {
    const auto isTime = [](const FieldRecord& field) {
        return field.type == FieldType::Time || field.type == FieldType::DateTime;
    };
    return std::ranges::any_of(fields, isTime) ? remoteVersionWithTimes : remoteVersion;
}

// Serves rows by number through a RemoteTable and keeps the last one read, so that asking for its
// fields again costs no trip to the server. A write or a new access drops that row.
class RemoteTableDriver : public TableDriver {
public:
    // The reference points into data.options, so what OpenRemoteData notes in options_.found lands
    // there, and the data must outlive the driver.
    explicit RemoteTableDriver(TableData& data) : TableDriver(data), options_(std::get<RemoteOptions>(data.options)) {}

    void describe(FieldList& fields) override {
        fields = OpenRemoteData();
        data().neededVersion = GetRemoteObjectVersion(fields);
    }

    // Only the types are compared, in order, so a column renamed on the server still opens, while
    // one added or retyped fails. The fresh field list is thrown away, but the connection, table
    // and row count that OpenRemoteData sets stay.
    void open(FieldList& fields) override {
        const bool isSame = std::ranges::equal(fields, OpenRemoteData(), {}, &FieldRecord::type, &FieldRecord::type);
        require(isSame, error::dataAccessFailed, options_.table);
    }

    /// Others may have changed the row that was read last.
    void begin(AccessMode mode) override {
        writable_ = mode != AccessMode::Read;
        InvalidateCachedRow();
        requireConnected(connection_);
    }

    // Counting runs 50 rows past the one asked for: a call for row 51 brings the count to 101 if
    // the table has that many.
    void countBeyond(std::int32_t row) override { fetchAhead(row); }

    RowRead read(std::int32_t row, FieldList& fields) override {
        if (row != cachedRow_) {
            enterWorkspace();
            cachedValues_ = table_->read(row);
            // Set only after the read, so that a read that throws leaves the old row and its
            // values together. A row that is gone is remembered too, by empty cachedValues_.
            cachedRow_ = row;
        }
        if (!cachedValues_) return RowRead::Deleted;
        for (std::size_t column = 0; column < cachedValues_->size(); ++column) {
            (*cachedValues_)[column].storeIn(fields.at(column), valueCharset());
        }
        return RowRead::Read;
    }

    bool lacksNumber(std::int32_t row, const FieldList& fields, std::size_t field) override {
        // The values go into a copy, so that the question leaves the caller's fields as they were.
        FieldList aside;
        if (row != cachedRow_ && read(row, aside = fields) != RowRead::Read) return false;
        return cachedValues_ && (*cachedValues_)[field].isNull;
    }

    void insert(const FieldList& fields) override {
        write([&] { table_->insert(changesOf(fields, true)); });
        // The dispatcher counts the new row itself.
        data().rowCount = table_->rowCount() - 1;
        if (!data().link || !GetRemoteCacheFlag(data())) return;
        // Only the server knows the key that it has made, and what became of the values.
        FieldList stored = fields;
        // The record is on the server by now, so a failure to copy it must not look like a failed
        // insert. The write has dropped the cached row, so this read does ask the server.
        attempt([&] {
            if (read(table_->rowCount(), stored) == RowRead::Read)
                insertLinkedRecord(data(), table_->rowCount(), stored);
        });
    }

    void update(std::int32_t row, const FieldList& fields) override {
        write([&] { table_->update(row, changesOf(fields, false)); });
        // A changed key makes RemoteTable count the rows to the end, so the count may have grown.
        data().rowCount = table_->rowCount();
    }

private:
    FieldList OpenRemoteData() {
        connection_ = ConnectRemote(options_.driverName, options_.connectText);
        enterWorkspace();
        table_.emplace(*connection_, options_.owner, options_.table);
        const std::string& name = table_->fullName();
        require(!IsRemoteSpatialTable(*connection_, name) && !GetSdoOrdinateCount(*connection_, nullptr, name),
                error::spatialRemoteTable, name);

        FieldList fields;
        for (const RemoteTable::Column& column : table_->columns()) {
            FieldRecord& field = fields.emplace_back(fieldForServerColumn(column));
            field.name = nearestCharsetText(column.alias, valueCharset());
            // Without a key no record can be found again to write it, so then each field is
            // read-only.
            field.readOnly = !column.editable || !table_->hasKey();
        }
        options_.found = {
            .lacksKey = !table_->hasKey(),
            .lacksWritableColumn = std::ranges::none_of(table_->columns(), &RemoteTable::Column::editable),
            .oracleServer = IsOracleServer(*connection_),
            .hasWorkspaces = IsOracleSpatialServer(*connection_) && HasWorkspaceManager(*connection_)};
        fetchAhead(0);
        return fields;
    }

    /// Another table of the connection may have entered its own.
    void enterWorkspace() const {
        requireConnected(connection_);
        SetRemoteWorkspace(*connection_, options_.workspaceSet, options_.workspace);
    }

    void fetchAhead(std::int32_t row) {
        requireConnected(connection_);
        // Widened first, as a row near the top of 32 bits plus 50 would overflow; RemoteTable caps
        // the sum.
        table_->fetchAhead(std::int64_t{row} + rowsAhead);
        data().rowCount = table_->rowCount();
    }

    // Rows count from 1, so 0 matches none of them.
    void InvalidateCachedRow() { cachedRow_ = 0; }

    /// A failure is 881, with the server's reason.
    template <class Work>
    void write(Work work) {
        InvalidateCachedRow();
        try {
            // Checked inside the try, so that this refusal, like a failed conversion in changesOf,
            // leaves with the table's name.
            require(writable_, error::rowNotWritten);
            enterWorkspace();
            work();
        } catch (const TableError& failure) {
            throw TableError(error::rowNotWritten, options_.table, failure.subject());
        }
    }

    RemoteTable::Changes changesOf(const FieldList& fields, bool all) const {
        RemoteTable::Changes changes(table_->columns().size());
        for (std::size_t index = 0; index < changes.size(); ++index) {
            const RemoteTable::Column& column = table_->columns()[index];
            // An entry left empty isn't sent: an insert sends each editable column, an update only
            // those that were changed. Fields and columns must share their indexes.
            if (!column.editable || !(all || fields.at(index).changed)) continue;
            changes[index] = ServerValue::of(fields.at(index).value, column.type, valueCharset());
            require(changes[index].has_value(), error::notConvertible, fields[index].name);
        }
        return changes;
    }

    RemoteOptions& options_;
    RemoteConnection* connection_ = nullptr;
    std::optional<RemoteTable> table_;
    bool writable_ = false;
    std::int32_t cachedRow_ = 0;
    std::optional<std::vector<ServerValue>> cachedValues_;
};

}  // namespace

std::unique_ptr<TableDriver> MakeRemoteDriver(TableData& data) {
    return std::make_unique<RemoteTableDriver>(data);
}

}  // namespace tabrix
