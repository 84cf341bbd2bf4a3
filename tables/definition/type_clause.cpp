#include "tables/definition/type_clause.h"

#include <algorithm>

#include "platform/text.h"
#include "tables/errors/error_list.h"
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

bool parseCharsets(Scanner& scanner, CharsetId& charset) {
    while (scanner.TokenIs("charset")) {
        const std::optional<CharsetId> named = ParseCharsetName(scanner);
        if (!named) return false;
        charset = *named;
    }
    return true;
}

bool parseDelimiter(Scanner& scanner, char& delimiter) {
    if (scanner.TokenIs(TokenClass::Number)) {
        const std::optional<std::int32_t> code = ParseInteger(scanner);
        if (code) delimiter = static_cast<char>(*code);
        return code.has_value();
    }
    const std::optional<std::string> text = ParseString(scanner);
    if (text) delimiter = text->empty() ? '\t' : text->front();
    return text.has_value();
}

bool parseOptions(Scanner&, std::monostate) {
    return true;
}

bool parseOptions(Scanner&, RemoteOptions&) {
    return false;
}

bool parseOptions(Scanner& scanner, NativeOptions& options) {
    return parseCharsets(scanner, options.charset);
}

bool parseOptions(Scanner& scanner, DbfOptions& options) {
    return parseCharsets(scanner, options.charset);
}

bool parseOptions(Scanner& scanner, DelimitedOptions& options) {
    while (parseCharsets(scanner, options.charset)) {
        if (scanner.accept("titles")) {
            options.titles = true;
        } else if (!scanner.accept("delimiter")) {
            return true;
        } else if (!parseDelimiter(scanner, options.delimiter)) {
            break;
        }
    }
    return false;
}

bool parseOptions(Scanner& scanner, WorksheetOptions& options) {
    while (true) {
        if (scanner.accept("titles")) {
            options.titles = true;
        } else if (scanner.accept("interactive")) {
            options.interactive = true;
        } else if (!scanner.accept("range")) {
            return true;
        } else if (!parseStringInto(scanner, options.range)) {
            return false;
        }
    }
}

bool parseOptions(Scanner& scanner, AccessOptions& options) {
    if (!scanner.ExpectToken("table") || !parseStringInto(scanner, options.tableName)) return false;
    if (!parseCharsets(scanner, options.charset)) return false;
    if (!scanner.accept("password")) return true;
    return parseStringInto(scanner, options.password) && parseCharsets(scanner, options.charset);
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

std::optional<TypeClause> ParseTypeClause(Scanner& scanner, TypeContext context) {
    if (!scanner.TokenIs(TokenClass::String)) {
        PushError(error::noTypeName);
        return std::nullopt;
    }
    const TypeName* name = std::ranges::find_if(typeNames, [&](const TypeName& each) {
        return platform::equalsNoCase(scanner.token().text, GetMessageText(each.message));
    });
    if (name == std::end(typeNames) || (name->origin == DataOrigin::Linked && context == TypeContext::Registration)) {
        PushError(error::unknownDataType, scanner.token().text);
        return std::nullopt;
    }
    scanner.NextToken();

    TypeClause clause{name->type, InitTypeOptions(name->type), name->origin};
    if (name->shapeFile) std::get<DbfOptions>(clause.options).shapeFile = true;
    const bool parsed = std::visit([&](auto& options) { return parseOptions(scanner, options); }, clause.options);
    return parsed ? std::optional(std::move(clause)) : std::nullopt;
}

bool parseCoordSys(Scanner& scanner, std::optional<geo::CoordSysContext>& system) {
    std::int16_t projectionId = -1;
    CoordSysParams params;
    TbxlRect bounds{};
    if (!geo::ParseCoordSysClause(scanner, projectionId, params, &bounds)) return false;
    if (projectionId >= 0) geo::InitCoordSys(system.emplace(), projectionId, params, bounds);
    return true;
}

std::optional<std::string> typeClauseText(const TypeClause& clause, int version) {
    const TypeName* name = std::ranges::find_if(typeNames, [&](const TypeName& each) {
        return each.type == clause.type && each.origin == clause.origin && each.shapeFile == clause.isShapeFile();
    });
    if (name == std::end(typeNames) || clause.origin == DataOrigin::Query) return std::nullopt;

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
