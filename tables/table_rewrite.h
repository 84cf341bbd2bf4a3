#pragma once

#include <memory>
#include <span>
#include <string>

#include "tables/row_writer.h"
#include "tables/table_state.h"

namespace tabrix LU_DOOR {

/// Whether the rows are a copy of those on a database server.
bool isLinked(const Table& table);

/// Whether the rows are records of a database, and so stay in their places while others come and go.
bool isInDatabase(const Table& table);

/// Whether an integer that is missing stays so when it is written, as in a dBASE file, and doesn't become 0.
bool canLackIntegers(const Table& table);

/// All rows of a native or dBASE table written anew, perhaps with other columns. The table keeps its description,
/// metadata, indexes and the marks of those columns that stay, known by their names. It changes all at once or not at
/// all, and not when somebody else has changed it since its rows were read. Failures throw `TableError`.
///
///     Table table = Table::open(path);             // read the rows
///     const TableState known = table.state();
///     table.close();                               // take as long as you like
///     TableRewrite rewrite(path, known, layout);
///     rewrite.add(1, cells, &object);              // row 1 as it was, or with new values
///     rewrite.add(newRow, cells);
///     rewrite.finish();
class TableRewrite {
public:
    /// Whether a new table can take the place of this open one and hold all that it has: there are data files of other
    /// kinds or names, and columns that we don't show.
    static bool isPossible(const Table& table);

    /// `layout` has the columns, the system of the objects and the character set; the kind stays.
    TableRewrite(const std::string& path, const TableState& known, const TableLayout& layout);
    ~TableRewrite();

    static constexpr int newRow = 0;
    /// Appends a row. `olderRow` is its number in the older table: there a column of digits can hold more of them than
    /// a double, and a number that is still the same keeps them all.
    void add(int olderRow, std::span<const Cell> cells, const TbxlObject* object = nullptr);
    /// Puts the rows in effect.
    void finish();

private:
    class OlderRows;

    LibraryUse library_;
    std::string path_;
    std::unique_ptr<OlderRows> older_;
    RowWriter writer_;
};

}  // namespace tabrix
