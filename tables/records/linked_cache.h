#pragma once

// A table whose rows are slow to get may keep a copy of them at hand, as the `link` of its data. The copy is never the
// truth: what it can't answer the table's own driver does, and none of its failures is the table's.

#include <cstddef>
#include <cstdint>

#include "platform/door.h"
#include "tables/geo/systems/plane.h"
#include "tables/records/table_data.h"

namespace tabrix LU_DOOR {

struct LinkedCache {
    /// The part of the map whose rows it holds; all zero while it holds none.
    geo::IntRect extent{0, 0, 0, 0};
    bool switchedOff = false;
    /// Native or memory data with the table's fields, row numbers and character set.
    TableData data;
};

/// Whether a remote table wants such a copy; true for any other data.
bool GetRemoteCacheFlag(const TableData& data);

/// Fills the fields' values from the cache. False when there is none, when it is switched off or has no extent, and
/// when it can't be read or lacks the row.
bool ReadLinkedRecord(TableData& data, std::int32_t row, FieldList& fields);
/// The same for one value, as `ReadDataValue` gives it.
bool readLinkedValue(TableData& data, std::int32_t row, const FieldList& fields, std::size_t field, TableValue& value);

/// Repeats an insert in the cache, if that holds all rows before the new one.
void insertLinkedRecord(TableData& data, std::int32_t row, const FieldList& fields);
/// Repeats an update in the cache, if that holds the row. A cache that can't follow is switched off, so that it never
/// answers with the old values.
void updateLinkedRecord(TableData& data, std::int32_t row, const FieldList& fields);

/// Begins the cache's access. One in a file stays open for writing through it; only here does its failure count.
void beginLinkedAccess(TableData& data);
void endLinkedAccess(TableData& data);

}  // namespace tabrix
