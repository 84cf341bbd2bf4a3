/*
 * Runs one SQL statement and moves values between the caller's bindings and ODBC's own types.
 * Parameters are copied into slots that live until execution. Fetched texts and bytes go straight
 * into the caller's buffers, while other values land in a slot first and are converted after the
 * fetch. Columns bound beforehand are filled by the fetch itself, and the rest are read one by one
 * afterwards. The order is execute, or prepare, bind and execute, and then fetch.
 */
#include "tables/odbc/odbc_statement.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "platform/text.h"

namespace odbc {
namespace {

// The largest 64-bit integer, 9223372036854775807, has 19 digits.
constexpr int bigIntDigits = 19;
constexpr SQLUINTEGER nanosecondsPerMillisecond = 1'000'000;
constexpr std::size_t longestName = 1023;

// SQL_BIGINT becomes Decimal, not Integer, and `describe` gives it a size in digits to match.
// Columns of a type not named here are Unsupported.
ServerType typeOf(SQLSMALLINT sqlType) {
    switch (sqlType) {
        case SQL_CHAR:
        case SQL_VARCHAR:
        case SQL_WCHAR:
        case SQL_WVARCHAR:
        case SQL_GUID: return ServerType::Char;
        case SQL_LONGVARCHAR:
        case SQL_WLONGVARCHAR: return ServerType::LongText;
        case SQL_BINARY:
        case SQL_VARBINARY:
        case SQL_LONGVARBINARY: return ServerType::Bytes;
        case SQL_DECIMAL:
        case SQL_NUMERIC:
        case SQL_BIGINT: return ServerType::Decimal;
        case SQL_INTEGER: return ServerType::Integer;
        case SQL_SMALLINT:
        case SQL_TINYINT: return ServerType::Smallint;
        case SQL_BIT: return ServerType::Logical;
        case SQL_REAL:
        case SQL_FLOAT:
        case SQL_DOUBLE: return ServerType::Float;
        case SQL_TYPE_DATE: return ServerType::Date;
        case SQL_TYPE_TIME: return ServerType::Time;
        case SQL_TYPE_TIMESTAMP: return ServerType::DateTime;
        default: return ServerType::Unsupported;
    }
}

// Serves both the date and the timestamp record, which name these fields alike. A month above 12
// or a day above 31 gives an empty date.
template <class Date>
tabrix::DateParts dateOf(const Date& date) {
    if (date.month > 12 || date.day > 31) return {};
    return {date.year, static_cast<std::uint8_t>(date.month), static_cast<std::uint8_t>(date.day)};
}

// ODBC counts the fraction in nanoseconds: 123456789 / 1000000 gives 123 milliseconds. The
// remainder keeps an excessive fraction below 1000, and an hour, minute or second out of range
// empties the whole time.
tabrix::TimeParts timeOf(const SQL_TIMESTAMP_STRUCT& moment) {
    if (moment.hour > 23 || moment.minute > 59 || moment.second > 59) return {};
    return {static_cast<std::int8_t>(moment.hour), static_cast<std::uint8_t>(moment.minute),
            static_cast<std::uint8_t>(moment.second),
            static_cast<std::uint16_t>(moment.fraction / nanosecondsPerMillisecond % 1000)};
}

// A direction without a name here is the number of a row, which `fetch` passes on as the offset.
SQLSMALLINT orientationOf(std::int32_t direction) {
    switch (direction) {
        case tabrix::FetchNext: return SQL_FETCH_NEXT;
        case tabrix::FetchPrevious: return SQL_FETCH_PRIOR;
        case tabrix::FetchFirst: return SQL_FETCH_FIRST;
        case tabrix::FetchLast: return SQL_FETCH_LAST;
        default: return SQL_FETCH_ABSOLUTE;
    }
}

}  // namespace

Statement::Statement(const Handle& connection) : handle_(SQL_HANDLE_STMT, connection) {
    // Without a static cursor only the next row could be fetched. A driver that has none still serves that.
    SQLSetStmtAttr(handle_, SQL_ATTR_CURSOR_TYPE, sqlNumber(SQL_CURSOR_STATIC), 0);
}

// An UPDATE or DELETE that touches no row may answer SQL_NO_DATA. `check` doesn't throw for that,
// so it counts as success.
void Statement::execute(const char* sql) {
    handle_.check(SQLExecDirect(handle_, sqlText(sql), SQL_NTS));
}

void Statement::prepare(const char* sql) {
    handle_.check(SQLPrepare(handle_, sqlText(sql), SQL_NTS));
}

// ODBC keeps the addresses given here and reads them only at SQLExecute, so the value is copied
// into a slot of the statement. Resetting the slot first clears what an earlier value of the same
// parameter left.
void Statement::bindParameter(int number, const RemoteColumnBinding& value) {
    Slot& slot = parameters_[number] = {};
    const bool isNull = value.length == RemoteColumnBinding::null;
    const auto bind = [&](SQLSMALLINT ownType, SQLSMALLINT sqlType, SQLPOINTER place, std::size_t size = 0,
                          SQLSMALLINT digits = 0) {
        // For types of fixed size the driver looks at the indicator only to see whether the value
        // is null, so the 0 from their empty `bytes` does no harm.
        slot.indicator = isNull ? SQL_NULL_DATA : std::ssize(slot.bytes);
        // An empty or null text has the size 0, which drivers may refuse for a variable-length
        // type, so at least 1 is declared. The indicator still gives the true length.
        handle_.check(SQLBindParameter(handle_, number, SQL_PARAM_INPUT, ownType, sqlType,
                                       std::max<std::size_t>(size, 1), digits, place, std::ssize(slot.bytes),
                                       &slot.indicator));
    };
    const auto [date, time] = value.moment;
    switch (value.type) {
        case ServerType::Char:
        case ServerType::LongText:
        case ServerType::Bytes:
            // A null has no bytes to copy: its length is only a marker.
            if (!isNull) slot.bytes.assign(value.buffer, value.length);
            if (value.type == ServerType::Bytes)
                return bind(SQL_C_BINARY, SQL_VARBINARY, slot.bytes.data(), slot.bytes.size());
            return bind(SQL_C_CHAR, SQL_VARCHAR, slot.bytes.data(), slot.bytes.size());
        case ServerType::Logical: slot.truth = value.number != 0 ? 1 : 0; return bind(SQL_C_BIT, SQL_BIT, &slot.truth);
        case ServerType::Date:
            slot.date = {date.year, date.month, date.day};
            return bind(SQL_C_TYPE_DATE, SQL_TYPE_DATE, &slot.date, SQL_DATE_LEN);
        case ServerType::Time:
            // ODBC's record of a time has no fractions of a second.
            slot.bytes =
                platform::formatted("%02d:%02d:%02d.%03d", time.hour, time.minute, time.second, time.milliseconds);
            // Sent as a text such as 09:05:07.250, which the server converts to its own type of
            // time.
            return bind(SQL_C_CHAR, SQL_VARCHAR, slot.bytes.data(), slot.bytes.size());
        case ServerType::DateTime:
            // Milliseconds become nanoseconds: 250 turns into 250000000.
            slot.moment = {date.year,
                           date.month,
                           date.day,
                           static_cast<SQLUSMALLINT>(time.hour),
                           time.minute,
                           time.second,
                           time.milliseconds * nanosecondsPerMillisecond};
            // The size is 19 characters for the date and time to the second, and 4 more for the
            // point and three digits.
            return bind(SQL_C_TYPE_TIMESTAMP, SQL_TYPE_TIMESTAMP, &slot.moment, SQL_TIMESTAMP_LEN + 4, 3);
        default: break;
    }
    // A whole number goes as one: compared with a double, a key would not be looked up in its index.
    if (value.type != ServerType::Float && std::abs(value.number) < 0x1p63 &&
        value.number == std::trunc(value.number)) {
        // The test above keeps the cast in range: 2^63 itself doesn't fit and goes as a double, as
        // 2.5 does. A Float goes as a double even when it is whole.
        slot.whole = static_cast<std::int64_t>(value.number);
        return bind(SQL_C_SBIGINT, SQL_BIGINT, &slot.whole, bigIntDigits);
    }
    slot.real = value.number;
    bind(SQL_C_DOUBLE, SQL_DOUBLE, &slot.real, std::numeric_limits<double>::digits10);
}

// When SQLExecute answers SQL_NO_DATA, the count isn't asked for and 0 is returned.
std::int64_t Statement::executePrepared() {
    SQLLEN changed = 0;
    if (handle_.check(SQLExecute(handle_))) handle_.check(SQLRowCount(handle_, &changed));
    return changed;
}

// SQL_CLOSE leaves the prepared text and the bindings in place, and does nothing when no cursor is
// open.
void Statement::closeCursor() {
    handle_.check(SQLFreeStmt(handle_, SQL_CLOSE));
}

int Statement::columnCount() const {
    SQLSMALLINT count = 0;
    handle_.check(SQLNumResultCols(handle_, &count));
    return count;
}

// The result is a reference to `described_`, which the next call overwrites, whatever its column.
const Statement::Column& Statement::describe(int column) {
    char name[longestName + 1] = {};
    SQLSMALLINT nameLength = 0;
    SQLSMALLINT sqlType = 0;
    SQLULEN size = 0;
    SQLSMALLINT scale = 0;
    SQLSMALLINT nullable = 0;
    handle_.check(
        SQLDescribeCol(handle_, column, sqlText(name), sizeof name, &nameLength, &sqlType, &size, &scale, &nullable));
    if (sqlType == SQL_BIGINT) size = bigIntDigits;
    // A size beyond an int, as drivers may report for unbounded texts, becomes 0. The scale is
    // kept for DECIMAL and NUMERIC alone, since ODBC also uses that field for the fraction digits
    // of times.
    described_ = {name, typeOf(sqlType), size <= std::numeric_limits<int>::max() ? static_cast<int>(size) : 0,
                  sqlType == SQL_DECIMAL || sqlType == SQL_NUMERIC ? scale : 0};
    return described_;
}

// Returns a member that the next call overwrites, also when that asks for another attribute.
const std::string& Statement::textAttribute(int column, SQLUSMALLINT attribute) {
    char text[longestName + 1] = {};
    SQLSMALLINT length = 0;
    SQLLEN number = 0;
    handle_.check(SQLColAttribute(handle_, column, attribute, text, sizeof text, &length, &number));
    return attribute_ = text;
}

// A driver that doesn't know whether a column can be written doesn't say read-only, so the column
// counts as editable. One that the server numbers by itself doesn't.
bool Statement::isEditable(int column) const {
    const auto numberOf = [&](SQLUSMALLINT attribute) {
        SQLLEN number = 0;
        handle_.check(SQLColAttribute(handle_, column, attribute, nullptr, 0, nullptr, &number));
        return number;
    };
    return numberOf(SQL_DESC_UPDATABLE) != SQL_ATTR_READONLY && numberOf(SQL_DESC_AUTO_UNIQUE_VALUE) != SQL_TRUE;
}

// Says where the driver is to write. Time is asked for as a timestamp, because ODBC's time record
// would lose the fraction, and numbers of every kind are asked for as doubles. `takeFetched` must
// read the same slot fields that are chosen here.
Statement::Target Statement::targetFor(const RemoteColumnBinding& binding, Slot& slot) {
    switch (binding.type) {
        case ServerType::Char:
        case ServerType::LongText: return {SQL_C_CHAR, binding.buffer, binding.bufferSize};
        case ServerType::Bytes: return {SQL_C_BINARY, binding.buffer, binding.bufferSize};
        case ServerType::Logical: return {SQL_C_BIT, &slot.truth, sizeof slot.truth};
        case ServerType::Date: return {SQL_C_TYPE_DATE, &slot.date, sizeof slot.date};
        case ServerType::Time:
        case ServerType::DateTime: return {SQL_C_TYPE_TIMESTAMP, &slot.moment, sizeof slot.moment};
        default: return {SQL_C_DOUBLE, &slot.real, sizeof slot.real};
    }
}

// Turns what the driver wrote into the binding. It must run after the driver has filled the slot
// and its indicator.
void Statement::takeFetched(const Slot& slot, RemoteColumnBinding& binding) {
    binding.number = binding.type == ServerType::Logical ? slot.truth : slot.real;
    binding.moment = {};
    if (binding.type == ServerType::Date) binding.moment.date = dateOf(slot.date);
    if (binding.type == ServerType::DateTime) binding.moment.date = dateOf(slot.moment);
    if (binding.type == ServerType::Time || binding.type == ServerType::DateTime)
        binding.moment.time = timeOf(slot.moment);

    const bool isText = binding.type == ServerType::Char || binding.type == ServerType::LongText;
    // Null is tested first, because its indicator is negative and would otherwise count as cut.
    if (slot.indicator == SQL_NULL_DATA) {
        binding.length = RemoteColumnBinding::null;
    } else if (!isText && binding.type != ServerType::Bytes) {
        // For values of fixed size, 0 says just that the value isn't null.
        binding.length = 0;
    } else {
        // A text needs a byte for its terminator: a buffer of 10 holds 9 bytes of text but 10 of
        // binary data. A negative indicator here is SQL_NO_TOTAL, with which the driver says that
        // more remains but not how much.
        const bool isCut = slot.indicator < 0 || slot.indicator > binding.bufferSize - (isText ? 1 : 0);
        binding.length = isCut ? RemoteColumnBinding::cut : static_cast<std::int32_t>(slot.indicator);
    }
}

// The driver keeps the addresses of the slot and its indicator and writes there at each fetch, so
// the slot lives in `boundColumns_`.
void Statement::bindColumn(int column, RemoteColumnBinding& binding) {
    Slot& slot = boundColumns_[column];
    const Target target = targetFor(binding, slot);
    handle_.check(SQLBindCol(handle_, column, target.type, target.place, target.size, &slot.indicator));
}

bool Statement::fetch(RemoteColumnBinding* bindings, std::int32_t direction) {
    // The offset counts only for an absolute fetch. A negative direction is passed as 0.
    if (!handle_.check(SQLFetchScroll(handle_, orientationOf(direction), std::max(direction, 0)))) return false;
    for (int column = 1, count = columnCount(); column <= count; ++column) {
        RemoteColumnBinding& binding = bindings[column - 1];
        // A bound column has been written by the fetch and needs just the conversion.
        if (const auto bound = boundColumns_.find(column); bound != boundColumns_.end()) {
            takeFetched(bound->second, binding);
        } else if (binding.type != ServerType::Unsupported) {
            // Unbound columns are read in rising order, which many drivers demand of SQLGetData.
            getValue(column, binding);
        }
    }
    return true;
}

// A slot on the stack is enough, as SQLGetData writes before it returns. Asked again for the same
// long column, ODBC goes on with the next part instead of starting over.
void Statement::getValue(int column, RemoteColumnBinding& binding) const {
    Slot slot;
    const Target target = targetFor(binding, slot);
    handle_.check(SQLGetData(handle_, column, target.type, target.place, target.size, &slot.indicator));
    takeFetched(slot, binding);
}

// Needs a statement whose catalogue call has already run. One buffer serves all the rows, so a
// receiver must copy the name.
void Statement::tellNames(int column, tabrix::NameReceiver receiver) const {
    char name[longestName + 1] = {};
    RemoteColumnBinding binding{.type = ServerType::Char, .buffer = name, .bufferSize = sizeof name};
    while (handle_.check(SQLFetch(handle_))) {
        getValue(column, binding);
        // An empty name is passed over.
        if (binding.length > 0) receiver.receive(receiver.context, name);
    }
}

}  // namespace odbc
