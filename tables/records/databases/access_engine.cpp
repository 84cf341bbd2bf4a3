/*
 * Decides from a database file's first bytes which engine reads it, and gathers the letters of a
 * table to choose a character set. `openAccessEngine` hands Jet and ACE files to the Jet engine,
 * SQLite files and new ones to the SQLite engine. `lettersOfTable` then works through the engine's
 * interface alone: it opens the table before it asks for columns and texts.
 */
#include "tables/records/databases/access_engine.h"

#include "platform/file.h"
#include "platform/file_start.h"
#include "platform/path.h"
#include "tables/table_error.h"

namespace tabrix {
namespace {

std::string firstBytesOf(const std::string& path) {
    try {
        return platform::startOfFile(path, 32);
    } catch (const platform::FileError& failure) {
        throw TableError(error::databaseFailure, failure.what(), FileCause::of(failure));
    }
}

}  // namespace

std::unique_ptr<AccessEngine> openAccessEngine(const std::string& path, const std::string& password, bool mayCreate) {
    const bool isNew = mayCreate && !platform::fileExists(path);
    // A new file has no bytes to look at; the empty start fails both tests for Jet and leads on to
    // SQLite.
    const std::string start = isNew ? "" : firstBytesOf(path);
    // The signature stands behind four other bytes, hence position 4 and not 0.
    if (start.find("Standard Jet DB") == 4 || start.find("Standard ACE DB") == 4) return openJetEngine(path, password);
    require(isNew || start.starts_with("SQLite format 3"), error::databaseFailure, "The file is not a database.");
    require(password.empty(), error::databaseFailure, "A database of this kind can't have a password.");
    return openSqliteEngine(path, isNew);
}

void AccessEngine::visitTexts(const std::function<void(const std::string&)>& visit) {
    std::vector<TableValue> record;
    const std::vector<std::int32_t> keys = changedKeys().value();
    for (const std::int32_t key : keys) {
        if (!read(key, record)) continue;
        for (const TableValue& value : record) visit(value.text);
    }
}

LetterSet lettersOfTable(AccessEngine& database, const std::string& name, CharsetId preferred) {
    database.openTable(name);
    LetterChoice letters;
    letters.add(name);
    for (const AccessColumn& column : database.columns()) letters.add(column.name);
    database.visitTexts([&](const std::string& text) { letters.add(text); });
    return letters.best(preferred);
}

}  // namespace tabrix
