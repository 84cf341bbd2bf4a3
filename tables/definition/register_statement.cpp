#include "tables/definition/register_statement.h"

#include "platform/text.h"
#include "tables/definition/registration.h"
#include "tables/definition/style_clauses.h"
#include "tables/definition/type_clause.h"
#include "tables/syntax/clauses.h"
#include "tables/table_error.h"

namespace tabrix {
namespace {

bool acceptTypeName(Scanner& scanner, std::string_view name) {
    if (!scanner.TokenIs(TokenClass::String) || !platform::equalsNoCase(scanner.token().text, name)) return false;
    scanner.NextToken();
    return true;
}

void skipRasterOptions(Scanner& scanner) {
    if (scanner.accept("controlpoints")) {
        do {
            ParsePointPair(scanner);
            ParseIntPair(scanner);
        } while (scanner.accept(","));
    }
    if (scanner.accept("coordsys")) parseCoordSys(scanner);
    scanner.accept("interactive");
}

void skipMapServiceOptions(Scanner& scanner) {
    scanner.ExpectToken("coordsys");
    parseCoordSys(scanner);
    while (scanner.TokenIs("charset")) ParseCharsetName(scanner);
}

void skipPen(Scanner& scanner) {
    scanner.ExpectToken("pen");
    ParsePenClause(scanner);
}

/// False when no option of the universal format stands here.
bool skipUniversalOption(Scanner& scanner) {
    if (scanner.accept("linestyle")) {
        skipPen(scanner);
    } else if (scanner.accept("regionstyle")) {
        skipPen(scanner);
        scanner.ExpectToken("brush");
        ParseBrushClause(scanner);
    } else if (scanner.accept("symbol")) {
        ParseSymbolClause(scanner);
    } else if (scanner.accept("font")) {
        ParseFontClause(scanner);
    } else if (scanner.accept("schema") || scanner.accept("format")) {
        ParseString(scanner);
    } else if (scanner.accept("coordsys")) {
        parseCoordSys(scanner);
    } else if (scanner.accept("use")) {
        scanner.ExpectToken("color");
    } else if (scanner.accept("settings")) {
        do {
            ParseString(scanner);
        } while (scanner.accept(","));
    } else {
        return scanner.accept("singlefile") || scanner.accept("database");
    }
    return true;
}

void parseShapeOptions(Scanner& scanner, TypeClause& clause) {
    scanner.ExpectToken("coordsys");
    if (!scanner.accept("auto")) clause.shapeCoordSys = parseCoordSys(scanner);
    if (scanner.accept("persistentcache") && !scanner.accept("on")) scanner.accept("off");
}

TypeClause parseRegisteredType(Scanner& scanner) {
    if (acceptTypeName(scanner, "GRID") || acceptTypeName(scanner, "RASTER")) {
        skipRasterOptions(scanner);
    } else if (acceptTypeName(scanner, "WMS")) {
        skipMapServiceOptions(scanner);
    } else {
        TypeClause clause = ParseTypeClause(scanner, TypeContext::Registration);
        if (clause.origin == DataOrigin::Wfs) {
            skipMapServiceOptions(scanner);
        } else if (clause.type == TableDataType::Transient) {
            while (skipUniversalOption(scanner)) continue;
        } else {
            if (clause.isShapeFile()) parseShapeOptions(scanner, clause);
            return clause;
        }
    }
    // A type that can't be registered is refused behind its options, so that a syntax error comes first.
    throw TableError(error::rasterTable);
}

}  // namespace

void runRegisterStatement(Scanner& scanner) {
    scanner.ExpectToken("register");
    scanner.ExpectToken("table");
    const std::string dataPath = ParseString(scanner);
    scanner.ExpectToken("type");
    const TypeClause clause = parseRegisteredType(scanner);
    const std::string tabPath = scanner.accept("into") ? ParseTableFileName(scanner) : TabPathForFile(dataPath);
    require(!isInUseForRegistration(tabPath, dataPath, clause.type), error::fileInUse, dataPath);
    RegisterTableFile(NormalisePath(tabPath), NormalisePath(dataPath), clause);
}

}  // namespace tabrix
