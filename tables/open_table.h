#pragma once

#include <initializer_list>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "tables/operations.h"
#include "tables/records/table_data.h"
#include "tables/table_error.h"
#include "tables/text/charset.h"
#include "tables/values/cell.h"

namespace tabrix LU_DOOR {

class MetadataTree;
class TableState;

/// Keeps the library started while it lives.
class LibraryUse {
public:
    LibraryUse() { TbxlInitialize(agreedStartValue); }
    LibraryUse(const LibraryUse&) : LibraryUse() {}
    LibraryUse& operator=(const LibraryUse&) = default;
    ~LibraryUse() { TbxlTerminate(); }
};

/// Throws the last operation's error as a `TableError` when its `result` is 0.
void checkResult(int result);

/// An open table with typed rows. It keeps the library started, closes the table at its end, and throws `TableError`
/// for every failure. Rows and fields count from 1. The operations work on its `handle()` too.
///
///     Table table = Table::open(path);
///     for (int row = 1; row <= table.rowCount(); ++row) {
///         if (table.fetch(row)) use(table.number(2), table.object());
///     }
class Table {
public:
    /// A table opens once in a process: the next attempt fails until this one is closed.
    static Table open(const std::string& path, int mode = readMode);
    static Table create(const std::string& path, const TableLayout& layout);

    Table(Table&& other) noexcept;
    Table& operator=(Table&& other) noexcept;
    /// Closes the table, but can't report a failed write: whoever changed the table calls `close`.
    ~Table();

    /// The handle for the operations; 0 once closed or removed.
    TbxlHandle handle() const { return handle_; }
    std::string path() const;
    /// Whether the table can be changed; false also for one that was opened for update but may not be.
    bool isWritable() const;
    int rowCount() const;
    int fieldCount() const;
    std::vector<TbxlFieldInfo> fields() const;
    /// The number of the field of that name, whatever its case; 0 when there is none.
    int findField(std::string_view name) const;
    /// The number of the field that the caller of an operation means: `column` itself, unless it stands for a name
    /// (platform/named_column.h), which may be in UTF-8. Throws when no field has that name any more.
    int fieldMeantBy(int column) const;
    /// The files that hold the table, as they were before it was opened: for whoever writes it anew (`TableRewrite`).
    const TableState& state() const;
    /// The coordinate system of the objects; nothing for a table that holds no objects.
    std::optional<TbxlCoordSys> coordSys() const;

    /// The metadata, in the table's own character set.
    const MetadataTree& metadata() const;

    /// The character set in which the table's texts are stored.
    CharsetId charset() const;
    /// From now on field names and the texts of rows are exchanged in `charset()`, so that a copy loses no letter.
    void useOwnCharset();

    /// Makes a row the current one; false for a deleted one.
    bool fetch(int row);

    /// A value of the current row; valid until the next read or write.
    const TableValue& value(int field) const;
    /// The value as a number; nothing for the numeric null, for a text that is no number and for an empty cell of a
    /// foreign table, whose `value` is 0.
    std::optional<double> number(int field) const;
    /// The value for a row of another table: a missing number stays missing, unless the other field is an integer.
    Cell cell(int field) const;
    /// The value as a row text shows it, without quotes.
    std::string text(int field) const;
    /// The current row as `TbxlReadRow` gives it, of any length.
    std::string rowText() const;
    /// The current row's object, with type code 0 for none. Its pointers are valid until the next object leaves the
    /// library.
    TbxlObject object() const;

    /// Appends a row and returns its number. Fields without a cell are empty.
    int insertRow(std::span<const Cell> cells, const TbxlObject* object = nullptr);
    int insertRow(std::initializer_list<Cell> cells, const TbxlObject* object = nullptr);
    /// The same from a row text, as `rowText` gives it.
    int insertRowText(std::string_view text, const TbxlObject* object = nullptr);
    /// Changes one value of a row; the other columns keep their bytes.
    void setValue(int row, int field, const Cell& cell);
    /// Replaces a row's object; type code 0 or 200 deletes it.
    void setObject(int row, const TbxlObject& object);

    /// Writes what is pending and closes the table.
    void close();
    /// Closes the table and deletes its files.
    void remove();

private:
    Table() = default;

    LibraryUse library_;
    TbxlHandle handle_ = 0;
    int row_ = 0;
};

}  // namespace tabrix
