#include "tables/definition/register_statement.h"

#include "platform/text.h"
#include "tables/definition/registration.h"
#include "tables/definition/style_clauses.h"
#include "tables/definition/type_clause.h"
#include "tables/errors/error_list.h"
#include "tables/errors/export_frame.h"
#include "tables/syntax/clauses.h"

namespace tabrix {
namespace {

bool acceptTypeName(Scanner& scanner, std::string_view name) {
    if (!scanner.TokenIs(TokenClass::String) || !platform::equalsNoCase(scanner.token().text, name)) return false;
    scanner.NextToken();
    return true;
}

bool skipCoordSys(Scanner& scanner) {
    std::optional<geo::CoordSysContext> system;
    return parseCoordSys(scanner, system);
}

bool skipRasterOptions(Scanner& scanner) {
    if (scanner.accept("controlpoints")) {
        do {
            if (!ParsePointPair(scanner) || !ParseIntPair(scanner)) return false;
        } while (scanner.accept(","));
    }
    if (scanner.accept("coordsys") && !skipCoordSys(scanner)) return false;
    scanner.accept("interactive");
    return true;
}

bool skipMapServiceOptions(Scanner& scanner) {
    if (!scanner.ExpectToken("coordsys") || !skipCoordSys(scanner)) return false;
    while (scanner.TokenIs("charset")) {
        if (!ParseCharsetName(scanner)) return false;
    }
    return true;
}

/// Nothing when no option of the universal format stands here, else whether it was read.
std::optional<bool> skipUniversalOption(Scanner& scanner) {
    const auto pen = [&] { return scanner.ExpectToken("pen") && ParsePenClause(scanner); };
    if (scanner.accept("linestyle")) return pen();
    if (scanner.accept("regionstyle")) return pen() && scanner.ExpectToken("brush") && ParseBrushClause(scanner);
    if (scanner.accept("symbol")) return ParseSymbolClause(scanner).has_value();
    if (scanner.accept("font")) return ParseFontClause(scanner).has_value();
    if (scanner.accept("schema") || scanner.accept("format")) return ParseString(scanner).has_value();
    if (scanner.accept("coordsys")) return skipCoordSys(scanner);
    if (scanner.accept("use")) return scanner.ExpectToken("color");
    if (scanner.accept("singlefile") || scanner.accept("database")) return true;
    if (!scanner.accept("settings")) return std::nullopt;
    do {
        if (!ParseString(scanner)) return false;
    } while (scanner.accept(","));
    return true;
}

bool parseShapeOptions(Scanner& scanner, TypeClause& clause) {
    if (!scanner.ExpectToken("coordsys")) return false;
    if (!scanner.accept("auto") && !parseCoordSys(scanner, clause.shapeCoordSys)) return false;
    if (scanner.accept("persistentcache") && !scanner.accept("on")) scanner.accept("off");
    return true;
}

/// A type that can't be registered is refused only when its options were read, so that a syntax error comes first.
std::nullopt_t refuseType(bool optionsRead) {
    if (optionsRead) PushError(error::rasterTable);
    return std::nullopt;
}

std::optional<TypeClause> parseRegisteredType(Scanner& scanner) {
    if (acceptTypeName(scanner, "GRID") || acceptTypeName(scanner, "RASTER")) {
        return refuseType(skipRasterOptions(scanner));
    }
    if (acceptTypeName(scanner, "WMS")) return refuseType(skipMapServiceOptions(scanner));

    std::optional<TypeClause> clause = ParseTypeClause(scanner, TypeContext::Registration);
    if (!clause) return std::nullopt;
    if (clause->origin == DataOrigin::Wfs) return refuseType(scanner.ExpectToken("coordsys") && skipCoordSys(scanner));
    if (clause->type == TableDataType::Transient) {
        std::optional<bool> read = true;
        while (read == true) read = skipUniversalOption(scanner);
        return refuseType(!read.has_value());
    }
    if (clause->isShapeFile() && !parseShapeOptions(scanner, *clause)) return std::nullopt;
    return clause;
}

}  // namespace

bool runRegisterStatement(Scanner& scanner) {
    if (!scanner.ExpectToken("register") || !scanner.ExpectToken("table")) return false;
    const std::optional<std::string> dataPath = ParseString(scanner);
    if (!dataPath || !scanner.ExpectToken("type")) return false;
    const std::optional<TypeClause> clause = parseRegisteredType(scanner);
    if (!clause) return false;
    const auto tabPath = scanner.accept("into") ? ParseTableFileName(scanner) : TabPathForFile(*dataPath);
    if (!tabPath || scanner.failed()) return false;

    return runGuarded(false, [&] {
        require(!isInUseForRegistration(*tabPath, *dataPath, clause->type), error::fileInUse, *dataPath);
        RegisterTableFile(NormalisePath(*tabPath), NormalisePath(*dataPath), *clause);
        return true;
    });
}

}  // namespace tabrix
