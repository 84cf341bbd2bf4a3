#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "platform/file_stamp.h"
#include "tables/open_table.h"

namespace tabrix LU_DOOR {

class WorkName;

/// Whether a column has room for a number, which it may round.
bool hasRoomFor(const TbxlFieldInfo& column, double number);

/// New values for columns of a table, which take effect all at once or not at all: they go into a copy of the rows
/// beside them, which `finish` puts in their place. Until then the table stays as it is, whatever becomes of the
/// process, and no other program of ours can change it: a long run isn't in vain because somebody saves a row. What a
/// program that knows no such manners saves into the table stays, and `finish` is refused. A database is shared with
/// others: it gets the values in one transaction. Failures throw `TableError`, and so does a number that a column has
/// no room for.
///
///     ColumnUpdate update(path, [](const Table& table) { return std::vector{table.findField("Area")}; });
///     update.setValue(row, area);
///     update.finish();
class ColumnUpdate {
public:
    /// Chooses the columns, counted from 1, of the table as it now stays. Whatever was noted of it earlier, be it the
    /// number of a row, is to be checked here.
    using Choice = std::function<std::vector<int>(Table& table)>;

    /// Waits for whoever is just changing the table.
    ColumnUpdate(const std::string& path, const Choice& fieldsOf);
    ColumnUpdate(ColumnUpdate&&) noexcept;
    ~ColumnUpdate();

    /// The table with its older values, for reading.
    Table& table() { return table_; }

    /// Gives a row a value for each of the columns.
    void setValues(int row, std::span<const Cell> cells);
    void setValue(int row, const Cell& cell) { setValues(row, {&cell, 1}); }
    /// Puts the new values in effect, and closes the table.
    void finish();

private:
    bool isInDatabase() const;
    void claim();
    void makeCopy();
    void copyRows();
    void replaceRows();
    void writeToDatabase();

    Table table_;
    std::optional<platform::NewFile> claim_;
    std::vector<int> fields_;
    std::vector<TbxlFieldInfo> columns_;  ///< of these fields
    bool isIndexed_ = false;
    platform::FileStamp copied_;  ///< The data file as it was when it was copied.
    std::string rowsPath_;        ///< of the data file, links followed
    std::unique_ptr<WorkName> work_;
    /// The rows with the new values. Of a database only these, behind the number of their row.
    std::optional<Table> copy_;
};

}  // namespace tabrix
