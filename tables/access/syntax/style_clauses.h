#pragma once

#include <optional>

#include "tables/access/syntax/scanner.h"
#include "tables/geo/object_styles.h"

/// The lists behind the words Pen, Brush, Symbol and Font. One that fails has pushed its error and gives nothing.
namespace tabrix LU_DOOR {

/// "(" width, pattern, colour ")"; of four values the last is the colour.
std::optional<TbxlPen> ParsePenClause(Scanner& scanner);

/// "(" pattern, foreground [, background] ")"
std::optional<TbxlBrush> ParseBrushClause(Scanner& scanner);

/// "(" shape, colour, size [, font name, style, rotation] ")" or "(" bitmap name, colour, size, style ")"
std::optional<geo::SymbolStyle> ParseSymbolClause(Scanner& scanner);

/// "(" name, style, size, foreground [, background] ")"
std::optional<geo::FontStyle> ParseFontClause(Scanner& scanner);

}  // namespace tabrix
