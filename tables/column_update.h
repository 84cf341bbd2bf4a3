#pragma once

#include <optional>
#include <span>
#include <utility>
#include <vector>

#include "platform/file_stamp.h"
#include "platform/system.h"
#include "tables/open_table.h"

namespace tabrix LU_DOOR {

/// Whether a column has room for a number, which it may round.
bool hasRoomFor(const TbxlFieldInfo& column, double number);

/// New values for columns of a table, which take effect all at once or not at all: they go into a copy of the rows,
/// which `finish` puts in their place. Until then the table stays as it is, whatever becomes of the process. What
/// another program saves into the table meanwhile stays, and `finish` is refused. A database is shared with others: it
/// gets the values in one transaction. Failures throw `TableError`, and so does a number that a column has no room for.
///
///     ColumnUpdate update(Table::open(path, updateMode), field);
///     update.setValue(row, area);
///     update.finish();
class ColumnUpdate {
public:
    /// Takes over the table; fields count from 1.
    ColumnUpdate(Table table, std::vector<int> fields);
    ColumnUpdate(Table table, int field) : ColumnUpdate(std::move(table), std::vector{field}) {}

    /// The table with its older values, for reading.
    Table& table() { return table_; }

    /// Gives a row a value for each of the columns.
    void setValues(int row, std::span<const Cell> cells);
    void setValue(int row, const Cell& cell) { setValues(row, {&cell, 1}); }
    /// Puts the new values in effect, and closes the table.
    void finish();

private:
    bool isInDatabase() const;
    void copyRows();
    void replaceRows();
    void writeToDatabase();

    Table table_;
    std::vector<int> fields_;
    std::vector<TbxlFieldInfo> columns_;  ///< of these fields
    bool isIndexed_ = false;
    platform::FileStamp copied_;  ///< The data file as it was when it was copied.
    platform::TempFile scratch_;
    /// The rows with the new values. Of a database only these, behind the number of their row.
    std::optional<Table> copy_;
};

}  // namespace tabrix
