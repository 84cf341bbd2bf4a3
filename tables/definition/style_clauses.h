#pragma once

#include "tables/geo/objects/object_styles.h"
#include "tables/syntax/scanner.h"

/// The lists behind the words Pen, Brush, Symbol and Font. Whatever else stands there throws `TableError`.
namespace tabrix LU_DOOR {

/// "(" width, pattern, colour ")"; of four values the last is the colour.
TbxlPen ParsePenClause(Scanner& scanner);

/// "(" pattern, foreground [, background] ")"
TbxlBrush ParseBrushClause(Scanner& scanner);

/// "(" shape, colour, size [, font name, style, rotation] ")" or "(" bitmap name, colour, size, style ")"
geo::SymbolStyle ParseSymbolClause(Scanner& scanner);

/// "(" name, style, size, foreground [, background] ")"
geo::FontStyle ParseFontClause(Scanner& scanner);

}  // namespace tabrix
