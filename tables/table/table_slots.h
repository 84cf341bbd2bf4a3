#pragma once

#include <memory>

#include "tables/table/table.h"
#include "tables/table/table_layout.h"

/// The open tables behind the handles. A handle is the number of a slot, from 1.
namespace tabrix LU_DOOR {

/// Puts a table into the first free slot.
TbxlHandle AddTableSlot(std::unique_ptr<TableObject> table);

/// The slot of an open table; whoever empties it frees the handle. Throws 644 for any other handle. The reference lasts
/// until the next table is added.
std::unique_ptr<TableObject>& slotOf(TbxlHandle handle);

inline TableObject& tableOf(TbxlHandle handle) {
    return *slotOf(handle);
}
/// The open table of a handle, for a change. Throws 891 for a table that is open for reading only.
TableObject& changeableTableOf(TbxlHandle handle);

/// The open table that goes by that name, whatever its case; null when there is none.
TableObject* FindTableByAlias(std::string_view alias);

bool isAnyTableOpen();
/// Closes every open table, also when one of them can't be written.
void closeAllTables();

}  // namespace tabrix
