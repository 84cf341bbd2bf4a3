#pragma once

// Styles as the library keeps them. Pens and brushes are the records of the interface.

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

#include "platform/door.h"
#include "tables/geo/objects/object_record.h"

namespace tabrix LU_DOOR {
namespace geo {

inline constexpr std::uint32_t black = 0x000000;
inline constexpr std::uint32_t white = 0xFFFFFF;
inline constexpr TbxlPen defaultPen{1, 2, 0, black};
inline constexpr TbxlBrush defaultBrush{2, white, white, 0};

/// A font or bitmap name, filled up with zeros.
struct StyleName {
    std::array<char, styleNameSize> bytes{};

    std::string_view view() const { return bytes.data(); }

    friend bool operator==(const StyleName&, const StyleName&) = default;
};

enum class SymbolKind : std::uint8_t { Vector = 0, Font = 1, Bitmap = 2 };

struct SymbolStyle {
    SymbolKind kind = SymbolKind::Vector;
    std::int16_t shape = 34;  ///< the character of a font symbol
    std::uint32_t colour = black;
    std::int16_t size = 5;  ///< points
    StyleName name;
    std::uint8_t fontBits = 0;
    bool fontBit8 = false;
    std::int16_t rotationTenths = 0;
    std::uint8_t bitmapBits = 0;

    friend bool operator==(const SymbolStyle&, const SymbolStyle&) = default;
};

struct FontStyle {
    std::uint8_t styleBits = 0;
    std::int16_t styleBit8 = 0;
    std::int16_t styleBit9 = 0;
    std::int16_t styleBit10 = 0;
    StyleName name;
    std::int16_t size = 0;  ///< points; 0 when unset
    std::uint32_t foreground = black;
    std::uint32_t background = white;
    std::uint8_t hasBackground = 0;

    friend bool operator==(const FontStyle&, const FontStyle&) = default;
};

/// Copies a name, of which it keeps at most 31 bytes, and no half of a double-byte character.
void CopyStyleName(std::string_view name, StyleName& field);
/// Names a bitmap symbol, which has no shape.
void SetStyleName32(SymbolStyle& symbol, std::string_view name);
/// Names a font and clears its first style bits.
void SetStyleName32(FontStyle& font, std::string_view name);

/// Sets a font symbol's style from bits 0, 4, 5 and 8 of its style number.
void SetSymbolFontStyle(SymbolStyle& symbol, std::int16_t style);
std::int16_t GetSymbolFontStyle(const SymbolStyle& symbol);

/// Sets a bitmap symbol's style from bits 0-2 of its style word. Returns bits 0 and 1.
std::int16_t SetSymbolStyleBits(SymbolStyle& symbol, std::int16_t word);
std::int16_t GetSymbolStyleFlags(const SymbolStyle& symbol);

/// Sets a font's style from bits 0-10 of its style word. Returns bit 10.
std::int16_t SetFontStyleBits(std::int16_t word, FontStyle& font);

/// A font as its clause: `Font ("name", style, size, foreground[, background])`
std::string FormatFontClause(const FontStyle& font);

}  // namespace geo
}  // namespace tabrix
