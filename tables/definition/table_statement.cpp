#include "tables/definition/table_statement.h"

#include "platform/text.h"
#include "tables/definition/field_types.h"
#include "tables/definition/type_clause.h"
#include "tables/errors/error_list.h"
#include "tables/syntax/clauses.h"
#include "tables/syntax/identifiers.h"
#include "tables/table_error.h"

namespace tabrix {
namespace {

bool parseType(Scanner& scanner, TypeClause& data) {
    if (platform::equalsNoCase(scanner.token().text, "RASTER") || platform::equalsNoCase(scanner.token().text, "WMS")) {
        PushError(error::rasterTable);
        return false;
    }
    std::optional<TypeClause> clause = ParseTypeClause(scanner, TypeContext::Definition);
    if (!clause) return false;
    if (clause->origin == DataOrigin::Query) {
        PushError(error::notATable);
        return false;
    }
    data = std::move(*clause);
    return !data.isShapeFile() || !scanner.accept("coordsys") || parseCoordSys(scanner, data.shapeCoordSys);
}

/// Reads a field's line up to its semicolon.
bool parseField(Scanner& scanner, FieldRecord& field) {
    std::optional<std::string> name = ParseNameValue(scanner);
    if (!name || !IsValidColumnName(*name, scanner.charset()) || !ParseFieldType(scanner, field)) return false;
    field.name = std::move(*name);

    if (scanner.accept("index")) {
        const std::optional<std::int32_t> number = ParseInteger(scanner);
        if (!number) return false;
        field.link = FieldIndexLink{*number, scanner.accept("unique")};
    }
    field.autokey = scanner.TokenIs("autokey");
    field.readOnly = field.autokey || scanner.TokenIs("readonly");
    while (!scanner.atEnd() && !scanner.TokenIs(";")) scanner.NextToken();
    return true;
}

/// Read as an expression, the count would swallow a first field named like an operator, such as Mod or In.
std::optional<std::int32_t> parseFieldCount(Scanner& scanner) {
    if (scanner.token().kind != TokenKind::Integer) return ParseInteger(scanner);
    const TableValue count = TableValue::ofInteger(scanner.token().integer);
    scanner.NextToken();
    return ValueToInt32(count);
}

bool parseFields(Scanner& scanner, FieldList& fields) {
    scanner.setDirectives(false);
    const std::optional<std::int32_t> count = parseFieldCount(scanner);
    if (!count) return false;
    if (*count < 1 || *count > maxDefinedFields) {
        PushError(error::numberOutOfRange, std::to_string(*count));
        return false;
    }
    fields.clear();
    for (int number = 1; number <= *count; ++number) {
        if (!parseField(scanner, fields.emplace_back())) return false;
        scanner.setDirectives(number == *count);
        scanner.NextToken();
    }
    return true;
}

bool parseClause(Scanner& scanner, TableDefinition& definition) {
    if (scanner.accept("file")) return parseStringInto(scanner, definition.dataFile);
    if (scanner.accept("description")) return parseStringInto(scanner, definition.description);
    if (scanner.accept("type")) return parseType(scanner, definition.data);
    if (scanner.accept("fields")) return parseFields(scanner, definition.fields);
    if (scanner.TokenIs("readonly")) definition.readOnly = true;
    scanner.NextToken();
    return true;
}

}  // namespace

bool parseTableStatement(Scanner& scanner, TableDefinition& definition) {
    if (!scanner.ExpectToken("definition") || !scanner.ExpectToken("table")) return false;
    while (!scanner.atEnd() && !scanner.TokenIs("begin_metadata")) {
        if (!parseClause(scanner, definition)) return false;
    }
    return true;
}

}  // namespace tabrix
