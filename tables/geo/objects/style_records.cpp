/*
 * Copies pens, brushes, symbols and fonts field by field between the interface's records and the
 * library's own styles. Every colour is masked on the way, and some values are forced into range
 * or change their unit. For symbols the object's type code picks the part of the record to read,
 * and on the way back the symbol's kind picks the part to fill and the code to return.
 */
#include "tables/geo/objects/style_records.h"

#include <algorithm>

#include "platform/text.h"
#include "tables/geo/objects/object_shapes.h"

namespace tabrix::geo {
namespace {

constexpr std::uint32_t colourBits = 0xFFFFFF;
constexpr std::int16_t smallestVectorSymbol = 1;
constexpr std::int16_t largestVectorSymbol = 240;

}  // namespace

TbxlPen exchangePen(const TbxlPen& pen) {
    // The other three fields pass unchanged; the mask turns a colour of 0xFF123456 into 0x123456.
    return {pen.width, pen.pattern, pen.thirdWord, pen.colour & colourBits};
}

TbxlBrush exchangeBrush(const TbxlBrush& brush) {
    return {std::max(brush.pattern, 1U), brush.foreground & colourBits, brush.background & colourBits,
            brush.transparent};
}

std::optional<SymbolStyle> symbolFromTbxl(const TbxlSymbol& record, TbxlObjectType code) {
    SymbolStyle symbol;
    switch (code) {
        case TbxlObjectType::Point:
            symbol.shape = record.vector.shape;
            symbol.colour = record.vector.colour & colourBits;
            // Just this layout has its size limited: 0 becomes 1 and 300 becomes 240, while font
            // and bitmap sizes are taken as they come.
            symbol.size = std::clamp(record.vector.size, smallestVectorSymbol, largestVectorSymbol);
            return symbol;
        case TbxlObjectType::FontPoint:
            symbol.kind = SymbolKind::Font;
            symbol.shape = record.font.character;
            symbol.colour = record.font.colour & colourBits;
            symbol.size = record.font.size;
            CopyStyleName(platform::fieldText(record.font.fontName), symbol.name);
            SetSymbolFontStyle(symbol, record.font.style);
            symbol.rotationTenths = tenthsOfDegrees(record.font.rotation);
            return symbol;
        case TbxlObjectType::BitmapPoint:
            symbol.kind = SymbolKind::Bitmap;
            SetStyleName32(symbol, platform::fieldText(record.bitmap.fileName));
            symbol.colour = record.bitmap.colour & colourBits;
            symbol.size = record.bitmap.size;
            SetSymbolStyleBits(symbol, record.bitmap.style);
            return symbol;
        default: return std::nullopt;
    }
}

TbxlObjectType symbolToTbxl(const SymbolStyle& symbol, TbxlSymbol& record) {
    const std::uint32_t colour = symbol.colour & colourBits;
    if (symbol.kind == SymbolKind::Font) {
        // Rotation is held in tenths of a degree, so 455 leaves as 45.5; dividing by 10.0 rather
        // than 10 keeps the fraction. The name starts out empty here and is filled by the next
        // statement.
        record.font = {symbol.shape, colour, symbol.size, {}, GetSymbolFontStyle(symbol), symbol.rotationTenths / 10.0};
        platform::copyText(record.font.fontName, symbol.name.view());
        return TbxlObjectType::FontPoint;
    }
    if (symbol.kind == SymbolKind::Bitmap) {
        record.bitmap = {{}, colour, symbol.size, GetSymbolStyleFlags(symbol)};
        platform::copyText(record.bitmap.fileName, symbol.name.view());
        return TbxlObjectType::BitmapPoint;
    }
    // Any kind other than Font and Bitmap ends here, and its size is not clamped again.
    record.vector = {symbol.shape, colour, symbol.size};
    return TbxlObjectType::Point;
}

FontStyle fontFromTbxl(const TbxlFont& record) {
    FontStyle font;
    SetStyleName32(font, platform::fieldText(record.name));
    // The cast keeps the low eight bits of the style. Bits 8 to 10 travel in fields of their own,
    // and `fontToTbxl` writes them back the same way.
    font.styleBits = static_cast<std::uint8_t>(record.style);
    font.styleBit8 = record.styleBit8;
    font.styleBit9 = record.styleBit9;
    font.styleBit10 = record.styleBit10;
    font.foreground = record.foreground & colourBits;
    font.background = record.background & colourBits;
    font.hasBackground = record.flag;
    return font;
}

void fontToTbxl(const FontStyle& font, TbxlFont& record) {
    record.style = font.styleBits;
    record.styleBit8 = font.styleBit8;
    record.styleBit9 = font.styleBit9;
    record.styleBit10 = font.styleBit10;
    platform::copyText(record.name, font.name.view());
    record.foreground = font.foreground & colourBits;
    record.background = font.background & colourBits;
    record.flag = font.hasBackground;
}

}  // namespace tabrix::geo
