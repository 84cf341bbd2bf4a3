#pragma once

// Rows that live in memory only. Their numbers are the caller's: they may come in any order, and more than once.

#include <cstddef>
#include <cstdint>
#include <memory>
#include <unordered_map>
#include <vector>

#include "platform/door.h"
#include "tables/geo/store/object_store.h"
#include "tables/values/field.h"

namespace tabrix LU_DOOR {

struct RowNode {
    std::int32_t row = 0;
    std::vector<TableValue> values;  ///< One for each field.
};

struct RowListHolder {
    std::vector<RowNode> nodes;  ///< In the order of their insertion.
    /// The place in `nodes` of the first node of each row number.
    std::unordered_map<std::int32_t, std::size_t> places;
    /// Above every row number inserted since the holder was made or reset.
    std::int64_t nextRow = 0;
};

/// Leaves `store` without objects, in the system `context` if there is one. Makes an empty holder where there is none;
/// an existing one keeps its rows, and only its next row number starts again at 0.
void CreateMemoryStore(std::unique_ptr<RowListHolder>& holder, geo::ObjectStore& store,
                       const geo::CoordSysContext* context);

/// The first node with that row number, or null. Good until the next insertion.
RowNode* FindRowNode(RowListHolder& holder, std::int32_t row);

/// Appends a copy of the fields' values.
void InsertMemoryRow(RowListHolder& holder, std::int32_t row, const FieldList& fields);
/// Converts the values of the fields marked as changed into the kinds of those stored, up to the first that can't be.
/// False then, and when there is no such row.
bool UpdateMemoryRow(RowListHolder& holder, std::int32_t row, const FieldList& fields);
/// Converts the stored values into the kinds of the fields' values. False as above.
bool ReadMemoryRow(RowListHolder& holder, std::int32_t row, FieldList& fields);

}  // namespace tabrix
