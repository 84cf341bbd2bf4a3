#pragma once

// Styles across the interface. Colours lose their top byte both ways.

#include <optional>

#include "tables/geo/objects/object_styles.h"

namespace tabrix::geo {

TbxlPen exchangePen(const TbxlPen& pen);
/// Copies a brush across the interface; pattern 0 becomes 1.
TbxlBrush exchangeBrush(const TbxlBrush& brush);

/// The style in a symbol record, whose layout `code` chooses; nothing for a code that is not a point's.
std::optional<SymbolStyle> symbolFromTbxl(const TbxlSymbol& record, TbxlObjectType code);
/// Fills a cleared record and returns the code of its layout.
TbxlObjectType symbolToTbxl(const SymbolStyle& symbol, TbxlSymbol& record);

FontStyle fontFromTbxl(const TbxlFont& record);
void fontToTbxl(const FontStyle& font, TbxlFont& record);

}  // namespace tabrix::geo
