// The entry points by which the table library reaches any database that has an ODBC driver.
#include <memory>
#include <utility>

#include "platform/text.h"
#include "tables/odbc/odbc_connection.h"

using namespace tabrix;
using odbc::Connection;
using odbc::Handle;
using odbc::Statement;

// Puts LU_EXPORT in front of each entry in the shared list and declares it before its definition.
// The definitions below don't repeat LU_EXPORT, so their signatures must stay equal to those in
// the list.
#define LU_DECLARE(Result, name, parameters) LU_EXPORT Result name parameters;
LU_SERVER_ENTRIES(LU_DECLARE)
#undef LU_DECLARE

namespace {

// The record's `own` must hold the Handle that SrvInit made. It is followed without a test for
// null, so this can't be used before SrvInit or after SrvUnloadDriver.
Handle& environmentOf(ServerDriver* driver) {
    return *static_cast<Handle*>(driver->own);
}

// Needs the Connection that SrvConnect stored. `answer` therefore tests `own` for null before it
// comes here.
Connection& connectionOf(ServerConnection* server) {
    return *static_cast<Connection*>(server->own);
}

// Needs a Statement stored by SrvExecute or SrvPrepare and not yet dropped by SrvClose.
Statement& statementOf(ServerStatement* statement) {
    return *static_cast<Statement*>(statement->own);
}

/// The frame of every entry: clears the record's error, and sets it from whatever `work` throws.
template <class Record, class Result, class Work>
Result answer(Record* record, Result failed, Work work) noexcept {
    // Cleared before the work, so that an error seen afterwards belongs to this call and not to an
    // earlier one.
    record->error.code = 0;
    record->error.firstText[0] = record->error.secondText[0] = '\0';
    try {
        return work();
    } catch (const odbc::Failure& failure) {
        // Copies only the ServerError part. `connectionLost` has no place in the record and is
        // read from the caught failure below.
        record->error = failure;
        // Only a record with a `shareable` member goes this way. For a ServerDriver the block is
        // dropped at compile time, as `connectionOf` couldn't take it.
        if constexpr (requires { record->shareable; }) {
            // The SQLSTATE is judged first, and the driver is asked only when that shows no loss.
            // `own` is null while SrvConnect is still failing on a new record, and then there is
            // no connection to ask.
            if (failure.connectionLost || (record->own != nullptr && connectionOf(record).isDead()))
                record->shareable = false;
        }
    } catch (const std::exception& failure) {
        // Catches what the library itself throws, such as std::bad_alloc. Work must throw nothing
        // beyond these two kinds, since `noexcept` would end the program.
        record->error.code = ServerError::failed;
        platform::copyText(record->error.firstText, failure.what());
    }
    return failed;
}

// For work that has no result of its own: true when it ran to its end, false when it threw.
template <class Record, class Work>
bool attempt(Record* record, Work work) noexcept {
    return answer(record, false, [&] {
        work();
        return true;
    });
}

// Errors go to the connection's record, not to the statement's. The new Statement belongs to the
// unique_ptr until `start` has succeeded, so a refused SQL text frees its handle and leaves
// `statement->own` as it was.
bool startStatement(ServerConnection* server, ServerStatement* statement, void (Statement::*start)(const char*),
                    const char* sql) {
    return attempt(server, [&] {
        auto started = std::make_unique<Statement>(connectionOf(server).handle());
        (*started.*start)(sql);
        statement->own = started.release();
    });
}

}  // namespace

bool SrvInit(ServerDriver* driver) {
    return attempt(driver, [&] { driver->own = new Handle; });
}

// The pointer is emptied before the delete, so a second call deletes null and does nothing.
// Connections must be gone by then, because ODBC doesn't free an environment that still has some.
bool SrvUnloadDriver(ServerDriver* driver) {
    return attempt(driver, [&] { delete static_cast<Handle*>(std::exchange(driver->own, nullptr)); });
}

