// What a query is searched by; query_cursor.h tells who uses queries.
#pragma once

#include <cstdint>
#include <optional>

#include "tables/index/index_tree.h"
#include "tables/table/query_cursor.h"

namespace tabrix {

/// An index of a query's positions by the value of an expression, which lives in memory for as long as the query. An
/// expression that is neither a column nor a constant counts as the Integer 0.
class ExpressionIndex {
public:
    ExpressionIndex(CompiledExpr expression, bool unique);
    ExpressionIndex(const ExpressionIndex&) = delete;
    ExpressionIndex& operator=(const ExpressionIndex&) = delete;

    bool isFor(const CompiledExpr& expression, bool unique) const {
        return expression == expression_ && unique == unique_;
    }
    /// The type, width and decimals of the expression's values.
    const FieldRecord& shape() const { return shape_; }

    /// Fills the index when the query's rows have changed since it was last filled; that moves the query. Fails with
    /// 389.
    void refresh(QueryCursor& query);
    /// The index's tree; call `refresh` first.
    IndexTree tree() { return {*pages_, slot_, 1}; }

private:
    void gather(QueryCursor& query, IndexEntries& entries) const;

    CompiledExpr expression_;
    bool unique_;
    std::optional<ColumnReference> column_;
    FieldRecord shape_;
    std::optional<std::uint64_t> filledAtChange_;
    FileId noFile_;
    std::optional<IndexPages> pages_;
    IndexSlot slot_;
};

}  // namespace tabrix
