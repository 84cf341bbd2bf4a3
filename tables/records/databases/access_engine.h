#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "platform/door.h"
#include "tables/text/letter_choice.h"
#include "tables/values/table_value.h"

namespace tabrix LU_DOOR {

/// The types of an Access database's columns, under the numbers of its programming interface.
enum class AccessType : std::uint8_t {
    Unsupported = 0,
    Boolean = 1,
    Byte = 2,
    Integer = 3,  ///< 16 bits
    Long = 4,     ///< 32 bits
    Currency = 5,
    Single = 6,
    Double = 7,
    Date = 8,
    Text = 10,
    BigInt = 16,
    Any = 255,  ///< In SQLite only: values of any type, which the column's field tells.
};

struct AccessColumn {
    std::string name;
    AccessType type = AccessType::Unsupported;
    int size = 0;  ///< The characters of a text.
};

/// One table of a database file, and the file's other tables by name. Names and texts are UTF-8. A value is Logical,
/// LargeInt, Float, DateTime or Char, or Empty for a null. Failures throw `TableError` 1342 with their reason.
class AccessEngine {
public:
    virtual ~AccessEngine() = default;

    virtual std::vector<std::string> tableNames() = 0;
    /// Replaces a table of that name, or leaves it as it was. The first column is the key.
    virtual void createTable(const std::string& name, std::span<const AccessColumn> columns) = 0;
    /// Chooses the table of which the functions below speak.
    virtual void openTable(const std::string& name) = 0;
    /// Gives columns types and sizes that hold what stands in them: SQLite lets that be anything. Looks at all records.
    virtual void fitTypesToValues() {}

    const std::vector<AccessColumn>& columns() const { return columns_; }
    /// The column whose numbers tell the records apart, none of them 0. Without one the records' keys are 1, 2, 3 ...
    /// as they lay when the table was opened, and the table can't be written.
    std::optional<std::size_t> keyColumn() const { return keyColumn_; }

    /// All keys in rising order; none when no other program has changed the database since the last call.
    virtual std::optional<std::vector<std::int32_t>> changedKeys() = 0;
    /// Reads a record, one value for each column. False when there is no record of that key.
    virtual bool read(std::int32_t key, std::vector<TableValue>& values) = 0;

    /// Shows the texts of all records, in any order.
    virtual void visitTexts(const std::function<void(const std::string&)>& visit);

    /// The new values of a record, one for each column; none for a column that is left as it is.
    using Changes = std::span<const std::optional<TableValue>>;
    /// Adds a record with a key above `highestKey`. `announce` hears the key before it counts, and may throw to refuse.
    virtual void insert(Changes values, std::int32_t highestKey, const std::function<void(std::int32_t)>& announce) = 0;
    /// Changes a record. False when there is no record of that key.
    virtual bool update(std::int32_t key, Changes values) = 0;
    /// Moves what was written into the database's own file, whose time then stays.
    virtual void settle() {}

    /// Runs changes that take effect all at once, or not at all when they throw.
    virtual void together(const std::function<void()>& changes) { changes(); }

protected:
    std::vector<AccessColumn> columns_;
    std::optional<std::size_t> keyColumn_;
};

/// The engine that the file's first bytes call for. With `mayCreate` a missing file becomes an empty database.
std::unique_ptr<AccessEngine> openAccessEngine(const std::string& path, const std::string& password = {},
                                               bool mayCreate = false);

/// The character set for the letters in a table of a database.
LetterSet lettersOfTable(AccessEngine& database, const std::string& name, CharsetId preferred);

/// Reads the files that Access writes, from Jet 3 on, and never changes them.
std::unique_ptr<AccessEngine> openJetEngine(const std::string& path, const std::string& password);
/// Reads and writes SQLite files. All databases that this library creates are such, whatever their extension.
std::unique_ptr<AccessEngine> openSqliteEngine(const std::string& path, bool mayCreate);

}  // namespace tabrix
