// Between tables in memory and their files. Files are replaced whole or not at all; failures throw.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "desk/data/table_contents.h"
#include "tables/table_state.h"

namespace desk {

/// The kinds of table, under the numbers that `TableInfo` answers with.
enum class TableKind { Base = 1, Query = 2, View = 3, Raster = 4, Linked = 5 };

struct LoadedTable {
    TableContents contents;
    TableKind kind = TableKind::Base;
    bool isReadOnly = false;
    tabrix::TableState state;
    platform::FileStamp definition;  ///< of the .TAB, which names the columns
};

/// Rows and columns of a table, both numbered from 1.
struct TablePart {
    std::vector<int> rows;
    std::vector<int> columns;
};

/// All columns, and the rows that are not deleted.
TablePart wholeOf(const TableContents& contents);

LoadedTable readTable(const std::string& path);

/// Writes a new native table, with its objects converted to `system` when one is given.
void writeTable(const std::string& path, const TableContents& contents, const TablePart& part,
                const std::optional<CoordSys>& system = {});

/// Replaces the rows of an existing table, which keeps its format, description, metadata, indexes and the marks of its
/// columns. Refused when its files are no longer in the state in which they were read.
void rewriteTable(const std::string& path, const TableContents& contents, const tabrix::TableState& state);

void deleteTable(const std::string& path);

/// The path of the table that a statement means by `path`, which may end in ".tmp" or have no extension.
std::string tablePathFor(const std::string& path);

}  // namespace desk
