/*
 * Keeps a query as rows of codes beside a table of condition slots, and edits the two together. A
 * row names a condition by QueryFirstCondition plus the index of its slot, so rows can be grouped
 * without touching the conditions. For the engine, the rows are strung together into one sequence
 * of codes, which can be checked for its brackets and connectors without the query itself.
 */
#include "ui/analysis/query/grid_query.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

#include "gridfile/format/grid_header.h"

namespace gridman {
namespace {

using Connector = GridQuery::Connector;
using Row = GridQuery::Row;

// Codes have 16 bits. With this many slots the last one gets the code UINT16_MAX - 1, so the sum
// in insert cannot overflow.
constexpr std::size_t mostClauses = UINT16_MAX - spatial::QueryFirstCondition;

// Rows "a", joined by OR, and "b" become "( a OR b )" with the codes start, a, OR, b, end. Within
// the loop group.connector holds the connector of the member before; after it, that of the last
// member, so the group is joined to the next row as its last member was.
Row bracketed(std::span<const Row> members) {
    Row group{"(", {spatial::QueryGroupStart}};
    for (const Row& member : members) {
        if (&member != &members.front()) {
            group.text += ' ' + connectorText(group.connector);
            group.codes.push_back(group.connector == Connector::And ? spatial::QueryAnd : spatial::QueryOr);
        }
        group.text += ' ' + member.text;
        group.codes.insert(group.codes.end(), member.codes.begin(), member.codes.end());
        group.connector = member.connector;
    }
    group.text += " )";
    group.codes.push_back(spatial::QueryGroupEnd);
    return group;
}

// Takes only codes from QueryFirstCondition on; a lower one would wrap round to a huge index.
std::size_t slotOf(std::uint16_t code) {
    return static_cast<std::size_t>(code - spatial::QueryFirstCondition);
}

}  // namespace

QueryExtent QueryExtent::of(const gridfile::GridHeader& grid) {
    return {grid.cellSize, grid.xmin, grid.xmax, grid.ymin, grid.ymax};
}

// Has to start from the extent of a grid: a default one would hold the cell size at 0 and keep the
// origin inside the edges.
void QueryExtent::include(const QueryExtent& other) {
    *this = {std::min(cellSize, other.cellSize), std::min(xmin, other.xmin), std::max(xmax, other.xmax),
             std::min(ymin, other.ymin), std::max(ymax, other.ymax)};
}

bool QueryExtent::makesGrid() const {
    const GridDimensions size = dimensions();
    return std::min(size.columns, size.rows) > 1 && std::max(size.columns, size.rows) <= mostNodesPerSide;
}

const GridQueryCondition& GridQuery::conditionOf(int row) const {
    return slots_.at(slotOf(rows_.at(row).codes.front()));
}

void GridQuery::insert(int row, const QueryClause& clause) {
    // A null grid marks a free slot, so a clause must come with a grid. The first free slot is
    // used again: after slot 1 of 0, 1 and 2 is freed, the next clause goes there.
    const auto isFree = [](const GridQueryCondition& condition) { return condition.grid == nullptr; };
    const auto slot = static_cast<std::size_t>(std::ranges::find_if(slots_, isFree) - slots_.begin());
    // Thrown before anything is changed, so the query stays as it was.
    if (slot == mostClauses) throw std::length_error("A query cannot have more conditions.");
    if (slot == slots_.size()) slots_.emplace_back();
    slots_[slot] = clause.condition;

    const bool isLast = row == count();
    // The former last row had no connector and now needs one. Elsewhere the row before keeps its
    // own: x put before b in "a OR b" gives "a OR x AND b".
    if (isLast && !empty()) rows_.back().connector = Connector::And;
    const auto code = static_cast<std::uint16_t>(spatial::QueryFirstCondition + slot);
    rows_.insert(rows_.begin() + row, Row{clause.text, {code}, isLast ? Connector::None : Connector::And});
}

void GridQuery::replace(int row, const QueryClause& clause) {
    slots_.at(slotOf(rows_.at(row).codes.front())) = clause.condition;
    rows_[row].text = clause.text;
}

void GridQuery::remove(int row) {
    for (const std::uint16_t code : rows_.at(row).codes) {
        // A group frees the slots of all its clauses. They are emptied, not erased, because
        // erasing would shift the later slots away from the codes that name them.
        if (code >= spatial::QueryFirstCondition) slots_[slotOf(code)] = {};
    }
    rows_.erase(rows_.begin() + row);
    if (!empty()) rows_.back().connector = Connector::None;
}

void GridQuery::bracket(int first, int members) {
    // The group is complete before it overwrites its first member; then the other members go.
    // Bracketing 2 rows from row 1 of a, b, c, d leaves a, the group of b and c, and d. The range
    // must lie within the rows.
    rows_.at(first) = bracketed(rows().subspan(first, members));
    rows_.erase(rows_.begin() + first + 1, rows_.begin() + first + members);
}

void GridQuery::toggleConnector(int row) {
    Connector& connector = rows_.at(row).connector;
    if (connector != Connector::None) connector = connector == Connector::And ? Connector::Or : Connector::And;
}

std::vector<std::uint16_t> GridQuery::logic() const {
    // The outer brackets are needed: faultOfLogic takes a code outside of any open group as
    // unpaired.
    std::vector<std::uint16_t> codes = bracketed(rows_).codes;
    codes.push_back(spatial::QueryEnd);
    return codes;
}

QString connectorText(Connector connector) {
    return connector == Connector::And ? "AND" : connector == Connector::Or ? "OR" : "";
}

const char* faultOfLogic(std::span<const std::uint16_t> codes) {
    constexpr const char* unpaired = "Error: Brackets not paired!!";
    constexpr std::uint16_t noneYet = 0;
    // One entry for each open group, holding the connector last met in it. A nested group has its
    // own entry, so "( a AND ( b OR c ) )" passes while "( a AND b OR c )" does not.
    std::vector<std::uint16_t> connectorOfOpenGroup;
    for (const std::uint16_t code : codes) {
        if (code == spatial::QueryEnd) break;
        if (code == spatial::QueryGroupStart) {
            connectorOfOpenGroup.push_back(noneYet);
        } else if (connectorOfOpenGroup.empty()) {
            return unpaired;
        } else if (code == spatial::QueryGroupEnd) {
            connectorOfOpenGroup.pop_back();
        } else if (code == spatial::QueryAnd || code == spatial::QueryOr) {
            const std::uint16_t before = std::exchange(connectorOfOpenGroup.back(), code);
            if (before != noneYet && before != code) return "Error evaluating substring";
        }
    }
    return connectorOfOpenGroup.empty() ? nullptr : unpaired;
}

}  // namespace gridman