bool SrvSources(ServerDriver* driver, NameReceiver receiver) {
    return attempt(driver, [&] { odbc::listSources(environmentOf(driver), receiver); });
}

// Failures are told in the server's record, though the environment comes from the driver's. `own`
// and `shareable` are set last: if connecting or describing throws, the unique_ptr closes the
// connection and neither is touched.
bool SrvConnect(ServerDriver* driver, ServerConnection* server, const char* connectText) {
    return attempt(server, [&] {
        auto connection = std::make_unique<Connection>(environmentOf(driver), connectText);
        connection->describe(*server);
        server->own = connection.release();
        server->shareable = true;
    });
}

// Sharing ends first, whatever follows. Deleting the Connection rolls back what is uncommitted, so
// a caller must commit before this.
bool SrvDisconnect(ServerConnection* server) {
    server->shareable = false;
    return attempt(server, [&] { delete static_cast<Connection*>(std::exchange(server->own, nullptr)); });
}

// Asks the statement's handle when there is a statement, else the connection's. `attempt` clears
// the old error first, so the result is 0 when the driver has nothing to tell.
int SrvDBError(ServerConnection* server, ServerStatement* statement) {
    attempt(server, [&] {
        server->error =
            (statement != nullptr ? statementOf(statement).handle() : connectionOf(server).handle()).lastFailure();
    });
    return server->error.code;
}

// The option number goes to ODBC unchanged. `*value` is written only on success.
bool SrvGetConnectOption(ServerConnection* server, int option, std::uint32_t* value) {
    return attempt(server, [&] { *value = connectionOf(server).option(option); });
}

bool SrvSetConnectOption(ServerConnection* server, int option, std::uint32_t value) {
    return attempt(server, [&] { connectionOf(server).setOption(option, value); });
}

bool SrvBeginTransaction(ServerConnection* server) {
    return attempt(server, [&] { connectionOf(server).beginTransaction(); });
}

bool SrvCommit(ServerConnection* server) {
    return attempt(server, [&] { connectionOf(server).endTransaction(true); });
}

bool SrvRollback(ServerConnection* server) {
    return attempt(server, [&] { connectionOf(server).endTransaction(false); });
}

bool SrvIterateQualifiers(ServerConnection* server, NameReceiver receiver) {
    return attempt(server, [&] { connectionOf(server).listQualifiers(receiver); });
}

bool SrvIterateOwners(ServerConnection* server, NameReceiver receiver) {
    return attempt(server, [&] { connectionOf(server).listOwners(receiver); });
}

// An empty owner lists the tables of any owner. It can't be null, because it becomes a
// std::string.
bool SrvIterateTables(ServerConnection* server, const char* owner, NameReceiver receiver) {
    return attempt(server, [&] { connectionOf(server).listTables(owner, receiver); });
}

bool SrvIterateColumns(ServerConnection* server, const char* owner, const char* table, NameReceiver receiver) {
    return attempt(server, [&] { connectionOf(server).listColumns(owner, table, receiver); });
}

// The schema is that of the statement's first column, so the statement must have a result with
// columns when the server uses owners; otherwise it isn't touched. Without a schema, `owner` isn't
// called and the key is looked up under any owner.
bool SrvTableInfo(ServerConnection* server, ServerStatement* statement, const char* table, NameReceiver owner,
                  NameReceiver keyColumns) {
    return attempt(server, [&] {
        const std::string schema =
            server->usesOwners ? statementOf(statement).textAttribute(1, SQL_DESC_SCHEMA_NAME) : "";
        if (!schema.empty()) owner.receive(owner.context, schema.c_str());
        connectionOf(server).listKeyColumns(schema, table, keyColumns);
    });
}

bool SrvExecute(ServerConnection* server, ServerStatement* statement, const char* sql) {
    return startStatement(server, statement, &Statement::execute, sql);
}

bool SrvPrepare(ServerConnection* server, ServerStatement* statement, const char* sql) {
    return startStatement(server, statement, &Statement::prepare, sql);
}

