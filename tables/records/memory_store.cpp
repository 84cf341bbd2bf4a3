#include "tables/records/memory_store.h"

#include <algorithm>
#include <new>

namespace tabrix {
namespace {

/// Null for a row that is missing, or was stored with other fields.
RowNode* nodeFor(RowListHolder& holder, std::int32_t row, const FieldList& fields) {
    RowNode* node = FindRowNode(holder, row);
    return node != nullptr && node->values.size() == fields.size() ? node : nullptr;
}

}  // namespace

bool CreateMemoryStore(std::unique_ptr<RowListHolder>& holder, geo::ObjectStore& store,
                       const geo::CoordSysContext* context) {
    geo::DestroyObjectStore(store);
    if (context != nullptr) store.memorySystem = *context;
    if (!holder) holder.reset(new (std::nothrow) RowListHolder);
    if (holder) holder->nextRow = 0;
    return holder != nullptr;
}

RowNode* FindRowNode(RowListHolder& holder, std::int32_t row) {
    const auto found = holder.places.find(row);
    return found != holder.places.end() ? &holder.nodes[found->second] : nullptr;
}

bool InsertMemoryRow(RowListHolder& holder, std::int32_t row, const FieldList& fields) {
    const std::size_t place = holder.nodes.size();
    try {
        RowNode& node = holder.nodes.emplace_back(RowNode{row, std::vector<TableValue>(fields.size())});
        std::ranges::transform(fields, node.values.begin(), &FieldRecord::value);
        holder.places.try_emplace(row, place);
    } catch (const std::bad_alloc&) {
        holder.nodes.resize(place);
        return false;
    }
    holder.nextRow = std::max<std::int64_t>(holder.nextRow, row) + 1;
    return true;
}

bool UpdateMemoryRow(RowListHolder& holder, std::int32_t row, const FieldList& fields) {
    RowNode* node = nodeFor(holder, row, fields);
    if (node == nullptr) return false;
    for (std::size_t i = 0; i < fields.size(); ++i) {
        if (!fields[i].changed) continue;
        // Converted aside, since a failed conversion empties its target.
        TableValue converted{.kind = node->values[i].kind};
        if (!AssignValue(converted, fields[i].value)) return false;
        node->values[i] = std::move(converted);
    }
    return true;
}

bool ReadMemoryRow(RowListHolder& holder, std::int32_t row, FieldList& fields) {
    const RowNode* node = nodeFor(holder, row, fields);
    if (node == nullptr) return false;
    for (std::size_t i = 0; i < fields.size(); ++i) {
        if (!AssignValue(fields[i].value, node->values[i])) return false;
    }
    return true;
}

}  // namespace tabrix
