#pragma once

#include <vector>

#include "tables/open_table.h"

namespace tabrix LU_DOOR {

/// The fields of a table for one of our own that takes over its rows by `Table::cell`. There an integer can't be
/// missing, but a Float can: so an integer column in which another program has left out numbers becomes one of Floats.
/// Another row is the current one afterwards.
std::vector<TbxlFieldInfo> fieldsForCopy(Table& table);

}  // namespace tabrix
