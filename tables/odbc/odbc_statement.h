#pragma once

#include <cstdint>
#include <map>
#include <string>

#include "tables/odbc/odbc_handle.h"

namespace odbc {

using tabrix::RemoteColumnBinding;
using tabrix::ServerType;

/// A statement with its parameters and its result. Failures throw `Failure`.
class Statement {
public:
    explicit Statement(const Handle& connection);

    const Handle& handle() const { return handle_; }

    void execute(const char* sql);
    void prepare(const char* sql);
    void bindParameter(int number, const RemoteColumnBinding& value);
    /// Runs the prepared statement, and gives the number of rows changed.
    std::int64_t executePrepared();
    void closeCursor();

    struct Column {
        std::string alias;
        ServerType type = ServerType::Unsupported;
        int size = 0;  ///< Characters, bytes or digits.
        int scale = 0;
    };
    int columnCount() const;
    /// Describes a column of the result; valid until the next call.
    const Column& describe(int column);
    const std::string& textAttribute(int column, SQLUSMALLINT attribute);
    bool isEditable(int column) const;

    void bindColumn(int column, RemoteColumnBinding& binding);
    /// Fetches a row into the bindings; false when there is no such row.
    bool fetch(RemoteColumnBinding* bindings, std::int32_t direction);
    void getValue(int column, RemoteColumnBinding& binding) const;

    /// For the results of catalogue functions: tells the receiver one column of every row that has it.
    void tellNames(int column, tabrix::NameReceiver receiver) const;

private:
    /// A value in the forms that ODBC reads and writes.
    struct Slot {
        SQLLEN indicator = SQL_NULL_DATA;
        double real = 0;
        std::int64_t whole = 0;
        unsigned char truth = 0;
        SQL_DATE_STRUCT date{};
        SQL_TIMESTAMP_STRUCT moment{};
        std::string bytes;
    };

    /// What ODBC is to be given so that a column's value arrives in the slot, or in the binding's buffer.
    struct Target {
        SQLSMALLINT type;
        SQLPOINTER place;
        SQLLEN size;
    };
    static Target targetFor(const RemoteColumnBinding& binding, Slot& slot);
    static void takeFetched(const Slot& slot, RemoteColumnBinding& binding);

    Handle handle_;
    std::map<int, Slot> boundColumns_;
    std::map<int, Slot> parameters_;
    Column described_;
    std::string attribute_;
};

}  // namespace odbc
