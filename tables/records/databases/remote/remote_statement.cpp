#include "tables/records/databases/remote/remote_statement.h"

#include <algorithm>
#include <set>

#include "platform/text.h"
#include "tables/errors/error_list.h"
#include "tables/errors/export_frame.h"
#include "tables/errors/message_table.h"

namespace tabrix {
namespace {

constexpr int noColumnsMessage = 3700;
constexpr int fetchNoteMessage = 1580;
constexpr std::string_view serverThatFetchesForwards = "ORDAVEX/ORACLE";
/// Bytes that are fetched of one value; a character of UTF-8 takes up to four.
constexpr std::int64_t longestValue = 16383;
constexpr std::int64_t longestCharacter = 4;

bool isConnected(const RemoteConnection* connection) {
    if (!isRemoteConnection(connection)) PushError(error::unknownConnection);
    return isRemoteConnection(connection);
}

bool isAlive(const RemoteConnection* connection, const RemoteStatement* statement) {
    if (!isConnected(connection)) return false;
    const bool listed =
        std::ranges::any_of(connection->statements, [&](const auto& each) { return each.get() == statement; });
    if (!listed) PushError(error::unknownStatement);
    return listed;
}

bool reported(const RemoteConnection& connection, bool succeeded) {
    if (!succeeded) pushServerError(connection.error);
    return succeeded;
}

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
    if (!isConnected(connection)) return nullptr;
    auto statement = std::make_unique<RemoteStatement>();
    statement->number = freeStatementNumber();
    if (!reported(*connection, (connection->entries->*start)(connection, statement.get(), sql.c_str()))) return nullptr;
    return connection->statements.emplace_back(std::move(statement)).get();
}

std::size_t bufferSizeFor(const ServerColumn& column) {
    // Some servers don't hold a text to the width of its column, and a key must come whole.
    constexpr std::int64_t leastWidth = 255;
    const std::int64_t bytes = std::max<std::int64_t>(column.width, leastWidth) * longestCharacter;
    if (column.type == ServerType::Bytes) return longestValue;
    return column.type == ServerType::Char || column.type == ServerType::LongText ? std::min(bytes, longestValue) + 1
                                                                                  : 0;
}

bool bindColumns(RemoteConnection& connection, RemoteStatement& statement) {
    const ServerEntries& driver = *connection.entries;
    const int count = driver.SrvNumColumns(&connection, &statement);
    if (!reported(connection, count >= 0)) return false;
    statement.columns.resize(count);
    statement.bindings.resize(count);
    statement.buffers.resize(count);
    for (int number = 1; number <= count; ++number) {
        const auto ask = [&](auto entry) { return entry(&connection, &statement, number); };
        ServerColumn& column = statement.columns[number - 1];
        column = {ask(driver.SrvColumnAlias), ask(driver.SrvColumnName),      ask(driver.SrvColumnType),
                  ask(driver.SrvColumnWidth), ask(driver.SrvColumnPrecision), ask(driver.SrvColumnScale)};
        if (!reported(connection, column.width >= 0)) return false;
        if (column.type == ServerType::Unsupported) continue;

        std::string& buffer = statement.buffers[number - 1];
        buffer.resize(bufferSizeFor(column));
        RemoteColumnBinding& binding = statement.bindings[number - 1];
        binding = {
            .type = column.type, .buffer = buffer.data(), .bufferSize = static_cast<std::int32_t>(buffer.size())};
        if (!reported(connection, driver.SrvBindColumn(&connection, &statement, number, &binding))) return false;
    }
    return true;
}

bool isSupported(const ServerColumn& column) {
    if (column.type == ServerType::Unsupported) PushError(error::unsupportedColumnType, column.alias);
    return column.type != ServerType::Unsupported;
}

const char* directionNote(std::int32_t direction) {
    switch (direction) {
        case FetchLast: return ":Fetch Last. ";
        case FetchFirst: return ":Fetch First. ";
        case FetchPrevious: return ":Fetch Previous. ";
        default: return ":Fetch n. ";
    }
}

bool fetchRow(RemoteConnection& connection, RemoteStatement& statement, std::int32_t direction) {
    const bool fetched = connection.entries->SrvFetch(&connection, &statement, statement.bindings.data(), direction);
    ServerError& failure = connection.error;
    statement.atEnd = !fetched && failure.code == ServerError::noRow;
    if (fetched || statement.atEnd) return true;
    if (failure.code != ServerError::stopped && direction != FetchNext &&
        platform::equalsNoCase(connection.dbmsName, serverThatFetchesForwards)) {
        platform::copyText(failure.firstText, std::string(failure.firstText) + directionNote(direction) +
                                                  GetMessageText(fetchNoteMessage));
    }
    return reported(connection, false);
}

bool storeRow(const RemoteStatement& statement, FieldList& fields) {
    for (std::size_t index = 0; index < std::min(fields.size(), statement.columns.size()); ++index) {
        const ServerValue value = ServerValue::fetchedInto(statement.bindings[index]);
        if (!isSupported(statement.columns[index]) || !value.storeIn(fields[index], CurrentCharset())) return false;
    }
    return true;
}

bool createCacheTable(const RemoteStatement& statement, CacheTable& cache) {
    if (!std::ranges::all_of(statement.columns, isSupported)) return false;
    cache.fields.clear();
    for (const ServerColumn& column : statement.columns) {
        const std::string& name = column.alias.empty() ? column.name : column.alias;
        cache.fields.emplace_back(fieldForServerColumn(column)).name = nearestCharsetText(name, CurrentCharset());
    }
    CloseTableData(cache.data);
    cache.data.type = cache.path.empty() ? TableDataType::Memory : TableDataType::Native;
    return CreateTableData(cache.data, cache.path, cache.fields);
}

/// The rows that came before a failure stay.
bool fillCacheTable(RemoteConnection& connection, RemoteStatement& statement, CacheTable& cache) {
    if (!createCacheTable(statement, cache)) return false;
    DataAccess access(cache.data, AccessMode::Update);
    if (!access) return false;
    while (fetchRow(connection, statement, FetchNext)) {
        if (statement.atEnd) return access.end();
        if (!storeRow(statement, cache.fields) || !InsertDataRecord(cache.data, cache.fields)) break;
    }
    return false;
}

}  // namespace

