#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <utility>

#include "tables/syntax/scanner.h"

/// The small clauses that statements are made of. Each reads from the current token on and leaves the token behind the
/// clause current; one that fails has pushed its error and gives nothing.
namespace tabrix LU_DOOR {

/// A constant expression as a number.
std::optional<double> ParseNumber(Scanner& scanner);
std::optional<std::int32_t> ParseInteger(Scanner& scanner);

/// Reads a pair: "(" number "," number ")"
std::optional<std::pair<double, double>> ParsePointPair(Scanner& scanner);
std::optional<std::pair<std::int32_t, std::int32_t>> ParseIntPair(Scanner& scanner);

/// A constant expression that gives a text; a bare name stands for its own text.
std::optional<std::string> ParseString(Scanner& scanner);
bool parseStringInto(Scanner& scanner, std::string& text);

/// A valid identifier, bare or in quotes, cut to 31 bytes.
std::optional<std::string> ParseNameValue(Scanner& scanner);
/// One identifier, or two with a point between them, cut to 63 bytes.
std::optional<std::string> ParseQualifiedName(Scanner& scanner);

/// A text that names a file, without blanks at its end or before its extension.
std::optional<std::string> ParseFileName(Scanner& scanner);
/// The same with the extension .TAB.
std::optional<std::string> ParseTableFileName(Scanner& scanner);

/// Reads the word Charset and the name of a set.
std::optional<CharsetId> ParseCharsetName(Scanner& scanner);

}  // namespace tabrix
