#pragma once

#include <string_view>

#include "tables/definition/statements.h"

namespace tabrix {

/// Reads what follows the header of a definition older than version 300.
///
///     DESCRIPTION: Wells
///     FORMAT: DBF Charset ANSI
///     FIELDS: 2
///         Name Char (10) Index 1
///         Depth Decimal (8, 2)
void ReadLegacyDefinition(std::string_view text, TableDefinitionRequest& request);

}  // namespace tabrix
