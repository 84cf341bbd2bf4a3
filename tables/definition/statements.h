#pragma once

#include <string_view>

#include "tables/definition/definition.h"
#include "tables/syntax/scanner.h"

/// Runs the statements that the library understands. Those of a file only describe it: a file from elsewhere can't
/// make the library write, rename or delete anything.
namespace tabrix LU_DOOR {

enum class StatementKind { None, Table, View };

/// What the statements of a file have said.
struct TableDefinitionRequest {
    TableDefinition definition;
    StatementKind kind = StatementKind::None;
    ViewCollector* view = nullptr;  ///< When given, Open Table and Create View are described here instead of refused.
};

/// Runs statements up to the end of the input or the first that fails, which throws. Without a request they are the
/// library's own and may register tables.
void InterpretStatements(Scanner& scanner, TableDefinitionRequest* request);

void RunStatementText(std::string_view text);

/// Gives a definition the metadata block whose text follows its "begin_metadata".
void takeMetadata(std::string_view text, TableDefinition& definition);

}  // namespace tabrix
