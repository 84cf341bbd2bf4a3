#pragma once

#include "tables/access/definition/definition.h"
#include "tables/access/syntax/scanner.h"

namespace tabrix {

/// Reads "Definition Table" and its clauses, up to the metadata or the end of the input; false after pushing an error.
bool parseTableStatement(Scanner& scanner, TableDefinition& definition);

}  // namespace tabrix
