/*
 * Moves a query to a position and loads the matching record of each table into its fields.
 * NavigateRecord works out the position, limits it to the range from 0 to one behind the last row,
 * and has readRows fetch the records. Positions count from 1, so both ends are places without a
 * row.
 */
#include "tables/table/navigation.h"

#include <algorithm>

#include "tables/index/key_walk.h"

namespace tabrix {
namespace {

bool readRow(TableObject& table, std::int32_t row) {
    return ReadDataRecord(table.data, table.fields(), row) == RowRead::Read;
}

/// The first row of a table that goes with the current row of the table behind it; 0 when there is none.
std::int32_t joinedRow(TableObject& table, TableObject& next, const CursorJoin& join) {
    TableValue value;
    if (ReadDataValue(next.data, next.fields(), next.data.currentRow, join.fieldOfNext, value) != RowRead::Read)
        return 0;
    KeyWalk walk;
    return table.indexes.moveWalk(join.field, walk, KeyCommand::Find, value);
}

bool readRows(const QueryCursor& cursor) {
    const auto& tables = cursor.tables;
    // The last table comes first, since joinedRow looks up a table's row by the current record of
    // the table behind it.
    for (std::size_t i = tables.size(); i-- > 0;) {
        std::int32_t row = cursor.position;
        if (cursor.kind == CursorKind::RowListJoin) {
            // With two tables, position 3 uses entries 4 and 5 of the list.
            row = cursor.rowList[static_cast<std::size_t>(cursor.position - 1) * tables.size() + i];
        } else if (i + 1 < tables.size()) {
            row = joinedRow(*tables[i], *tables[i + 1], cursor.joins.at(i));
        }
        if (!readRow(*tables[i], row)) return false;
    }
    return true;
}

std::int64_t wantedPosition(const QueryCursor& cursor, NavigateCommand command, std::int32_t given) {
    switch (command) {
        // The sum is made in 64 bits so that it cannot overflow at the largest position.
        case NavigateCommand::Next: return std::int64_t{cursor.position} + 1;
        case NavigateCommand::Previous: return cursor.position - 1;
        case NavigateCommand::BeforeFirst: return 0;
        case NavigateCommand::AfterLast: return GetCursorRowCount(cursor) + 1;
        default: return given;
    }
}

}  // namespace

Navigated NavigateRecord(QueryCursor& cursor, NavigateCommand command, std::int32_t position) {
    const std::int32_t behindLast = GetCursorRowCount(cursor) + 1;
    const std::int64_t wanted = wantedPosition(cursor, command, position);
    // With 10 rows, going to 15 ends at 11, and Previous from 0 stays at 0.
    cursor.position = static_cast<std::int32_t>(std::clamp<std::int64_t>(wanted, 0, behindLast));
    const bool offEnd = cursor.position == 0 || cursor.position == behindLast;
    if (!offEnd && readRows(cursor)) return {.row = cursor.tables.back()->data.currentRow};

    // A failed readRows may have filled some tables already, so all fields are cleared rather than
    // left with a mix of rows.
    if (command != NavigateCommand::BeforeFirst && command != NavigateCommand::AfterLast) {
        for (TableObject* table : cursor.tables) {
            for (FieldRecord& field : table->fields()) ClearValue(field.value);
        }
    }
    // A row of 0 with offEnd false means that the position exists but its records could not all be
    // read; a loop over the rows can go on.
    return {.offEnd = offEnd};
}

}  // namespace tabrix
