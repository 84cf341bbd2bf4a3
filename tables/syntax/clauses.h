#pragma once

#include <cstdint>
#include <string>
#include <utility>

#include "tables/syntax/scanner.h"

/// The small clauses that statements are made of. Each reads from the current token on and leaves the token behind the
/// clause current. Whatever else stands there throws `TableError`.
namespace tabrix LU_DOOR {

/// A constant expression as a number.
double ParseNumber(Scanner& scanner);
std::int32_t ParseInteger(Scanner& scanner);

/// Reads a pair: "(" number "," number ")"
std::pair<double, double> ParsePointPair(Scanner& scanner);
std::pair<std::int32_t, std::int32_t> ParseIntPair(Scanner& scanner);

/// A constant expression that gives a text; a bare name stands for its own text.
std::string ParseString(Scanner& scanner);

/// A valid identifier, bare or in quotes, cut to 31 bytes.
std::string ParseNameValue(Scanner& scanner);
/// One identifier, or two with a point between them, cut to 63 bytes.
std::string ParseQualifiedName(Scanner& scanner);

/// A text that names a file, without blanks at its end or before its extension.
std::string ParseFileName(Scanner& scanner);
/// The same with the extension .TAB.
std::string ParseTableFileName(Scanner& scanner);

/// The set of that name, which must be known.
CharsetId requireCharset(std::string_view name);
/// Reads the word Charset and the name of a set.
CharsetId ParseCharsetName(Scanner& scanner);

}  // namespace tabrix
