/*
 * Builds an in-memory index that leads from the values of an expression to positions in a query.
 * refresh compares the tables' change counts with those of the last filling and, if they differ,
 * lets gather walk the query and then builds the tree anew. Each value comes from the column's
 * field as NavigateRecord has just read it, or from the constant kept in shape_. After a filling
 * the query stands behind its last row.
 */
#include "tables/table/expression_index.h"

#include <algorithm>

#include "tables/errors/cleanup.h"
#include "tables/table/navigation.h"
#include "tables/table_error.h"

namespace tabrix {
namespace {

constexpr std::uint32_t pageSize = 2048;
constexpr std::size_t maxKeyLength = 255;

FieldRecord shapeOfConstant(const CompiledExpr& expression) {
    const TableValue value = EvaluateConstExpr(expression).value_or(TableValue{.kind = FieldType::Integer});
    // An empty text still gets a width of 1.
    const int width = std::max(static_cast<int>(value.text.size()), 1);
    return {.type = value.kind, .width = width, .decimals = -1, .value = value};
}

std::uint64_t changeCountOf(const QueryCursor& query) {
    std::uint64_t changes = 0;
    // The counts are summed: with 3 and 5 the mark is 8, and one change in either table makes it
    // 9.
    for (const TableObject* table : query.tables) changes += table->data.changeCount;
    return changes;
}

}  // namespace

ExpressionIndex::ExpressionIndex(CompiledExpr expression, bool unique)
    : expression_(std::move(expression)),
      unique_(unique),
      column_(GetColumnRefOperand(expression_)),
      shape_(column_ ? column_->table->fields().at(column_->column) : shapeOfConstant(expression_)) {}

void ExpressionIndex::gather(QueryCursor& query, IndexEntries& entries) const {
    IndexKey key(entries.keyLength());
    NavigateRecord(query, NavigateCommand::BeforeFirst);
    for (Navigated step; !(step = NavigateRecord(query, NavigateCommand::Next)).offEnd;) {
        // A row within the query that could not be read gets no entry, and the walk goes on.
        if (step.row == 0) continue;
        TableValue value = column_ ? column_->table->fields()[column_->column].value : shape_.value;
        if (column_) ConvertStringInPlace(value.text, column_->table->exchangeCharset(), CurrentCharset());
        require(StoreValueInField(value, shape_.type, shape_.decimals, key), error::indexNotCreated, query.name);
        // The entry holds the position in the query, not the row of a table; IndexCursor::move
        // returns it as it stands.
        entries.add(key, query.position);
    }
}

void ExpressionIndex::refresh(QueryCursor& query) {
    if (filledAtChange_ == changeCountOf(query)) return;
    IndexEntries entries(std::min(IndexKeySize(shape_.type, shape_.width), maxKeyLength));
    require(entries.keyLength() > 0, error::indexNotCreated, query.name);
    BeginCursorAccess(query);
    takeAll([&] { gather(query, entries); }, [&] { EndCursorAccess(query); });
    entries.sort();
    if (unique_) entries.dropDuplicates();
    pages_.emplace(noFile_, pageSize, 0, 0);
    slot_ = IndexSlot::forKeys(entries.keyLength(), pageSize);
    tree().build(entries);
    // The mark is set last, so a filling that throws is tried again by the next refresh.
    filledAtChange_ = changeCountOf(query);
}

}  // namespace tabrix
