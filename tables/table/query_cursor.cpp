/*
 * Opens a query on a single table, describes its columns, and brackets work on a query's tables
 * with BeginCursorAccess and EndCursorAccess. Accesses may nest: each begin starts one on every
 * table, and accessCount tells how many are still to be ended. GetCursorRowCount gives the range
 * of positions that navigation and searching rely on.
 */
#include "tables/table/query_cursor.h"

#include <algorithm>
#include <span>

#include "tables/errors/cleanup.h"
#include "tables/syntax/identifiers.h"
#include "tables/table_error.h"

namespace tabrix {
namespace {

/// Of what a column is wider than this, only half is shown.
constexpr int fullyShownWidth = 12;

int textWidthOf(const FieldRecord& field) {
    switch (field.type) {
        case FieldType::Char:
        case FieldType::Decimal: return field.width;
        case FieldType::Integer:
        case FieldType::Float: return 11;
        case FieldType::Smallint: return 6;
        case FieldType::Date: return 10;
        case FieldType::Logical: return 1;
        case FieldType::Time: return 12;
        case FieldType::DateTime: return 22;
        case FieldType::LargeInt: return 20;
        default: return 0;
    }
}

// A table of another type makes the cursor read-only, even if its definition can be changed.
bool canRewriteRows(TableDataType type) {
    using enum TableDataType;
    return type == Dbf || type == Native || type == Access || type == Odbc;
}

void endAccess(std::span<TableObject* const> tables) {
    AllSteps all;
    // Tables are ended in the reverse of the order in which they were begun.
    for (auto table = tables.rbegin(); table != tables.rend(); ++table)
        all.take([&] { EndDataAccess((*table)->data); });
    all.finish();
}

}  // namespace

QueryCursor OpenQueryCursor(TableObject& table) {
    QueryCursor cursor;
    cursor.name = TableNameFromPath(table.path());
    cursor.tables = {&table};
    cursor.hasObjects = table.objects.hasStore();
    cursor.readOnly = !table.definition.isChangeable() || !canRewriteRows(table.data.type);
    // readOnly has to be set before this loop, because each column's updatable flag is derived
    // from it.
    for (int column = 0; column < std::ssize(table.fields()); ++column) {
        cursor.columns.push_back(BuildColumnDescription(cursor, table, column));
    }
    return cursor;
}

ColumnDescription BuildColumnDescription(const QueryCursor& cursor, const TableObject& table, int column) {
    const FieldRecord& field = table.fields()[column];
    ColumnDescription description;
    description.name = table.fieldName(field);
    description.type = field.type;
    description.textWidth = textWidthOf(field);
    description.decimals = field.decimals;
    description.updatable = !cursor.readOnly && !field.readOnly;

    const int width = std::max(description.textWidth, static_cast<int>(description.name.size()));
    // A width of 30 is 18 over the limit and loses 9, which leaves 21. At 13 the half rounds down
    // to 0 and nothing is lost.
    description.displayWidth = width - std::max(width - fullyShownWidth, 0) / 2;
    // The column is also kept as an expression that points to the table, so the table must outlive
    // the description.
    description.reference.emplace_back().operand = ColumnReference{&table, column};
    return description;
}

void BeginCursorAccess(QueryCursor& cursor, AccessMode mode) {
    require(!cursor.busy, error::cursorAccessFailed, cursor.name.empty() ? "Selection" : cursor.name);
    for (std::size_t begun = 0; begun < cursor.tables.size(); ++begun) {
        try {
            BeginDataAccess(cursor.tables[begun]->data, mode);
        } catch (...) {
            // If the third table fails, only the first two are ended, and the caller gets the
            // failure that stopped the begin.
            attempt([&] { endAccess(std::span(cursor.tables).first(begun)); });
            throw;
        }
    }
    // Counted only once all tables have begun, so a failed begin needs no EndCursorAccess.
    ++cursor.accessCount;
}

void EndCursorAccess(QueryCursor& cursor) {
    // An end without an open access does nothing.
    if (cursor.accessCount == 0) return;
    // The count goes down first, so the access is no longer counted even if ending a table throws.
    --cursor.accessCount;
    endAccess(cursor.tables);
}

std::int32_t GetCursorRowCount(const QueryCursor& cursor) {
    // Without tables, front and back would have no element and the division below would be by
    // zero.
    if (cursor.tables.empty()) return 0;
    switch (cursor.kind) {
        case CursorKind::SingleTable:
        case CursorKind::Selection: return cursor.tables.front()->data.rowCount;
        case CursorKind::IndexJoin: return cursor.tables.back()->data.rowCount;
        // Six entries for two tables make three rows.
        case CursorKind::RowListJoin: return static_cast<std::int32_t>(cursor.rowList.size() / cursor.tables.size());
    }
    return 0;
}

bool EvaluateCursorCondition(const QueryCursor& cursor) {
    const std::optional<TableValue> value = EvaluateConstExpr(cursor.condition);
    // A condition that yields no value counts as not met.
    return value && IsValueTrue(*value);
}

}  // namespace tabrix
