#include "tables/definition/table_statement.h"

#include "platform/text.h"
#include "tables/definition/field_types.h"
#include "tables/definition/type_clause.h"
#include "tables/syntax/clauses.h"
#include "tables/syntax/identifiers.h"
#include "tables/table_error.h"

namespace tabrix {
namespace {

void parseType(Scanner& scanner, TypeClause& data) {
    const std::string& name = scanner.token().text;
    require(!platform::equalsNoCase(name, "RASTER") && !platform::equalsNoCase(name, "WMS"), error::rasterTable);
    data = ParseTypeClause(scanner, TypeContext::Definition);
    require(data.origin != DataOrigin::Query, error::notATable);
    if (data.isShapeFile() && scanner.accept("coordsys")) data.shapeCoordSys = parseCoordSys(scanner);
}

/// Reads a field's line up to its semicolon.
void parseField(Scanner& scanner, FieldRecord& field) {
    field.name = ParseNameValue(scanner);
    require(IsValidColumnName(field.name, scanner.charset()), error::reservedColumnName, field.name);
    ParseFieldType(scanner, field);
    if (scanner.accept("index")) field.link = FieldIndexLink{ParseInteger(scanner), scanner.accept("unique")};
    field.autokey = scanner.TokenIs("autokey");
    field.readOnly = field.autokey || scanner.TokenIs("readonly");
    while (!scanner.atEnd() && !scanner.TokenIs(";")) scanner.NextToken();
}

/// Read as an expression, the count would swallow a first field named like an operator, such as Mod or In.
std::int64_t parseFieldCount(Scanner& scanner) {
    if (scanner.token().kind != TokenKind::Integer) return ParseInteger(scanner);
    const std::int64_t count = scanner.token().integer;
    scanner.NextToken();
    return count;
}

void parseFields(Scanner& scanner, FieldList& fields) {
    scanner.setDirectives(false);
    const std::int64_t count = parseFieldCount(scanner);
    require(count >= 1 && count <= maxDefinedFields, error::numberOutOfRange, std::to_string(count));
    fields.clear();
    for (int number = 1; number <= count; ++number) {
        parseField(scanner, fields.emplace_back());
        scanner.setDirectives(number == count);
        scanner.NextToken();
    }
}

void parseClause(Scanner& scanner, TableDefinition& definition) {
    if (scanner.accept("file")) {
        definition.dataFile = ParseString(scanner);
    } else if (scanner.accept("description")) {
        definition.description = ParseString(scanner);
    } else if (scanner.accept("type")) {
        parseType(scanner, definition.data);
    } else if (scanner.accept("fields")) {
        parseFields(scanner, definition.fields);
    } else {
        if (scanner.TokenIs("readonly")) definition.readOnly = true;
        scanner.NextToken();
    }
}

}  // namespace

void parseTableStatement(Scanner& scanner, TableDefinition& definition) {
    scanner.ExpectToken("definition");
    scanner.ExpectToken("table");
    while (!scanner.atEnd() && !scanner.TokenIs("begin_metadata")) parseClause(scanner, definition);
}

}  // namespace tabrix
