#include "tables/records/databases/sqlite_database.h"

#include <sqlite3.h>

#include "platform/path.h"
#include "platform/text.h"
#include "tables/table_error.h"

namespace tabrix {
namespace {

/// How long to wait for another program that is writing.
constexpr int patienceMilliseconds = 2000;

void checkOn(sqlite3* database, int result) {
    if (result != SQLITE_OK) throw TableError(error::databaseFailure, sqlite3_errmsg(database));
}

std::string isoText(const TableValue& moment) {
    return platform::formatted("%04d-%02d-%02d %02d:%02d:%02d.%03d", moment.date.year, moment.date.month,
                               moment.date.day, moment.time.hour, moment.time.minute, moment.time.second,
                               moment.time.milliseconds);
}

/// Whether SQLite may have made the file for a change of several databases: "sales.db-mj3FA2C0914".
bool isSuperJournal(std::string_view path) {
    constexpr std::string_view mark = "-mj";
    constexpr std::size_t digits = 9;
    if (path.size() < mark.size() + digits) return false;
    path.remove_prefix(path.size() - mark.size() - digits);
    return path.starts_with(mark) && path.find_first_not_of("0123456789ABCDEF", mark.size()) == path.npos;
}

}  // namespace

/// The system's files, of which a connection deletes none but SQLite's own. When a journal beside a database has been
/// played back, the file goes that it names as the journal of several databases; one from elsewhere may name any.
struct SqliteDatabase::Files : sqlite3_vfs {
    Files()
        : sqlite3_vfs(*sqlite3_vfs_find(nullptr)),
          name("lumatra" + std::to_string(reinterpret_cast<std::uintptr_t>(this))),
          deleteFile(xDelete) {
        zName = name.c_str();
        xDelete = [](sqlite3_vfs* base, const char* path, int sync) {
            const auto& files = static_cast<const Files&>(*base);
            const bool isOwn = path == files.database + "-journal" || path == files.database + "-wal";
            return isOwn || isSuperJournal(path) ? files.deleteFile(base, path, sync) : SQLITE_OK;
        };
        sqlite3_vfs_register(this, 0);
    }
    Files(const Files&) = delete;
    Files& operator=(const Files&) = delete;
    ~Files() { sqlite3_vfs_unregister(this); }

    std::string name;
    std::string database;  ///< Its path as SQLite spells it.
    decltype(xDelete) deleteFile;
};

SqliteDatabase::SqliteDatabase(const std::string& path, bool mayCreate)
    : files_(new Files, [](Files* files) { delete files; }), handle_(nullptr, sqlite3_close_v2) {
    const int rights = platform::isReadOnly(path) ? SQLITE_OPEN_READONLY : SQLITE_OPEN_READWRITE;
    sqlite3* opened = nullptr;
    const int result = sqlite3_open_v2(platform::absolutePath(path).c_str(), &opened,
                                       rights | (mayCreate ? SQLITE_OPEN_CREATE : 0), files_->zName);
    handle_.reset(opened);
    checkOn(opened, result);
    files_->database = sqlite3_db_filename(opened, "main");
    sqlite3_busy_timeout(opened, patienceMilliseconds);
    // The file comes from elsewhere; and the name of a column that has gone must not read as a text.
    sqlite3_db_config(opened, SQLITE_DBCONFIG_DEFENSIVE, 1, nullptr);
    sqlite3_db_config(opened, SQLITE_DBCONFIG_TRUSTED_SCHEMA, 0, nullptr);
    sqlite3_db_config(opened, SQLITE_DBCONFIG_DQS_DML, 0, nullptr);
}

void SqliteDatabase::run(const std::string& sql) {
    SqliteStatement(*this, sql).step();
}

int SqliteDatabase::changeCount() const {
    return sqlite3_changes(handle_.get());
}

std::int64_t SqliteDatabase::lastInsertedKey() const {
    return sqlite3_last_insert_rowid(handle_.get());
}

SqliteStatement::SqliteStatement(SqliteDatabase& database, const std::string& sql)
    : handle_(nullptr, sqlite3_finalize) {
    sqlite3_stmt* prepared = nullptr;
    checkOn(database.handle_.get(), sqlite3_prepare_v2(database.handle_.get(), sql.c_str(), -1, &prepared, nullptr));
    handle_.reset(prepared);
}

void SqliteStatement::bind(int parameter, const TableValue& value) {
    sqlite3_stmt* statement = handle_.get();
    switch (value.kind) {
        case FieldType::Empty: return check(sqlite3_bind_null(statement, parameter));
        case FieldType::Float: return check(sqlite3_bind_double(statement, parameter, value.real));
        case FieldType::Char:
        case FieldType::DateTime: {
            const std::string text = value.kind == FieldType::Char ? value.text : isoText(value);
            return check(
                sqlite3_bind_text64(statement, parameter, text.data(), text.size(), SQLITE_TRANSIENT, SQLITE_UTF8));
        }
        default: return check(sqlite3_bind_int64(statement, parameter, value.integer));
    }
}

bool SqliteStatement::step() {
    if (sqlite3_step(handle_.get()) == SQLITE_ROW) return true;
    check(sqlite3_reset(handle_.get()));
    return false;
}

void SqliteStatement::reset() {
    sqlite3_reset(handle_.get());
}

TableValue SqliteStatement::value(int column) const {
    sqlite3_stmt* statement = handle_.get();
    switch (sqlite3_column_type(statement, column)) {
        case SQLITE_INTEGER: return TableValue::ofInteger(sqlite3_column_int64(statement, column));
        case SQLITE_FLOAT: return TableValue::ofReal(sqlite3_column_double(statement, column));
        case SQLITE_TEXT: {
            const auto* text = reinterpret_cast<const char*>(sqlite3_column_text(statement, column));
            return TableValue::ofText(text != nullptr ? text : "");
        }
        default: return {};
    }
}

void SqliteStatement::check(int result) const {
    checkOn(sqlite3_db_handle(handle_.get()), result);
}

SqliteTransaction::~SqliteTransaction() {
    sqlite3* handle = database_.handle_.get();
    if (sqlite3_get_autocommit(handle) == 0) sqlite3_exec(handle, "ROLLBACK", nullptr, nullptr, nullptr);
}

}  // namespace tabrix
