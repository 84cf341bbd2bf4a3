#include "tables/definition/type_clause.h"

#include <algorithm>

#include "platform/text.h"
#include "tables/errors/message_table.h"
#include "tables/geo/systems/coordsys_clause.h"
#include "tables/geo/systems/coordsys_text.h"
#include "tables/syntax/clauses.h"
#include "tables/table_error.h"

namespace tabrix {
namespace {

struct TypeName {
    int message;
    TableDataType type;
    DataOrigin origin = DataOrigin::Own;
    bool shapeFile = false;
};

constexpr TypeName typeNames[] = {
    {6600, TableDataType::Ascii},
    {6601, TableDataType::Wks},
    {6602, TableDataType::Xls},
    {6603, TableDataType::Dbf},
    {6604, TableDataType::Native},
    {6606, TableDataType::Native, DataOrigin::Linked},
    {6607, TableDataType::Access},
    {6608, TableDataType::Native, DataOrigin::Query},
    {6613, TableDataType::Dbf, DataOrigin::Own, true},
    {6615, TableDataType::Native, DataOrigin::Wfs},
    {6618, TableDataType::Transient},
};

void parseCharsets(Scanner& scanner, CharsetId& charset) {
    while (scanner.TokenIs("charset")) charset = ParseCharsetName(scanner);
}

char parseDelimiter(Scanner& scanner) {
    if (scanner.TokenIs(TokenClass::Number)) return static_cast<char>(ParseInteger(scanner));
    const std::string text = ParseString(scanner);
    return text.empty() ? '\t' : text.front();
}

/// No statement fills the options of other types.
void parseOptions(Scanner&, const auto&) {}

void parseOptions(Scanner& scanner, NativeOptions& options) {
    parseCharsets(scanner, options.charset);
}

void parseOptions(Scanner& scanner, DbfOptions& options) {
    parseCharsets(scanner, options.charset);
}

void parseOptions(Scanner& scanner, DelimitedOptions& options) {
    while (true) {
        parseCharsets(scanner, options.charset);
        if (scanner.accept("titles")) {
            options.titles = true;
        } else if (scanner.accept("delimiter")) {
            options.delimiter = parseDelimiter(scanner);
        } else {
            return;
        }
    }
}

void parseOptions(Scanner& scanner, WorksheetOptions& options) {
    while (true) {
        if (scanner.accept("titles")) {
            options.titles = true;
        } else if (scanner.accept("interactive")) {
            options.interactive = true;
        } else if (scanner.accept("range")) {
            options.range = ParseString(scanner);
        } else {
            return;
        }
    }
}

void parseOptions(Scanner& scanner, AccessOptions& options) {
    scanner.ExpectToken("table");
    options.tableName = ParseString(scanner);
    parseCharsets(scanner, options.charset);
    if (scanner.accept("password")) options.password = ParseString(scanner);
    parseCharsets(scanner, options.charset);
}

std::string charsetText(CharsetId charset, bool legacy) {
    if (!legacy) return " Charset " + QuoteText(GetCharsetName(charset));
    // "ANSI" stands for whichever set is current, so any other set without an older name keeps its own.
    const std::string_view alias = GetCharsetAlias(charset);
    return " Charset " + std::string(FindCharsetByName(alias) == charset ? alias : GetCharsetName(charset));
}

std::string delimiterText(char delimiter) {
    const bool visible = IsPrintableChar(delimiter) && delimiter != '"' && delimiter != '\'' && delimiter != ' ';
    if (visible) return " Delimiter " + QuoteText({&delimiter, 1});
    return platform::formatted(" Delimiter %02d", delimiter);
}

std::string optionsText(const TypeOptions& options, bool legacy) {
    if (const auto* sheet = std::get_if<WorksheetOptions>(&options)) {
        const std::string titles = sheet->titles && !legacy ? " Titles" : "";
        return sheet->range.empty() ? titles : titles + " Range " + QuoteText(sheet->range);
    }
    std::string text;
    if (const auto* delimited = std::get_if<DelimitedOptions>(&options)) {
        text = delimiterText(delimited->delimiter) + (delimited->titles ? " Titles" : "");
    } else if (const auto* access = std::get_if<AccessOptions>(&options)) {
        text = " TABLE " + QuoteText(access->tableName);
    }
    return text + charsetText(DataCharset(options), legacy);
}

}  // namespace

TypeClause ParseTypeClause(Scanner& scanner, TypeContext context) {
    require(scanner.TokenIs(TokenClass::String), error::noTypeName);
    const TypeName* name = std::ranges::find_if(typeNames, [&](const TypeName& each) {
        return platform::equalsNoCase(scanner.token().text, GetMessageText(each.message));
    });
    const bool isKnown =
        name != std::end(typeNames) && (name->origin != DataOrigin::Linked || context == TypeContext::Definition);
    require(isKnown, error::unknownDataType, scanner.token().text);
    scanner.NextToken();

    TypeClause clause{name->type, InitTypeOptions(name->type), name->origin};
    if (name->shapeFile) std::get<DbfOptions>(clause.options).shapeFile = true;
    std::visit([&](auto& options) { parseOptions(scanner, options); }, clause.options);
    return clause;
}

std::optional<geo::CoordSysContext> parseCoordSys(Scanner& scanner) {
    return geo::ParseCoordSysClause(scanner, geo::WithBounds::Yes);
}

std::string typeClauseText(const TypeClause& clause, int version) {
    const TypeName* name = std::ranges::find_if(typeNames, [&](const TypeName& each) {
        return each.type == clause.type && each.origin == clause.origin && each.shapeFile == clause.isShapeFile();
    });
    require(name != std::end(typeNames) && clause.origin != DataOrigin::Query, error::definitionNotWritten);

    const bool legacy = version < statementVersion;
    if (legacy && clause.type == TableDataType::Native) return "";
    std::string text = legacy ? "FORMAT: " : "  Type ";
    text += GetMessageText(name->message) + optionsText(clause.options, legacy) + '\n';
    if (clause.shapeCoordSys) {
        text += "  " + geo::FormatCoordSysClause(*clause.shapeCoordSys, std::string::npos, geo::WithBounds::Yes) + '\n';
    }
    return text;
}

}  // namespace tabrix
