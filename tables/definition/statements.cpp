#include "tables/definition/statements.h"

#include "platform/text.h"
#include "tables/definition/metadata_block.h"
#include "tables/definition/register_statement.h"
#include "tables/definition/table_statement.h"
#include "tables/definition/view_collector.h"
#include "tables/errors/error_list.h"
#include "tables/table_error.h"

namespace tabrix {
namespace {

bool refuse(int id, std::string_view firstText = {}, std::string_view secondText = {}) {
    PushError(id, firstText, secondText);
    return false;
}

bool isWord(const Scanner& scanner, std::string_view word) {
    return scanner.TokenIs(TokenClass::Name) && platform::equalsNoCase(scanner.token().text, word);
}

/// Tells, by its error, what a file is that opens other tables.
bool refuseOpen(Scanner& scanner) {
    while (!scanner.atEnd()) {
        if (scanner.accept("type")) {
            if (isWord(scanner, "QUERY")) return refuse(error::queryTable);
        } else if (isWord(scanner, "VIEW")) {
            return refuse(error::viewTable);
        } else {
            scanner.NextToken();
        }
    }
    return refuse(error::notATable);
}

bool describeStatement(Scanner& scanner, TableDefinitionRequest& request) {
    const bool opens = scanner.TokenIs("open");
    scanner.NextToken();
    if (!scanner.accept(opens ? "table" : "view")) {
        return refuse(error::keywordExpected, scanner.TokenToText(), opens ? "open" : "create");
    }
    if (opens) return request.view->DescribeOpenTable(scanner);
    request.kind = StatementKind::View;
    return request.view->DescribeCreateView(scanner);
}

bool DispatchTabStatement(Scanner& scanner, TableDefinitionRequest* request) {
    if (scanner.TokenIs("definition")) {
        if (!request) return refuse(error::definitionOutsideTable, scanner.TokenToText());
        request->kind = StatementKind::Table;
        return parseTableStatement(scanner, request->definition);
    }
    if (scanner.TokenIs("begin_metadata") && request && request->kind != StatementKind::View) {
        return takeMetadata(scanner.takeRest(), request->definition);
    }
    if (scanner.TokenIs("register") && !request) return runRegisterStatement(scanner);
    if (scanner.TokenIs("compressedpoints")) return refuse(error::compressedPoints);

    if (scanner.TokenIs("open") || scanner.TokenIs("create")) {
        if (request && request->view) return describeStatement(scanner, *request);
        return scanner.TokenIs("open") ? refuseOpen(scanner) : refuse(error::viewTable);
    }
    return refuse(error::statementNotAllowed, scanner.TokenToText());
}

}  // namespace

bool InterpretStatements(Scanner& scanner, TableDefinitionRequest* request) {
    const ErrorMark mark;
    while (!scanner.atEnd()) {
        if (!DispatchTabStatement(scanner, request)) return false;
    }
    return !scanner.failed() && !mark.pushedSince();
}

bool RunStatementText(std::string_view text) {
    Scanner scanner(text);
    return InterpretStatements(scanner, nullptr);
}

bool takeMetadata(std::string_view text, TableDefinition& definition) {
    std::optional<MetadataTree> metadata = ReadMetadataBlock(text, definition.charset);
    if (!metadata) return false;
    definition.metadata = std::move(*metadata);
    if (!definition.metadata.isReadOnly()) definition.readOnly = false;
    return true;
}

}  // namespace tabrix
