#pragma once

#include "tables/definition/definition.h"
#include "tables/syntax/scanner.h"

namespace tabrix {

/// Reads "Definition Table" and its clauses, up to the metadata or the end of the input.
void parseTableStatement(Scanner& scanner, TableDefinition& definition);

}  // namespace tabrix
