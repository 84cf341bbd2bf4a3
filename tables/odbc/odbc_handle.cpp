/*
 * Owns ODBC handles and turns failed results into thrown Failures, filled from the diagnostics of
 * the handle that was called.
 */
#include "tables/odbc/odbc_handle.h"

#include "platform/text.h"

namespace odbc {
namespace {

Failure failureWithoutDetails() {
    Failure failure{{.code = Failure::failed}};
    platform::copyText(failure.firstText, "The ODBC driver has failed without telling why.");
    return failure;
}

}  // namespace

// A failed allocation leaves no handle to ask for details. The version must be set before a
// connection is allocated from the environment.
Handle::Handle() : type_(SQL_HANDLE_ENV) {
    if (!SQL_SUCCEEDED(SQLAllocHandle(type_, SQL_NULL_HANDLE, &handle_))) throw failureWithoutDetails();
    SQLSetEnvAttr(handle_, SQL_ATTR_ODBC_VERSION, sqlNumber(SQL_OV_ODBC3), 0);
}

Handle::Handle(SQLSMALLINT type, const Handle& parent) : type_(type) {
    // Checked on the parent, where ODBC leaves the diagnostics of a failed allocation.
    parent.check(SQLAllocHandle(type, parent, &handle_));
}

Handle::~Handle() {
    SQLFreeHandle(type_, handle_);
}

bool Handle::check(SQLRETURN result) const {
    if (SQL_SUCCEEDED(result) || result == SQL_NO_DATA) return result != SQL_NO_DATA;
    const Failure failure = lastFailure();
    throw failure.code != 0 ? failure : failureWithoutDetails();
}

Failure Handle::lastFailure() const {
    Failure failure;
    char stateText[SQL_SQLSTATE_SIZE + 1] = {};
    SQLINTEGER native = 0;
    SQLSMALLINT length = 0;
    if (!SQL_SUCCEEDED(SQLGetDiagRec(type_, handle_, 1, sqlText(stateText), &native, sqlText(failure.firstText),
                                     sizeof failure.firstText, &length))) {
        return {};
    }
    const std::string_view state = stateText;
    // HY008 is ODBC's state for a cancelled call, and 57014 is PostgreSQL's.
    failure.code = state == "HY008" || state == "57014" ? Failure::stopped : Failure::failed;
    // Class 08 holds connection errors, such as 08S01.
    failure.connectionLost = state.starts_with("08") || state.starts_with("57P");
    platform::copyText(failure.secondText, platform::formatted("%s (%d)", stateText, native));
    return failure;
}

}  // namespace odbc
