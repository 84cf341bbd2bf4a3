#pragma once

#include "platform/door.h"
#include "tables/open_table.h"

namespace tabrix LU_DOOR {

/// Whether a field (from 1) of the row last fetched is left empty in a text file, a worksheet or a database. A column
/// of numbers reads as 0 there. It reads the row again, so ask only where the answer matters.
bool isBlankCell(const Table& table, int field);

}  // namespace tabrix
