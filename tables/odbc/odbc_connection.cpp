/*
 * Carries out connecting, options, transactions and catalogue queries through ODBC's C calls.
 * Results that matter go through the handle's `check`, which throws, while questions about a
 * server's abilities fall back to a default when the driver can't answer. Each catalogue list runs
 * on a short-lived Statement, which passes one column of the result to the receiver and is freed
 * on return. Transactions rest on the autocommit attribute: off from beginning to end, on
 * otherwise.
 */
#include "tables/odbc/odbc_connection.h"

#include "platform/numbers.h"
#include "platform/text.h"

namespace odbc {
namespace {

/// The columns in which catalogue functions give their names.
enum NameColumn { QualifierColumn = 1, OwnerColumn, TableColumn, ColumnColumn };

/// To a catalogue function, null means any.
SQLCHAR* textOrNull(const std::string& text) {
    // The pointer leads into `text`, so a temporary given here lasts just to the end of the full
    // call expression, which is long enough for ODBC to read it.
    return text.empty() ? nullptr : sqlText(text.c_str());
}

// The result isn't checked: a driver that doesn't know the subject leaves 0, which means no usage
// bits. `Number` must have the width that ODBC defines for the subject.
template <class Number>
Number numberInfo(const Handle& connection, SQLUSMALLINT subject) {
    Number number = 0;
    SQLGetInfo(connection, subject, &number, sizeof number, nullptr);
    return number;
}

}  // namespace

// `check` gives false at SQL_NO_DATA and so ends the loop. The name's buffer is reused for each
// source, so a receiver must copy what it keeps.
void listSources(const Handle& environment, NameReceiver receiver) {
    char name[256] = {};
    char description[1024] = {};
    SQLSMALLINT lengths[2] = {};
    for (SQLUSMALLINT step = SQL_FETCH_FIRST;
         environment.check(SQLDataSources(environment, step, sqlText(name), sizeof name, &lengths[0],
                                          sqlText(description), sizeof description, &lengths[1]));
         step = SQL_FETCH_NEXT) {
        receiver.receive(receiver.context, name);
    }
}

// If connecting throws, the destructor below doesn't run, but `handle_` is already built and frees
// itself.
Connection::Connection(const Handle& environment, const char* connectText) : handle_(SQL_HANDLE_DBC, environment) {
    handle_.check(
        SQLDriverConnect(handle_, nullptr, sqlText(connectText), SQL_NTS, nullptr, 0, nullptr, SQL_DRIVER_NOPROMPT));
}

// The rollback comes first because ODBC refuses to disconnect while a transaction is open. The
// handle is freed after this body, as a member.
Connection::~Connection() {
    SQLEndTran(SQL_HANDLE_DBC, handle_, SQL_ROLLBACK);
    SQLDisconnect(handle_);
}

void Connection::describe(tabrix::ServerConnection& server) const {
    server.usesQualifiers = (numberInfo<SQLUINTEGER>(handle_, SQL_CATALOG_USAGE) & SQL_CU_DML_STATEMENTS) != 0;
    // An unanswered question gives 0, which differs from SQL_CL_END, so the qualifier is then
    // taken to come first.
    server.qualifierFirst = numberInfo<SQLUSMALLINT>(handle_, SQL_CATALOG_LOCATION) != SQL_CL_END;
    server.usesOwners = (numberInfo<SQLUINTEGER>(handle_, SQL_SCHEMA_USAGE) & SQL_SU_DML_STATEMENTS) != 0;
    platform::copyText(server.qualifierSeparator, textInfo(SQL_CATALOG_NAME_SEPARATOR));
    // A server that knows no quote is given the standard one, and refuses what it can't read.
    const std::string quote = textInfo(SQL_IDENTIFIER_QUOTE_CHAR);
    server.identifierQuote = quote == "`" ? '`' : '"';
    platform::copyText(server.userName, textInfo(SQL_USER_NAME));
    platform::copyText(server.defaultSchema, server.userName);
    platform::copyText(server.dbmsName, textInfo(SQL_DBMS_NAME));
    server.dbmsVersion = platform::leadingReal(textInfo(SQL_DBMS_VER));
}

// Starts from alive, so a driver that can't answer doesn't make a connection count as dead.
bool Connection::isDead() const {
    SQLUINTEGER dead = SQL_CD_FALSE;
    SQLGetConnectAttr(handle_, SQL_ATTR_CONNECTION_DEAD, &dead, sizeof dead, nullptr);
    return dead == SQL_CD_TRUE;
}

std::uint32_t Connection::option(int attribute) const {
    SQLULEN value = 0;  // some drivers write all of its 64 bits
    handle_.check(SQLGetConnectAttr(handle_, attribute, &value, sizeof value, nullptr));
    return static_cast<std::uint32_t>(value);
}

// SQL_IS_UINTEGER tells the driver that the pointer's place holds the number itself.
void Connection::setOption(int attribute, std::uint32_t value) const {
    handle_.check(SQLSetConnectAttr(handle_, attribute, sqlNumber(value), SQL_IS_UINTEGER));
}

// ODBC has no call to begin a transaction: with autocommit off, the next statement opens one.
void Connection::beginTransaction() const {
    setOption(SQL_ATTR_AUTOCOMMIT, SQL_AUTOCOMMIT_OFF);
}

// The order matters: switching autocommit on while a transaction is open would commit it, even
// where a rollback was asked for. If ending fails, the throw leaves autocommit off.
void Connection::endTransaction(bool commit) const {
    handle_.check(SQLEndTran(SQL_HANDLE_DBC, handle_, commit ? SQL_COMMIT : SQL_ROLLBACK));
    setOption(SQL_ATTR_AUTOCOMMIT, SQL_AUTOCOMMIT_ON);
}

// ODBC lists just the catalogues when the catalogue is SQL_ALL_CATALOGS and the other names are
// empty, not null.
void Connection::listQualifiers(NameReceiver receiver) const {
    const Statement list(handle_);
    list.handle().check(
        SQLTables(list.handle(), sqlText(SQL_ALL_CATALOGS), SQL_NTS, sqlText(""), 0, sqlText(""), 0, sqlText(""), 0));
    list.tellNames(QualifierColumn, receiver);
}

void Connection::listOwners(NameReceiver receiver) const {
    const Statement list(handle_);
    list.handle().check(
        SQLTables(list.handle(), sqlText(""), 0, sqlText(SQL_ALL_SCHEMAS), SQL_NTS, sqlText(""), 0, sqlText(""), 0));
    list.tellNames(OwnerColumn, receiver);
}

void Connection::listTables(const std::string& owner, NameReceiver receiver) const {
    const Statement list(handle_);
    list.handle().check(SQLTables(list.handle(), nullptr, 0, textOrNull(patternFor(owner)), SQL_NTS, sqlText("%"),
                                  SQL_NTS, sqlText("TABLE,VIEW"), SQL_NTS));
    list.tellNames(TableColumn, receiver);
}

void Connection::listColumns(const std::string& owner, const std::string& table, NameReceiver receiver) const {
    const Statement list(handle_);
    list.handle().check(SQLColumns(list.handle(), nullptr, 0, textOrNull(patternFor(owner)), SQL_NTS,
                                   sqlText(patternFor(table).c_str()), SQL_NTS, sqlText("%"), SQL_NTS));
    list.tellNames(ColumnColumn, receiver);
}

// SQLPrimaryKeys takes plain names and not patterns, so nothing is escaped here.
void Connection::listKeyColumns(const std::string& owner, const std::string& table, NameReceiver receiver) const {
    const Statement list(handle_);
    list.handle().check(
        SQLPrimaryKeys(list.handle(), nullptr, 0, textOrNull(owner), SQL_NTS, sqlText(table.c_str()), SQL_NTS));
    list.tellNames(ColumnColumn, receiver);
}

// The buffer starts zeroed, so a failed question gives an empty text.
std::string Connection::textInfo(SQLUSMALLINT subject) const {
    char text[256] = {};
    SQLSMALLINT length = 0;
    SQLGetInfo(handle_, subject, text, sizeof text, &length);
    return text;
}

// With the escape `\`, `my_table` becomes `my\_table`, and a `\` in the name is doubled. A driver
// without an escape gives an empty text, and the name stays as it is.
std::string Connection::patternFor(const std::string& name) const {
    const std::string escape = textInfo(SQL_SEARCH_PATTERN_ESCAPE);
    std::string pattern;
    for (const char c : name) (c == '_' || c == '%' || escape.starts_with(c) ? pattern += escape : pattern) += c;
    return pattern;
}

}  // namespace odbc
