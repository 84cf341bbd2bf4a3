#pragma once

#include <string>
#include <vector>

#include "tables/definition/definition.h"

namespace tabrix {

/// Gives the type of its column to each field that doesn't fit it. `data` was described just now, and is closed.
void fitTypes(TableDefinition& definition, TableData& data, std::vector<FileColumn>& columns, const FieldList& shown,
              const std::string& dataPath);

}  // namespace tabrix
