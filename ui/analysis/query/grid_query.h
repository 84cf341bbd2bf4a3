#pragma once

#include <QString>
#include <cstdint>
#include <span>
#include <vector>

#include "platform/door.h"
#include "spatial/records.h"
#include "ui/frame/forms/cell_size.h"

namespace gridman LU_DOOR {

using spatial::GridQueryCondition;

/// Where the nodes of a query's result lie.
struct QueryExtent {
    double cellSize = 0;
    double xmin = 0;
    double xmax = 0;
    double ymin = 0;
    double ymax = 0;

    static QueryExtent of(const gridfile::GridHeader& grid);
    /// Grows to take the other in, with the finer of both cell sizes.
    void include(const QueryExtent& other);

    GridDimensions dimensions() const { return GridDimensions::within(xmax - xmin, ymax - ymin, cellSize); }
    /// Whether it has from 2 to `mostNodesPerSide` columns and rows.
    bool makesGrid() const;
};

/// A condition with the words in which the user reads it: "dem.grd > 100.00".
struct QueryClause {
    GridQueryCondition condition;
    QString text;
};

/// The conditions of a grid query: rows, counted from 0, of which each is a clause or a group of former rows in
/// brackets, and is joined to the next by AND or OR.
class GridQuery {
public:
    enum class Connector { None, And, Or };

    struct Row {
        QString text;
        std::vector<std::uint16_t> codes;       ///< of `spatial::GridQueryCode`
        Connector connector = Connector::None;  ///< only the last row has none

        bool isGroup() const { return codes.size() > 1; }
    };

    std::span<const Row> rows() const { return rows_; }
    int count() const { return static_cast<int>(rows_.size()); }
    bool empty() const { return rows_.empty(); }

    /// The records for the engine. A clause keeps its slot for life; a free one is all zero.
    std::span<const GridQueryCondition> conditions() const { return slots_; }
    /// The condition of a row that is no group.
    const GridQueryCondition& conditionOf(int row) const;

    /// Puts a clause before `row`, or behind all rows for `count()`, joined by AND.
    void insert(int row, const QueryClause& clause);
    /// Gives a row that is no group another clause; it keeps its place, connector and code.
    void replace(int row, const QueryClause& clause);
    void remove(int row);
    void clear() { *this = {}; }
    /// Makes one row of `members` rows, which are at least two.
    void bracket(int first, int members);
    void toggleConnector(int row);

    /// All rows in one pair of brackets, and the end mark.
    std::vector<std::uint16_t> logic() const;

private:
    std::vector<Row> rows_;
    std::vector<GridQueryCondition> slots_;
};

/// "AND", "OR" or nothing.
QString connectorText(GridQuery::Connector connector);

/// What is wrong with a sequence of codes, in words for the user: brackets that don't pair, or AND beside OR in one
/// pair. Null when nothing is.
const char* faultOfLogic(std::span<const std::uint16_t> codes);

}  // namespace gridman
