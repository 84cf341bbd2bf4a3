/*
 * Runs SQL through the entry points of a connection's driver and brings the results back as field
 * values. A statement is started, its result columns are bound to buffers that it owns, and each
 * fetch overwrites those buffers, from which a field list, a cache table or a single value is then
 * filled. Direct execution binds at once, while a prepared statement binds when it is first run.
 * The public calls check that the connection still exists and, where they are given a statement,
 * that the connection still owns it.
 */
#include "tables/records/databases/remote/remote_statement.h"

#include <algorithm>
#include <set>

#include "platform/text.h"
#include "tables/errors/cleanup.h"
#include "tables/errors/message_table.h"
#include "tables/table_error.h"

namespace tabrix {
namespace {

constexpr int noColumnsMessage = 3700;
constexpr int fetchNoteMessage = 1580;
constexpr std::string_view serverThatFetchesForwards = "ORDAVEX/ORACLE";
/// Bytes that are fetched of one value; a character of UTF-8 takes up to four.
constexpr std::int64_t longestValue = 16383;
constexpr std::int64_t longestCharacter = 4;

// The statement's address is only compared with those the connection owns, so a pointer to a
// released one is refused without being followed. The connection comes first because its list is
// read next.
void requireAlive(const RemoteConnection* connection, const RemoteStatement* statement) {
    requireConnected(connection);
    const auto isIt = [&](const auto& each) { return each.get() == statement; };
    require(std::ranges::any_of(connection->statements, isIt), error::unknownStatement);
}

// Numbers are unique across all connections, and a released one is free again: with 1, 2 and 4 in
// use the next is 3.
int freeStatementNumber() {
    std::set<int> used;
    for (const auto& connection : remoteConnections()) {
        for (const auto& statement : connection->statements) used.insert(statement->number);
    }
    int number = 1;
    while (used.contains(number)) ++number;
    return number;
}

/// `start` is the entry that executes or prepares.
RemoteStatement* startStatement(RemoteConnection* connection,
                                decltype(ServerEntries::SrvExecute) ServerEntries::* start, const std::string& sql) {
    requireConnected(connection);
    auto statement = std::make_unique<RemoteStatement>();
    statement->number = freeStatementNumber();
    // The statement joins the connection only once the driver has accepted it; after a failure the
    // local pointer frees it, and the connection's list is unchanged.
    requireServer((connection->entries->*start)(connection, statement.get(), sql.c_str()), connection->error);
    return connection->statements.emplace_back(std::move(statement)).get();
}

// A Char of width 10 counts as 255 characters, so 1020 bytes and one more; one of width 5000 would
// need 20000 and is cut to 16383 and one more. Types that are neither text nor bytes get an empty
// buffer.
std::size_t bufferSizeFor(const ServerColumn& column) {
    // Some servers don't hold a text to the width of its column, and a key must come whole.
    constexpr std::int64_t leastWidth = 255;
    const std::int64_t bytes = std::max<std::int64_t>(column.width, leastWidth) * longestCharacter;
    if (column.type == ServerType::Bytes) return longestValue;
    return column.type == ServerType::Char || column.type == ServerType::LongText ? std::min(bytes, longestValue) + 1
                                                                                  : 0;
}

void bindColumns(RemoteConnection& connection, RemoteStatement& statement) {
    const ServerEntries& driver = *connection.entries;
    const int count = driver.SrvNumColumns(&connection, &statement);
    requireServer(count >= 0, connection.error);
    // All three lists get their full size before the first column is bound, because the driver is
    // given addresses inside them. Resizing them later would leave those addresses dangling. A
    // count of 0 leaves them empty, which marks a statement without rows.
    statement.columns.resize(count);
    statement.bindings.resize(count);
    statement.buffers.resize(count);
    for (int number = 1; number <= count; ++number) {
        const auto ask = [&](auto entry) { return entry(&connection, &statement, number); };
        ServerColumn& column = statement.columns[number - 1];
        column = {ask(driver.SrvColumnAlias), ask(driver.SrvColumnName),      ask(driver.SrvColumnType),
                  ask(driver.SrvColumnWidth), ask(driver.SrvColumnPrecision), ask(driver.SrvColumnScale)};
        requireServer(column.width >= 0, connection.error);
        // The column keeps its place with an unbound entry, so that the numbers of later columns
        // still fit. It raises an error only when its value is asked for or the rows are stored.
        if (column.type == ServerType::Unsupported) continue;

        std::string& buffer = statement.buffers[number - 1];
        buffer.resize(bufferSizeFor(column));
        RemoteColumnBinding& binding = statement.bindings[number - 1];
        binding = {
            .type = column.type, .buffer = buffer.data(), .bufferSize = static_cast<std::int32_t>(buffer.size())};
        requireServer(driver.SrvBindColumn(&connection, &statement, number, &binding), connection.error);
    }
}

void requireSupported(const ServerColumn& column) {
    require(column.type != ServerType::Unsupported, error::unsupportedColumnType, column.alias);
}

const char* directionNote(std::int32_t direction) {
    switch (direction) {
        case FetchLast: return ":Fetch Last. ";
        case FetchFirst: return ":Fetch First. ";
        case FetchPrevious: return ":Fetch Previous. ";
        default: return ":Fetch n. ";
    }
}

// False means just that there is no such row; any other failure throws, so callers may loop until
// false without looking at the error.
bool fetchRow(RemoteConnection& connection, RemoteStatement& statement, std::int32_t direction) {
    const bool fetched = connection.entries->SrvFetch(&connection, &statement, statement.bindings.data(), direction);
    ServerError& failure = connection.error;
    if (fetched || failure.code == ServerError::noRow) return fetched;
    // A server of this name gets a hint added to its message when the fetch was anything but
    // FetchNext. The text is changed in the connection's own error, which is then thrown.
    if (failure.code != ServerError::stopped && direction != FetchNext &&
        platform::equalsNoCase(connection.dbmsName, serverThatFetchesForwards)) {
        platform::copyText(failure.firstText, std::string(failure.firstText) + directionNote(direction) +
                                                  GetMessageText(fetchNoteMessage));
    }
    requireServer(false, failure);
    return false;
}

void storeRow(const RemoteStatement& statement, FieldList& fields) {
    // Fields beyond the columns keep their values, and columns beyond the fields are passed over,
    // even unsupported ones.
    for (std::size_t index = 0; index < std::min(fields.size(), statement.columns.size()); ++index) {
        requireSupported(statement.columns[index]);
        ServerValue::fetchedInto(statement.bindings[index]).storeIn(fields[index], CurrentCharset());
    }
}

void createCacheTable(const RemoteStatement& statement, CacheTable& cache) {
    cache.fields.clear();
    for (const ServerColumn& column : statement.columns) {
        requireSupported(column);
        const std::string& name = column.alias.empty() ? column.name : column.alias;
        cache.fields.emplace_back(fieldForServerColumn(column)).name = nearestCharsetText(name, CurrentCharset());
    }
    // The cache may still hold the rows of an earlier fetch, so its data is closed before it is
    // created anew.
    CloseTableData(cache.data);
    cache.data.type = cache.path.empty() ? TableDataType::Memory : TableDataType::Native;
    CreateTableData(cache.data, cache.path, cache.fields);
}

/// The rows that came before a failure stay.
void fillCacheTable(RemoteConnection& connection, RemoteStatement& statement, CacheTable& cache) {
    createCacheTable(statement, cache);
    DataAccess access(cache.data, AccessMode::Update);
    while (fetchRow(connection, statement, FetchNext)) {
        storeRow(statement, cache.fields);
        InsertDataRecord(cache.data, cache.fields);
    }
    access.end();
}

}  // namespace

void requireConnected(const RemoteConnection* connection) {
    require(isRemoteConnection(connection), error::unknownConnection);
}

RemoteStatement* ExecuteRemoteStatement(RemoteConnection* connection, const std::string& sql) {
    // Owned for the moment, so that a failure to bind releases the statement. Afterwards release()
    // gives the caller a plain pointer, and the connection remains the owner.
    OwnedStatement statement(startStatement(connection, &ServerEntries::SrvExecute, sql), {connection});
    bindColumns(*connection, *statement);
    return statement.release();
}

RemoteStatement* prepareRemoteStatement(RemoteConnection* connection, const std::string& sql) {
    return startStatement(connection, &ServerEntries::SrvPrepare, sql);
}

std::int64_t executePrepared(RemoteConnection* connection, RemoteStatement* statement,
                             std::span<const ServerValue> values) {
    // The rows of the previous run must be given up before the statement runs again. This call
    // also checks the connection and the statement, so it has to stay ahead of their first use.
    CloseRemoteCursor(connection, statement);
    const ServerEntries& driver = *connection->entries;
    int number = 0;
    // Values go to the question marks in order, the first as number 1.
    for (const ServerValue& value : values) {
        const RemoteColumnBinding parameter = value.asParameter();
        requireServer(driver.SrvBindParm(connection, statement, ++number, &parameter), connection->error);
    }
    std::int64_t changed = 0;
    requireServer(driver.SrvExecutePrep(connection, statement, &changed), connection->error);
    // Columns are known only after the first run. Later runs reuse the same bindings and buffers;
    // a statement without a result has none and is simply asked again.
    if (statement->bindings.empty()) bindColumns(*connection, *statement);
    return changed;
}

void CloseRemoteCursor(RemoteConnection* connection, RemoteStatement* statement) {
    requireAlive(connection, statement);
    requireServer(connection->entries->SrvClose(connection, statement, false), connection->error);
}

void ReleaseRemoteStatement(RemoteConnection* connection, RemoteStatement* statement) {
    requireAlive(connection, statement);
    // The driver lets go first, as the next line destroys the statement with the buffers bound to
    // it. If this throws, the statement stays in the list and can be released again.
    requireServer(connection->entries->SrvClose(connection, statement, true), connection->error);
    std::erase_if(connection->statements, [&](const auto& each) { return each.get() == statement; });
}

bool FetchRemoteRows(RemoteConnection* connection, RemoteStatement* statement, std::int32_t direction) {
    requireAlive(connection, statement);
    if (statement->bindings.empty()) return false;
    // The direction plays no part here: the cache takes the rows from the current place onwards,
    // and the false that follows is no sign of failure.
    if (statement->cache) {
        fillCacheTable(*connection, *statement, *statement->cache);
        return false;
    }
    if (!fetchRow(*connection, *statement, direction)) return false;
    if (statement->destination != nullptr) storeRow(*statement, *statement->destination);
    return true;
}

void GetRemoteColumnValue(RemoteConnection* connection, RemoteStatement* statement, TableValue* value, int column) {
    requireAlive(connection, statement);
    // With three columns, 1 to 3 pass while 0 and 4 throw; a statement without rows has no
    // bindings, so each number throws. A null value gets this check and nothing more.
    if (column < 1 || column > std::ssize(statement->bindings)) {
        platform::copyText(connection->error.firstText, GetMessageText(noColumnsMessage));
        throw TableError(error::noResultColumns, connection->error.firstText);
    }
    if (value == nullptr) return;
    const ServerColumn& described = statement->columns[column - 1];
    requireSupported(described);

    const TableValue fetched = statement->value(column).asTableValue(CurrentCharset());
    // The kind that the value had on entry matters in these two cases only. A Date given a
    // DateTime stays a Date, but an Integer given a DateTime becomes a DateTime.
    const bool keepsKind =
        (value->kind == FieldType::Float && fieldForServerColumn(described).type == FieldType::Float) ||
        (value->kind == FieldType::Date && fetched.kind == FieldType::DateTime);
    *value = convertedValue(fetched, keepsKind ? value->kind : fetched.kind);
}

void StatementReleaser::operator()(RemoteStatement* statement) const {
    // This runs in the destructor of a unique_ptr, where an exception that got out would end the
    // program.
    attempt([&] { ReleaseRemoteStatement(connection, statement); });
}

}  // namespace tabrix