RemoteStatement* ExecuteRemoteStatement(RemoteConnection* connection, const std::string& sql) {
    OwnedStatement statement(startStatement(connection, &ServerEntries::SrvExecute, sql), {connection});
    return statement && bindColumns(*connection, *statement) ? statement.release() : nullptr;
}

RemoteStatement* prepareRemoteStatement(RemoteConnection* connection, const std::string& sql) {
    return startStatement(connection, &ServerEntries::SrvPrepare, sql);
}

std::optional<std::int64_t> executePrepared(RemoteConnection* connection, RemoteStatement* statement,
                                            std::span<const ServerValue> values) {
    if (!CloseRemoteCursor(connection, statement)) return std::nullopt;
    const ServerEntries& driver = *connection->entries;
    int number = 0;
    for (const ServerValue& value : values) {
        const RemoteColumnBinding parameter = value.asParameter();
        if (!reported(*connection, driver.SrvBindParm(connection, statement, ++number, &parameter)))
            return std::nullopt;
    }
    std::int64_t changed = 0;
    if (!reported(*connection, driver.SrvExecutePrep(connection, statement, &changed))) return std::nullopt;
    statement->atEnd = false;
    return !statement->bindings.empty() || bindColumns(*connection, *statement) ? std::optional(changed) : std::nullopt;
}

bool CloseRemoteCursor(RemoteConnection* connection, RemoteStatement* statement) {
    return isAlive(connection, statement) &&
           reported(*connection, connection->entries->SrvClose(connection, statement, false));
}

bool ReleaseRemoteStatement(RemoteConnection* connection, RemoteStatement* statement) {
    if (!isAlive(connection, statement) ||
        !reported(*connection, connection->entries->SrvClose(connection, statement, true)))
        return false;
    std::erase_if(connection->statements, [&](const auto& each) { return each.get() == statement; });
    return true;
}

bool FetchRemoteRows(RemoteConnection* connection, RemoteStatement* statement, std::int32_t direction) {
    if (!isAlive(connection, statement)) return false;
    if (statement->bindings.empty()) {
        statement->atEnd = true;
        return true;
    }
    if (statement->cache) return fillCacheTable(*connection, *statement, *statement->cache);
    if (!fetchRow(*connection, *statement, direction)) return false;
    return statement->atEnd || statement->destination == nullptr || storeRow(*statement, *statement->destination);
}

bool GetRemoteColumnValue(RemoteConnection* connection, RemoteStatement* statement, TableValue* value, int column) {
    if (!isAlive(connection, statement)) return false;
    if (column < 1 || column > std::ssize(statement->bindings)) {
        platform::copyText(connection->error.firstText, GetMessageText(noColumnsMessage));
        PushError(error::noResultColumns, connection->error.firstText);
        return false;
    }
    if (value == nullptr) return true;
    const ServerColumn& described = statement->columns[column - 1];
    if (!isSupported(described)) return false;

    const TableValue fetched = statement->value(column).asTableValue(CurrentCharset());
    const bool keepsKind =
        (value->kind == FieldType::Float && fieldForServerColumn(described).type == FieldType::Float) ||
        (value->kind == FieldType::Date && fetched.kind == FieldType::DateTime);
    if (keepsKind) return AssignValue(*value, fetched);
    *value = fetched;
    return true;
}

void StatementReleaser::operator()(RemoteStatement* statement) const {
    runQuietly([&] { ReleaseRemoteStatement(connection, statement); });
}

}  // namespace tabrix
