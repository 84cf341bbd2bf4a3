// How a query is searched; query_cursor.h tells who uses queries.
#pragma once

#include <cstdint>
#include <memory>
#include <unordered_map>

#include "tables/index/key_walk.h"
#include "tables/table/query_cursor.h"

namespace tabrix LU_DOOR {

/// A search through the rows of a query in the order of an expression. The query must outlive it.
class IndexCursor {
public:
    enum class Kind : std::uint8_t {
        Expression = 1,   ///< Through an index of the query's own.
        Field = 2,        ///< Through a table's field index, whose rows are the query's.
        MappedField = 3,  ///< The same, where a row list picks some of the table's rows.
    };

    /// Takes the index of a table's field, and builds it if need be, where the expression is that field and most of
    /// the table's rows are the query's; else, and with `unique` or `expressionOnly`, an index of the query.
    static IndexCursor PrepareIndexedSearch(QueryCursor& query, const CompiledExpr& expression, bool unique = false,
                                            bool expressionOnly = false);

    Kind kind() const { return kind_; }

    /// The position in the query of the entry that the command finds; 0 for none.
    std::int32_t SearchIndexKey(KeyCommand command, const TableValue& value = {});
    std::int32_t CountIndexEntries();

private:
    explicit IndexCursor(QueryCursor& query) : query_(&query) {}

    bool takeFieldIndex(ColumnReference column);
    std::int32_t move(KeyWalk& walk, KeyCommand command, const TableValue& value);
    std::int32_t positionOf(std::int32_t row) const;

    QueryCursor* query_;
    Kind kind_ = Kind::Expression;
    std::shared_ptr<ExpressionIndex> expressionIndex_;
    TableObject* table_ = nullptr;
    std::size_t field_ = 0;
    /// For each row of the table that the row list holds, its first position there.
    std::unordered_map<std::int32_t, std::int32_t> positions_;
    KeyWalk walk_;
};

}  // namespace tabrix
