/*
 * Keeps rows as nodes in the order of their insertion, with a map from row number to place for
 * finding them. Reads and updates find their node through that map and convert value by value
 * between the fields' kinds and the stored ones.
 */
#include "tables/records/memory_store.h"

#include <algorithm>

namespace tabrix {
namespace {

/// Null for a row that is missing, or was stored with other fields.
RowNode* nodeFor(RowListHolder& holder, std::int32_t row, const FieldList& fields) {
    RowNode* node = FindRowNode(holder, row);
    return node != nullptr && node->values.size() == fields.size() ? node : nullptr;
}

}  // namespace

void CreateMemoryStore(std::unique_ptr<RowListHolder>& holder, geo::ObjectStore& store,
                       const geo::CoordSysContext* context) {
    geo::DestroyObjectStore(store);
    if (context != nullptr) store.memorySystem = *context;
    if (!holder) holder = std::make_unique<RowListHolder>();
    holder->nextRow = 0;
}

RowNode* FindRowNode(RowListHolder& holder, std::int32_t row) {
    const auto found = holder.places.find(row);
    return found != holder.places.end() ? &holder.nodes[found->second] : nullptr;
}

void InsertMemoryRow(RowListHolder& holder, std::int32_t row, const FieldList& fields) {
    RowNode node{row, std::vector<TableValue>(fields.size())};
    std::ranges::transform(fields, node.values.begin(), &FieldRecord::value);
    holder.nodes.push_back(std::move(node));
    // An entry that exists stays, so after row 5 is inserted twice, reads and updates reach the
    // first node only.
    holder.places.try_emplace(row, holder.nodes.size() - 1);
    // From 0, inserting row 5 gives 6, and row 2 after it gives max(6, 2) + 1 = 7. The wider type
    // leaves room above the highest row number.
    holder.nextRow = std::max<std::int64_t>(holder.nextRow, row) + 1;
}

bool UpdateMemoryRow(RowListHolder& holder, std::int32_t row, const FieldList& fields) {
    RowNode* node = nodeFor(holder, row, fields);
    if (node == nullptr) return false;
    for (std::size_t i = 0; i < fields.size(); ++i) {
        if (!fields[i].changed) continue;
        // Converted aside, since a failed conversion empties its target.
        TableValue converted{.kind = node->values[i].kind};
        // Fields before the failing one keep their new values.
        if (!AssignValue(converted, fields[i].value)) return false;
        node->values[i] = std::move(converted);
    }
    return true;
}

bool ReadMemoryRow(RowListHolder& holder, std::int32_t row, FieldList& fields) {
    const RowNode* node = nodeFor(holder, row, fields);
    if (node == nullptr) return false;
    for (std::size_t i = 0; i < fields.size(); ++i) {
        // On failure the fields before this one are already overwritten.
        if (!AssignValue(fields[i].value, node->values[i])) return false;
    }
    return true;
}

}  // namespace tabrix
