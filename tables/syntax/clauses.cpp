#include "tables/syntax/clauses.h"

#include "tables/errors/error_list.h"
#include "tables/files/file_paths.h"
#include "tables/syntax/expression.h"
#include "tables/syntax/identifiers.h"
#include "tables/table_error.h"

namespace tabrix {
namespace {

constexpr std::size_t maxQualifiedNameLength = 63;
constexpr std::size_t fileNameSize = 260;

template <class Number>
std::optional<std::pair<Number, Number>> parsePair(Scanner& scanner, std::optional<Number> (*parse)(Scanner&)) {
    if (!scanner.ExpectToken("(")) return std::nullopt;
    const std::optional<Number> first = parse(scanner);
    if (!first || !scanner.ExpectToken(",")) return std::nullopt;
    const std::optional<Number> second = parse(scanner);
    if (!second || !scanner.ExpectToken(")")) return std::nullopt;
    return std::pair(*first, *second);
}

std::optional<std::string> parseName(Scanner& scanner, bool qualified) {
    const std::optional<TableValue> value = CompileConstExpr(scanner, ExpressionMode::ArithmeticOnly);
    if (!value) return std::nullopt;

    const std::string_view name = value->text;
    const CharsetId charset = scanner.charset();
    const std::size_t point = qualified ? name.find('.') : std::string_view::npos;
    if (!IsValidIdentifier(name.substr(0, point), charset) ||
        (point != std::string_view::npos && !IsValidIdentifier(name.substr(point + 1), charset))) {
        PushError(error::badName, name);
        return std::nullopt;
    }
    return std::string(CutText(name, qualified ? maxQualifiedNameLength : maxIdentifierLength, charset));
}

}  // namespace

std::optional<double> ParseNumber(Scanner& scanner) {
    const std::optional<TableValue> value = CompileConstExpr(scanner);
    return value ? ValueToDouble(*value) : std::nullopt;
}

std::optional<std::int32_t> ParseInteger(Scanner& scanner) {
    const std::optional<TableValue> value = CompileConstExpr(scanner);
    return value ? ValueToInt32(*value) : std::nullopt;
}

std::optional<std::pair<double, double>> ParsePointPair(Scanner& scanner) {
    return parsePair(scanner, ParseNumber);
}

std::optional<std::pair<std::int32_t, std::int32_t>> ParseIntPair(Scanner& scanner) {
    return parsePair(scanner, ParseInteger);
}

std::optional<std::string> ParseString(Scanner& scanner) {
    std::optional<TableValue> value = CompileConstExpr(scanner);
    if (!value) return std::nullopt;
    if (value->kind == FieldType::Char) return std::move(value->text);
    PushError(error::notAText);
    return std::nullopt;
}

bool parseStringInto(Scanner& scanner, std::string& text) {
    const std::optional<std::string> parsed = ParseString(scanner);
    if (parsed) text = *parsed;
    return parsed.has_value();
}

std::optional<std::string> ParseNameValue(Scanner& scanner) {
    return parseName(scanner, false);
}

std::optional<std::string> ParseQualifiedName(Scanner& scanner) {
    return parseName(scanner, true);
}

std::optional<std::string> ParseFileName(Scanner& scanner) {
    const std::optional<std::string> text = ParseString(scanner);
    if (!text) return std::nullopt;

    const std::string_view whole = TrimTrailingBlanks(*text);
    const std::string_view stem = whole.substr(0, whole.rfind('.'));
    std::string name = std::string(TrimTrailingBlanks(stem)).append(whole.substr(stem.size()));
    if (name.empty()) {
        PushError(error::emptyFileName);
    } else if (name.size() >= fileNameSize) {
        PushError(error::fileNameTooLong, std::to_string(fileNameSize));
    } else {
        return name;
    }
    return std::nullopt;
}

std::optional<std::string> ParseTableFileName(Scanner& scanner) {
    const std::optional<std::string> name = ParseFileName(scanner);
    return name ? std::optional(ChangeExtensionByKind(*name, FileKind::Tab)) : std::nullopt;
}

std::optional<CharsetId> ParseCharsetName(Scanner& scanner) {
    const std::optional<std::string> name = scanner.ExpectToken("charset") ? ParseString(scanner) : std::nullopt;
    if (!name) return std::nullopt;
    const std::optional<CharsetId> charset = FindCharsetByName(*name);
    if (!charset) PushError(error::unknownCharset, *name);
    return charset;
}

}  // namespace tabrix
