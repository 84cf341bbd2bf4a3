#pragma once

#include "tables/definition/definition.h"
#include "tables/syntax/scanner.h"

namespace tabrix {

/// Reads "Definition Table" and its clauses, up to the metadata or the end of the input; false after pushing an error.
bool parseTableStatement(Scanner& scanner, TableDefinition& definition);

}  // namespace tabrix
