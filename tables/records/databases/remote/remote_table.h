#pragma once

#include <optional>
#include <string>
#include <vector>

#include "tables/records/databases/remote/remote_statement.h"

namespace tabrix {

/// One table of a server, with its records numbered as rows from 1. The rows are those of the table's key, a primary
/// key of one column: keys are listed in their order as far as rows are asked for, and a row is read by its key. A
/// table without such a key is read through one cursor, and can't be written.
///
/// Columns are those of a supported type, and count from 0. Failures throw `TableError`.
class RemoteTable {
public:
    RemoteTable(RemoteConnection& connection, const std::string& owner, const std::string& name);

    struct Column : ServerColumn {
        bool editable = false;
    };
    const std::vector<Column>& columns() const { return columns_; }
    bool hasKey() const { return keyColumn_.has_value(); }
    /// The name with its owner, without quotes.
    const std::string& fullName() const { return fullName_; }

    /// The number of rows that are known so far.
    std::int32_t rowCount() const { return rowCount_; }
    /// Learns of the rows up to that one, or of all if there are fewer.
    void fetchAhead(std::int64_t row);

    /// The values of a known row; none when its record is gone.
    std::optional<std::vector<ServerValue>> read(std::int32_t row);

    /// The new values of a record, one for each column; none for a column that is left to the server, or as it is.
    using Changes = std::vector<std::optional<ServerValue>>;
    /// Adds a record as the last row, so all others are listed first. After a failure nothing has changed.
    void insert(const Changes& values);
    void update(std::int32_t row, const Changes& values);

private:
    void describe(const std::string& owner, const std::string& name);
    std::string quoted(std::size_t column) const;
    std::string selectText() const;
    OwnedStatement execute(const std::string& sql) const { return executeOwned(connection_, sql); }
    bool fetch(RemoteStatement& statement, std::int32_t direction) const {
        return FetchRemoteRows(connection_, &statement, direction);
    }
    void changeOneRecord(const std::string& sql, const std::vector<ServerValue>& values) const;
    ServerValue queryHighestKey() const;
    ServerValue queryNewKey(const ServerValue& highestBefore) const;

    RemoteConnection* connection_;
    std::string fullName_;
    std::string sqlName_;
    std::vector<Column> columns_;
    std::optional<std::size_t> keyColumn_;

    std::int32_t rowCount_ = 0;
    bool allRowsFetched_ = false;
    std::vector<ServerValue> rowKeys_;
    OwnedStatement listing_;  ///< Of the keys; without a key, of the rows themselves.
    OwnedStatement byKey_;
};

}  // namespace tabrix
