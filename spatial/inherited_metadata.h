#pragma once

#include <string>

#include "platform/door.h"
#include "tables/open_table.h"

namespace spatial LU_DOOR {

/// Appends the metadata blocks of a text file to a table's file, whose own metadata must have been saved. A source
/// that cannot be opened has none. Throws FileError.
void inheritMetadata(const tabrix::Table& table, const std::string& sourcePath);

}  // namespace spatial
