#pragma once

#include <memory>
#include <span>
#include <string>
#include <vector>

#include "platform/door.h"
#include "tables/records/databases/remote/remote_connection.h"
#include "tables/records/databases/remote/server_value.h"
#include "tables/records/table_data.h"

// SQL statements on a connection. A statement belongs to its connection until it is released. Failures throw
// `TableError`: the server's own, 961 for a connection that has ended, 962 for a statement that has.

namespace tabrix LU_DOOR {

/// The rows of a result, copied into data of our own.
struct CacheTable {
    std::string path{};  ///< Of a native data file; empty for rows in memory.
    FieldList fields{};
    TableData data{};
};

struct RemoteStatement : ServerStatement {
    /// The statement's number: the lowest from 1 that no other had when it was made.
    int number = 0;
    /// The columns of its result; empty for a statement that gives no rows.
    std::vector<ServerColumn> columns;
    std::vector<RemoteColumnBinding> bindings;
    std::vector<std::string> buffers;

    // Where fetched rows go besides the bindings: all at once into a cache table, or each into the values of one field
    // for each column.
    std::unique_ptr<CacheTable> cache;
    FieldList* destination = nullptr;

    /// A value of the row that was fetched last.
    ServerValue value(int column) const { return ServerValue::fetchedInto(bindings.at(column - 1)); }
};

/// Refuses a connection that has ended.
void requireConnected(const RemoteConnection* connection);

/// Runs an SQL statement and keeps it for its rows.
RemoteStatement* ExecuteRemoteStatement(RemoteConnection* connection, const std::string& sql);
/// A statement with "?" for values, which `executePrepared` runs as often as needed.
RemoteStatement* prepareRemoteStatement(RemoteConnection* connection, const std::string& sql);
/// Runs a prepared statement. Gives the number of rows changed, negative when the driver can't tell.
std::int64_t executePrepared(RemoteConnection* connection, RemoteStatement* statement,
                             std::span<const ServerValue> values);

/// Gives up the rows that are left, and keeps the statement.
void CloseRemoteCursor(RemoteConnection* connection, RemoteStatement* statement);
/// Ends a statement and frees it. After a failure it stays.
void ReleaseRemoteStatement(RemoteConnection* connection, RemoteStatement* statement);

/// Fetches one row; false when there is no such row. With a cache table it creates that, fills it with all rows that
/// are left, and answers false.
bool FetchRemoteRows(RemoteConnection* connection, RemoteStatement* statement, std::int32_t direction = FetchNext);
/// A column of the row that was fetched last. A long Decimal stays a Float in a Float, a DateTime a Date in a Date;
/// else the value takes the column's kind.
void GetRemoteColumnValue(RemoteConnection* connection, RemoteStatement* statement, TableValue* value, int column);

/// Releases a statement at the end of its scope, without a word if that fails.
struct StatementReleaser {
    RemoteConnection* connection = nullptr;
    void operator()(RemoteStatement* statement) const;
};
using OwnedStatement = std::unique_ptr<RemoteStatement, StatementReleaser>;

inline OwnedStatement executeOwned(RemoteConnection* connection, const std::string& sql) {
    return {ExecuteRemoteStatement(connection, sql), {connection}};
}

inline OwnedStatement prepareOwned(RemoteConnection* connection, const std::string& sql) {
    return {prepareRemoteStatement(connection, sql), {connection}};
}

}  // namespace tabrix
