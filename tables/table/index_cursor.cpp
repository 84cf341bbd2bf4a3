/*
 * Searches a query either through the index of a table's field or through an ExpressionIndex of
 * the query. PrepareIndexedSearch makes the choice once, and move then serves both ways, so that
 * callers get query positions in either case. SearchIndexKey goes on from where walk_ stands,
 * which makes the order of its calls matter.
 */
#include "tables/table/index_cursor.h"

#include <algorithm>

#include "tables/errors/cleanup.h"
#include "tables/table/expression_index.h"

namespace tabrix {
namespace {

/// With more rows of a table than this for each of the query's, a walk would mostly pass over entries.
constexpr std::int32_t maxRowsPerListedRow = 9;

IndexCursor::Kind bestKind(const QueryCursor& query, const TableObject& table) {
    using enum IndexCursor::Kind;
    if (table.data.type == TableDataType::Odbc) return Expression;
    // Outside a row list, a position is the row number of the query's last table, so only that
    // table's index gives positions directly.
    if (query.kind != CursorKind::RowListJoin) return &table == query.tables.back() ? Field : Expression;
    // The division drops the remainder: for 100 listed rows, a table of 999 rows gives 9 and is
    // mapped, while one of 1000 gives 10 and is not. An empty list counts as one row.
    return table.data.rowCount / std::max(GetCursorRowCount(query), 1) <= maxRowsPerListedRow ? MappedField
                                                                                              : Expression;
}

bool ensureFieldIndex(TableObject& table, std::size_t field) {
    // An index that the field already has is used only if it is not unique; otherwise the search
    // turns to the query's own index.
    if (const auto& link = table.fields().at(field).link) return !link->unique;
    return attempt([&] { indexField(table, field); });
}

std::shared_ptr<ExpressionIndex> GetExpressionIndex(QueryCursor& query, const CompiledExpr& expression, bool unique) {
    // Cursors that search by the same expression share one index, but the unique and the plain
    // form are kept apart.
    for (const auto& index : query.expressionIndexes) {
        if (index->isFor(expression, unique)) return index;
    }
    return query.expressionIndexes.emplace_back(std::make_shared<ExpressionIndex>(expression, unique));
}

}  // namespace

IndexCursor IndexCursor::PrepareIndexedSearch(QueryCursor& query, const CompiledExpr& expression, bool unique,
                                              bool expressionOnly) {
    IndexCursor cursor(query);
    const auto column = unique || expressionOnly ? std::nullopt : GetColumnRefOperand(expression);
    // When takeFieldIndex returns false it has changed nothing, so kind_ is still Expression for
    // the lines below.
    if (column && cursor.takeFieldIndex(*column)) return cursor;
    cursor.expressionIndex_ = GetExpressionIndex(query, expression, unique);
    cursor.expressionIndex_->refresh(query);
    return cursor;
}

bool IndexCursor::takeFieldIndex(ColumnReference column) {
    const auto& tables = query_->tables;
    const auto place = static_cast<std::size_t>(std::ranges::find(tables, column.table) - tables.begin());
    // The column may belong to a table that is not part of this query.
    if (place == tables.size()) return false;
    const Kind kind = bestKind(*query_, *tables[place]);
    if (kind == Kind::Expression || !ensureFieldIndex(*tables[place], column.column)) return false;
    kind_ = kind;
    table_ = tables[place];
    field_ = column.column;
    if (kind == Kind::MappedField) {
        for (std::int32_t position = 1; position <= GetCursorRowCount(*query_); ++position) {
            // The row list is flat, with one entry per table for each position: with 3 tables,
            // position 2 of the table at place 1 is entry 4. emplace leaves the first position of
            // a repeated row in place.
            positions_.emplace(query_->rowList[(position - 1) * tables.size() + place], position);
        }
    }
    return true;
}

std::int32_t IndexCursor::positionOf(std::int32_t row) const {
    if (kind_ != Kind::MappedField) return row;
    const auto found = positions_.find(row);
    return found != positions_.end() ? found->second : 0;
}

std::int32_t IndexCursor::move(KeyWalk& walk, KeyCommand command, const TableValue& value) {
    if (kind_ != Kind::Expression) {
        return table_->indexes.moveWalk(field_, walk, command, value,
                                        [&](std::int32_t row) { return positionOf(row); });
    }
    // Rows may have changed since the last call, so the index is brought up to date before each
    // move; a new filling also moves the query.
    expressionIndex_->refresh(*query_);
    IndexTree tree = expressionIndex_->tree();
    const FieldRecord& shape = expressionIndex_->shape();
    IndexKey key(tree.keyLength());
    // A value that cannot be stored in the shape of the keys finds nothing. Commands that take no
    // key skip the conversion.
    if (TakesKey(command) && !StoreValueInField(value, shape.type, shape.decimals, key)) return 0;
    return walk.move(tree, command, key, &IndexTree::Entry::row);
}

std::int32_t IndexCursor::SearchIndexKey(KeyCommand command, const TableValue& value) {
    return move(walk_, command, value);
}

std::int32_t IndexCursor::CountIndexEntries() {
    // A walk of its own leaves the place of walk_ untouched.
    KeyWalk walk;
    std::int32_t count = 0;
    while (move(walk, KeyCommand::Next, {}) != 0) ++count;
    return count;
}

}  // namespace tabrix
