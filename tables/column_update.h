#pragma once

#include <optional>
#include <span>
#include <utility>
#include <vector>

#include "platform/system.h"
#include "tables/open_table.h"

namespace tabrix LU_DOOR {

/// New values for columns of a table, which take effect all at once or not at all: they go into a copy of the rows,
/// which `finish` puts in their place. Until then the table stays as it is, whatever becomes of the process. Failures
/// throw `TableError`.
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
    void copyRows();

    Table table_;
    std::vector<int> fields_;
    bool isIndexed_ = false;
    platform::TempFile scratch_;
    std::optional<Table> copy_;
};

}  // namespace tabrix
