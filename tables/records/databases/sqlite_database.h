#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "platform/door.h"
#include "tables/values/table_value.h"

struct sqlite3;
struct sqlite3_stmt;

// The little of SQLite that is needed here. Failures throw `TableError` 1342 with SQLite's own words.

namespace tabrix LU_DOOR {

class SqliteDatabase {
public:
    /// Opens a database; for reading only when the file may not be written.
    SqliteDatabase(const std::string& path, bool mayCreate);

    void run(const std::string& sql);
    /// The number of records that the last statement changed.
    int changeCount() const;
    std::int64_t lastInsertedKey() const;

private:
    friend class SqliteStatement;
    friend class SqliteTransaction;
    struct Files;

    std::unique_ptr<Files, void (*)(Files*)> files_;  ///< The connection uses them up to its end.
    std::unique_ptr<sqlite3, int (*)(sqlite3*)> handle_;
};

class SqliteStatement {
public:
    SqliteStatement(SqliteDatabase& database, const std::string& sql);

    /// Sets a parameter, counted from 1. Empty is a null, and a DateTime an ISO text with milliseconds.
    void bind(int parameter, const TableValue& value);
    /// Runs up to the next row. False when there is none; the statement can then run again.
    bool step();
    /// Gives up the remaining rows, and the lock that keeps writers off until then.
    void reset();

    /// A column of the current row, counted from 0: LargeInt, Float, Char or Empty, as it is stored.
    TableValue value(int column) const;

private:
    void check(int result) const;

    std::unique_ptr<sqlite3_stmt, int (*)(sqlite3_stmt*)> handle_;
};

/// A transaction: what is done while it lives is taken back, unless it is committed.
class SqliteTransaction {
public:
    explicit SqliteTransaction(SqliteDatabase& database) : database_(database) { database.run("BEGIN IMMEDIATE"); }
    SqliteTransaction(const SqliteTransaction&) = delete;
    SqliteTransaction& operator=(const SqliteTransaction&) = delete;
    ~SqliteTransaction();

    void commit() { database_.run("COMMIT"); }

private:
    SqliteDatabase& database_;
};

}  // namespace tabrix
