/*
 * Converts between numeric style words and the split fields in which symbols and fonts keep them,
 * and writes a font as clause text. Naming a font or symbol also clears some of its fields, so the
 * name has to be set before the style bits or shape.
 */
#include "tables/geo/objects/object_styles.h"

#include "platform/text.h"
#include "tables/text/text_routines.h"

namespace tabrix::geo {
namespace {

constexpr int keptFontSymbolBits = 0b11'0001;
constexpr int plainBitmapBits = 0b11;

constexpr int bitOf(int word, int place) {
    return (word >> place) & 1;
}

}  // namespace

void CopyStyleName(std::string_view name, StyleName& field) {
    CopyStringBounded(field.bytes.data(), name, field.bytes.size());
}

void SetStyleName32(SymbolStyle& symbol, std::string_view name) {
    symbol.shape = 0;
    CopyStyleName(name, symbol.name);
}

void SetStyleName32(FontStyle& font, std::string_view name) {
    // Bits 9 and 10 keep their old values here, until SetFontStyleBits replaces them.
    font.styleBits = 0;
    font.styleBit8 = 0;
    CopyStyleName(name, font.name);
}

void SetSymbolFontStyle(SymbolStyle& symbol, std::int16_t style) {
    // Bits outside the mask are dropped, so 0x1FF reads back as 0x131.
    symbol.fontBits = style & keptFontSymbolBits;
    symbol.fontBit8 = bitOf(style, 8) != 0;
}

std::int16_t GetSymbolFontStyle(const SymbolStyle& symbol) {
    return static_cast<std::int16_t>(symbol.fontBits | (symbol.fontBit8 ? 1 << 8 : 0));
}

std::int16_t SetSymbolStyleBits(SymbolStyle& symbol, std::int16_t word) {
    // Bit 2 of the word is stored as bit 3, and the field's remaining bits survive: word 5 on a
    // cleared field stores 9, returns 1 and reads back as 5.
    const int others = symbol.bitmapBits & ~(plainBitmapBits | 1 << 3);
    symbol.bitmapBits = static_cast<std::uint8_t>(others | (word & plainBitmapBits) | bitOf(word, 2) << 3);
    return static_cast<std::int16_t>(word & plainBitmapBits);
}

std::int16_t GetSymbolStyleFlags(const SymbolStyle& symbol) {
    return static_cast<std::int16_t>((symbol.bitmapBits & plainBitmapBits) | bitOf(symbol.bitmapBits, 3) << 2);
}

std::int16_t SetFontStyleBits(std::int16_t word, FontStyle& font) {
    font.styleBits = static_cast<std::uint8_t>(word);
    font.styleBit8 = static_cast<std::int16_t>(bitOf(word, 8));
    font.styleBit9 = static_cast<std::int16_t>(bitOf(word, 9));
    font.styleBit10 = static_cast<std::int16_t>(bitOf(word, 10));
    return font.styleBit10;
}

std::string FormatFontClause(const FontStyle& font) {
    // Each separate field counts as set when nonzero, whatever its value, so styleBits 1 with only
    // styleBit8 set prints as 257.
    const int style = font.styleBits | (font.styleBit8 ? 1 << 8 : 0) | (font.styleBit9 ? 1 << 9 : 0) |
                      (font.styleBit10 ? 1 << 10 : 0);
    std::string clause = platform::formatted("Font (%s, %d, %d, %u", QuoteText(font.name.view()).c_str(), style,
                                             font.size, font.foreground);
    if (font.hasBackground) clause += platform::formatted(", %u", font.background);
    return clause + ")";
}

}  // namespace tabrix::geo
