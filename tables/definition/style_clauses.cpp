#include "tables/definition/style_clauses.h"

#include <cmath>
#include <limits>

#include "platform/numbers.h"
#include "tables/geo/objects/object_shapes.h"
#include "tables/syntax/clauses.h"
#include "tables/table_error.h"

namespace tabrix {
namespace {

constexpr int maxPattern = 255;
constexpr std::uint32_t noColour = std::numeric_limits<std::uint32_t>::max();

/// Reads the values of a style's list one after the other.
class StyleList {
public:
    /// No expression of this library gives a style, so whatever is no list is the error `notAStyle`.
    StyleList(Scanner& scanner, int notAStyle) : scanner_(scanner) { require(scanner.accept("("), notAStyle); }

    bool hasMore() const { return scanner_.TokenIs(","); }

    std::int16_t number(int most = INT16_MAX) { return static_cast<std::int16_t>(wholeNumber(0, most)); }
    std::uint32_t colour() { return static_cast<std::uint32_t>(wholeNumber(-1, noColour)); }
    std::string name() { return ParseString(beginValue()); }
    std::int16_t rotationTenths() { return geo::tenthsOfDegrees(ParseNumber(beginValue())); }

    void close() { scanner_.ExpectToken(")"); }

private:
    Scanner& beginValue() {
        if (!std::exchange(first_, false)) scanner_.ExpectToken(",");
        return scanner_;
    }

    std::int64_t wholeNumber(double least, double most) {
        beginValue().RequireToken(TokenClass::Number);
        const double value = scanner_.token().real;
        const bool fits = value >= least && value <= most && value == std::floor(value);
        require(fits, error::numberOutOfRange, platform::formatGeneral(value));
        scanner_.NextToken();
        return static_cast<std::int64_t>(value);
    }

    Scanner& scanner_;
    bool first_ = true;
};

}  // namespace

TbxlPen ParsePenClause(Scanner& scanner) {
    StyleList list(scanner, error::notAPen);
    TbxlPen pen{};
    pen.width = list.number();
    pen.pattern = list.number(maxPattern);
    pen.colour = list.colour();
    if (list.hasMore()) pen.colour = list.colour();

    // Widths 0 and 10 both mean no width at all, which only the invisible pattern may have.
    if ((pen.width == 0 || pen.width == 10) && pen.pattern != 1) {
        pen.width = geo::defaultPen.width;
        pen.pattern = geo::defaultPen.pattern;
    }
    list.close();
    return pen;
}

TbxlBrush ParseBrushClause(Scanner& scanner) {
    StyleList list(scanner, error::notABrush);
    TbxlBrush brush{};
    brush.pattern = list.number(maxPattern);
    brush.foreground = list.colour();
    brush.transparent = !list.hasMore();
    brush.background = list.hasMore() ? list.colour() : geo::white;
    list.close();
    return brush;
}

geo::SymbolStyle ParseSymbolClause(Scanner& scanner) {
    StyleList list(scanner, error::notASymbol);
    geo::SymbolStyle symbol;
    if (scanner.TokenIs(TokenClass::String)) {
        symbol.kind = geo::SymbolKind::Bitmap;
        geo::SetStyleName32(symbol, list.name());
    } else {
        symbol.shape = list.number();
    }
    symbol.colour = list.colour();
    symbol.size = list.number();

    if (symbol.kind == geo::SymbolKind::Bitmap) {
        geo::SetSymbolStyleBits(symbol, list.number());
    } else if (list.hasMore()) {
        symbol.kind = geo::SymbolKind::Font;
        geo::CopyStyleName(list.name(), symbol.name);
        geo::SetSymbolFontStyle(symbol, list.number());
        symbol.rotationTenths = list.rotationTenths();
    }
    list.close();
    return symbol;
}

geo::FontStyle ParseFontClause(Scanner& scanner) {
    StyleList list(scanner, error::notAFont);
    geo::FontStyle font;
    geo::CopyStyleName(list.name(), font.name);
    geo::SetFontStyleBits(list.number(), font);
    font.size = list.number();
    font.foreground = list.colour();
    if (list.hasMore()) {
        font.background = list.colour();
        font.hasBackground = !font.styleBit8 && font.background != noColour;
    }
    list.close();
    return font;
}

}  // namespace tabrix
