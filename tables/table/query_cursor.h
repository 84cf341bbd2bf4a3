// Queries over open tables, for a host that runs its own in our process: this header is where they begin, the others
// are navigation.h, index_cursor.h and expression_index.h. The operations of this library, the tools and the desk never
// go through them; they read rows with `Table` (open_table.h).
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "tables/syntax/expression.h"
#include "tables/table/table.h"

namespace tabrix LU_DOOR {

/// How a query shows one field of a table.
struct ColumnDescription {
    std::string name;
    FieldType type = FieldType::Empty;
    int textWidth = 0;
    int decimals = 0;
    bool updatable = false;
    int displayWidth = 0;
    CompiledExpr reference;  ///< The column itself, as an expression.
};

enum class CursorKind : std::uint8_t {
    SingleTable = 1,
    IndexJoin = 2,    ///< The last table drives; the others are reached through their indexes.
    RowListJoin = 3,  ///< The rows are listed.
    Selection = 4,
};

/// The two fields, counted from 0, by which a table is joined to the one behind it.
struct CursorJoin {
    std::size_t field = 0;
    std::size_t fieldOfNext = 0;
};

class ExpressionIndex;

/// The way through the rows of a table, or of a join of tables, which must outlive it.
struct QueryCursor {
    std::string name;
    CursorKind kind = CursorKind::SingleTable;
    std::vector<TableObject*> tables;
    std::vector<ColumnDescription> columns;
    std::vector<std::int32_t> rowList;  ///< For each row of a `RowListJoin`, one row number of each table.
    std::vector<CursorJoin> joins;      ///< Of an `IndexJoin`, one for each table but the last.
    std::vector<std::shared_ptr<ExpressionIndex>> expressionIndexes;
    std::int32_t position = 0;  ///< The current row from 1; 0 before the first.
    CompiledExpr condition;
    bool hasObjects = false;
    bool readOnly = false;
    bool busy = false;  ///< It is being changed, and no access may begin.
    int accessCount = 0;
};

/// The cursor over all rows and fields of one table.
QueryCursor OpenQueryCursor(TableObject& table);

/// How the cursor shows a column of one of its tables; `column` counts from 0.
ColumnDescription BuildColumnDescription(const QueryCursor& cursor, const TableObject& table, int column);

/// Begins access to all tables of the cursor, or fails with none begun. Accesses nest.
void BeginCursorAccess(QueryCursor& cursor, AccessMode mode = AccessMode::Read);
/// Ends the access to the cursor's tables, also when rows can't be written.
void EndCursorAccess(QueryCursor& cursor);

std::int32_t GetCursorRowCount(const QueryCursor& cursor);

/// Whether the cursor's condition holds: true without one, and for a constant one that is true.
bool EvaluateCursorCondition(const QueryCursor& cursor);

}  // namespace tabrix
