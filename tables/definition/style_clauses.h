#pragma once

#include <optional>

#include "tables/geo/objects/object_styles.h"
#include "tables/syntax/scanner.h"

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
