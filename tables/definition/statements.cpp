#include "tables/definition/statements.h"

#include "platform/text.h"
#include "tables/definition/metadata_block.h"
#include "tables/definition/register_statement.h"
#include "tables/definition/table_statement.h"
#include "tables/definition/view_collector.h"
#include "tables/table_error.h"

namespace tabrix {
namespace {

bool isWord(const Scanner& scanner, std::string_view word) {
    return scanner.TokenIs(TokenClass::Name) && platform::equalsNoCase(scanner.token().text, word);
}

/// Tells, by its error, what a file is that opens other tables.
[[noreturn]] void refuseOpen(Scanner& scanner) {
    while (!scanner.atEnd()) {
        if (scanner.accept("type")) {
            require(!isWord(scanner, "QUERY"), error::queryTable);
        } else {
            require(!isWord(scanner, "VIEW"), error::viewTable);
            scanner.NextToken();
        }
    }
    throw TableError(error::notATable);
}

void describeStatement(Scanner& scanner, TableDefinitionRequest& request) {
    const bool opens = scanner.TokenIs("open");
    scanner.NextToken();
    if (!scanner.accept(opens ? "table" : "view")) {
        throw TableError(error::keywordExpected, scanner.TokenToText(), opens ? "open" : "create");
    }
    if (opens) return request.view->DescribeOpenTable(scanner);
    request.kind = StatementKind::View;
    request.view->DescribeCreateView(scanner);
}

void DispatchTabStatement(Scanner& scanner, TableDefinitionRequest* request) {
    if (scanner.TokenIs("definition")) {
        require(request != nullptr, error::definitionOutsideTable, scanner.TokenToText());
        request->kind = StatementKind::Table;
        return parseTableStatement(scanner, request->definition);
    }
    if (scanner.TokenIs("begin_metadata") && request && request->kind != StatementKind::View) {
        return takeMetadata(scanner.takeRest(), request->definition);
    }
    if (scanner.TokenIs("register") && !request) return runRegisterStatement(scanner);
    require(!scanner.TokenIs("compressedpoints"), error::compressedPoints);

    const bool opens = scanner.TokenIs("open");
    require(opens || scanner.TokenIs("create"), error::statementNotAllowed, scanner.TokenToText());
    if (request && request->view) return describeStatement(scanner, *request);
    require(opens, error::viewTable);
    refuseOpen(scanner);
}

}  // namespace

void InterpretStatements(Scanner& scanner, TableDefinitionRequest* request) {
    while (!scanner.atEnd()) DispatchTabStatement(scanner, request);
}

void RunStatementText(std::string_view text) {
    Scanner scanner(text);
    InterpretStatements(scanner, nullptr);
}

void takeMetadata(std::string_view text, TableDefinition& definition) {
    definition.metadata = ReadMetadataBlock(text, definition.charset);
    if (!definition.metadata.isReadOnly()) definition.readOnly = false;
}

}  // namespace tabrix