// The value is copied into the statement, so the caller's binding and buffer may go once this
// returns.
bool SrvBindParm(ServerConnection* server, ServerStatement* statement, int parameter,
                 const RemoteColumnBinding* value) {
    return attempt(server, [&] { statementOf(statement).bindParameter(parameter, *value); });
}

bool SrvExecutePrep(ServerConnection* server, ServerStatement* statement, std::int64_t* rowsChanged) {
    return attempt(server, [&] { *rowsChanged = statementOf(statement).executePrepared(); });
}

// Without `drop` only the cursor closes, and a prepared statement can be executed again. With it
// the Statement is deleted and its pointer emptied.
bool SrvClose(ServerConnection* server, ServerStatement* statement, bool drop) {
    return attempt(server, [&] {
        if (!drop) return statementOf(statement).closeCursor();
        delete static_cast<Statement*>(std::exchange(statement->own, nullptr));
    });
}

// 0 is a true answer, for a statement that gives no rows; -1 is the failure.
int SrvNumColumns(ServerConnection* server, ServerStatement* statement) {
    return answer(server, -1, [&] { return statementOf(statement).columnCount(); });
}

// The text lies in the statement's last description. Asking for the type, width, precision or
// scale of a column describes again and overwrites it, so the caller must copy it first.
const char* SrvColumnAlias(ServerConnection* server, ServerStatement* statement, int column) {
    return answer(server, "", [&] { return statementOf(statement).describe(column).alias.c_str(); });
}

// The text lasts until the next attribute text is asked of this statement, which SrvTableInfo does
// too.
const char* SrvColumnName(ServerConnection* server, ServerStatement* statement, int column) {
    return answer(server, "",
                  [&] { return statementOf(statement).textAttribute(column, SQL_DESC_BASE_COLUMN_NAME).c_str(); });
}

ServerType SrvColumnType(ServerConnection* server, ServerStatement* statement, int column) {
    return answer(server, ServerType::Unsupported, [&] { return statementOf(statement).describe(column).type; });
}

// 0 stands for a size too large for an int, and -1 for a failure.
int SrvColumnWidth(ServerConnection* server, ServerStatement* statement, int column) {
    return answer(server, -1, [&] { return statementOf(statement).describe(column).size; });
}

// ODBC gives one size for a column, which for decimal types is the number of digits, so both
// entries share it.
int SrvColumnPrecision(ServerConnection* server, ServerStatement* statement, int column) {
    return SrvColumnWidth(server, statement, column);
}

int SrvColumnScale(ServerConnection* server, ServerStatement* statement, int column) {
    return answer(server, -1, [&] { return statementOf(statement).describe(column).scale; });
}

// False for a read-only column and for a failure alike; only the error code tells them apart.
bool SrvColumnEditable(ServerConnection* server, ServerStatement* statement, int column) {
    return answer(server, false, [&] { return statementOf(statement).isEditable(column); });
}

// The driver writes texts and bytes straight into the binding's buffer at later fetches, so that
// buffer must stay in place until then.
bool SrvBindColumn(ServerConnection* server, ServerStatement* statement, int column, RemoteColumnBinding* binding) {
    return attempt(server, [&] { statementOf(statement).bindColumn(column, *binding); });
}

// `bindings` needs one element for each column of the result, in order, with the types given to
// SrvBindColumn.
bool SrvFetch(ServerConnection* server, ServerStatement* statement, RemoteColumnBinding* bindings,
              std::int32_t direction) {
    return answer(server, false, [&] {
        const bool fetched = statementOf(statement).fetch(bindings, direction);
        // Reaching the end throws nothing, so the code is set here by hand. It lets the caller
        // tell the end of the rows from a failed fetch.
        if (!fetched) server->error.code = ServerError::noRow;
        return fetched;
    });
}

bool SrvColumnValue(ServerConnection* server, ServerStatement* statement, int column, RemoteColumnBinding* binding) {
    return attempt(server, [&] { statementOf(statement).getValue(column, *binding); });
}
