/*
 * Turns tokens into checked plain values. The number, text and name readers compile a constant
 * expression and then convert it or check it; pairs, file names and charset clauses are put
 * together from these. A failed check throws through `require`, so a caller never sees a half-read
 * value.
 */
#include "tables/syntax/clauses.h"

#include "tables/files/file_paths.h"
#include "tables/syntax/expression.h"
#include "tables/syntax/identifiers.h"
#include "tables/table_error.h"

namespace tabrix {
namespace {

// Two identifiers of 31 bytes and the point: 31 + 1 + 31.
constexpr std::size_t maxQualifiedNameLength = 63;
constexpr std::size_t fileNameSize = 260;

template <class Number>
std::pair<Number, Number> parsePair(Scanner& scanner, Number (*parse)(Scanner&)) {
    scanner.ExpectToken("(");
    const Number first = parse(scanner);
    scanner.ExpectToken(",");
    const Number second = parse(scanner);
    scanner.ExpectToken(")");
    return {first, second};
}

std::string parseName(Scanner& scanner, bool qualified) {
    const std::string name = CompileConstExpr(scanner, ExpressionMode::ArithmeticOnly).text;
    const CharsetId charset = scanner.charset();
    // Unqualified names get `npos`, so the whole text must be one valid identifier. With
    // `qualified`, "a.b" gives 1, and "a" and "b" are checked separately; only the first point
    // divides, so "a.b.c" leaves "b.c" to be checked as the second part.
    const std::size_t point = qualified ? name.find('.') : std::string::npos;
    const bool isValid = IsValidIdentifier(name.substr(0, point), charset) &&
                         (point == std::string::npos || IsValidIdentifier(name.substr(point + 1), charset));
    require(isValid, error::badName, name);
    return std::string(CutText(name, qualified ? maxQualifiedNameLength : maxIdentifierLength, charset));
}

}  // namespace

double ParseNumber(Scanner& scanner) {
    return convertedValue(CompileConstExpr(scanner), FieldType::Float).real;
}

std::int32_t ParseInteger(Scanner& scanner) {
    return static_cast<std::int32_t>(convertedValue(CompileConstExpr(scanner), FieldType::Integer).integer);
}

std::pair<double, double> ParsePointPair(Scanner& scanner) {
    return parsePair(scanner, ParseNumber);
}

std::pair<std::int32_t, std::int32_t> ParseIntPair(Scanner& scanner) {
    return parsePair(scanner, ParseInteger);
}

std::string ParseString(Scanner& scanner) {
    TableValue value = CompileConstExpr(scanner);
    // Nothing is converted here: a number is refused, not turned into its digits.
    require(value.kind == FieldType::Char, error::notAText);
    return std::move(value.text);
}

std::string ParseNameValue(Scanner& scanner) {
    return parseName(scanner, false);
}

std::string ParseQualifiedName(Scanner& scanner) {
    return parseName(scanner, true);
}

std::string ParseFileName(Scanner& scanner) {
    const std::string text = ParseString(scanner);
    const std::string_view whole = TrimTrailingBlanks(text);
    // Without a point `rfind` gives `npos`, the stem is the whole name and nothing is appended
    // below. For "map .tab" the stem is "map ", which is trimmed and joined with ".tab" to
    // "map.tab".
    const std::string_view stem = whole.substr(0, whole.rfind('.'));
    std::string name = std::string(TrimTrailingBlanks(stem)).append(whole.substr(stem.size()));
    // A text of nothing but blanks ends here too, as trimming leaves it empty.
    require(!name.empty(), error::emptyFileName);
    // The longest name that passes has 259 bytes.
    require(name.size() < fileNameSize, error::fileNameTooLong, std::to_string(fileNameSize));
    return name;
}

std::string ParseTableFileName(Scanner& scanner) {
    return ChangeExtensionByKind(ParseFileName(scanner), FileKind::Tab);
}

CharsetId requireCharset(std::string_view name) {
    const std::optional<CharsetId> charset = FindCharsetByName(name);
    require(charset.has_value(), error::unknownCharset, name);
    return *charset;
}

CharsetId ParseCharsetName(Scanner& scanner) {
    scanner.ExpectToken("charset");
    return requireCharset(ParseString(scanner));
}

}  // namespace tabrix
