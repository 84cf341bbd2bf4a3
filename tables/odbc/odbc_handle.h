#pragma once

#include <sql.h>
#include <sqlext.h>

#include <string>

#include "tables/records/databases/remote/server_entries.h"

namespace odbc {

/// What every failed call throws: SQLSTATE and native number as the second text, the driver's words as the first.
struct Failure : tabrix::ServerError {
    bool connectionLost = false;
};

/// An environment, a connection or a statement of ODBC 3.
class Handle {
public:
    /// An environment.
    Handle();
    Handle(SQLSMALLINT type, const Handle& parent);
    Handle(const Handle&) = delete;
    Handle& operator=(const Handle&) = delete;
    ~Handle();

    operator SQLHANDLE() const { return handle_; }

    /// Throws for the result of a failed call on this handle. False for SQL_NO_DATA, which is no failure.
    bool check(SQLRETURN result) const;
    /// What its last call has left; the code is 0 when that is nothing.
    Failure lastFailure() const;

private:
    SQLSMALLINT type_;
    SQLHANDLE handle_ = SQL_NULL_HANDLE;
};

/// A text in the form that ODBC takes, which declares even those that it only reads as unsigned and changeable.
inline SQLCHAR* sqlText(const char* text) {
    return reinterpret_cast<SQLCHAR*>(const_cast<char*>(text));
}

/// An attribute's number as ODBC takes it: in the place of a pointer.
inline SQLPOINTER sqlNumber(std::uintptr_t number) {
    return reinterpret_cast<SQLPOINTER>(number);  // NOLINT(performance-no-int-to-ptr)
}

}  // namespace odbc
