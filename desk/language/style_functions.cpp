#include "desk/language/functions.h"
#include "platform/code_page.h"

namespace desk {
namespace {

std::uint32_t colourOf(const Value& value) {
    return static_cast<std::uint32_t>(value.integer()) & geo::white;
}

std::int16_t smallNumber(const Value& value) {
    const int number = value.integer();
    if (number < 0 || number > std::numeric_limits<std::int16_t>::max()) {
        throw HostError(value.text() + " has no meaning in a style.");
    }
    return static_cast<std::int16_t>(number);
}

/// A background that is missing or negative is transparent.
bool hasBackground(Arguments arguments, std::size_t index) {
    return index < arguments.size() && arguments[index].integer() >= 0;
}

Value makePen(Session&, Arguments arguments) {
    return Pen{smallNumber(arguments[0]), std::uint32_t(smallNumber(arguments[1])), 0, colourOf(arguments[2])};
}

Value makeBrush(Session&, Arguments arguments) {
    const bool isOpaque = hasBackground(arguments, 2);
    return Brush{std::uint32_t(smallNumber(arguments[0])), colourOf(arguments[1]),
                 isOpaque ? colourOf(arguments[2]) : geo::white, !isOpaque};
}

Value makeFont(Session&, Arguments arguments) {
    Font font;
    geo::SetStyleName32(font, platform::CodePage::ansi().fromUtf8(arguments[0].text()));
    geo::SetFontStyleBits(smallNumber(arguments[1]), font);
    font.size = smallNumber(arguments[2]);
    font.foreground = colourOf(arguments[3]);
    font.hasBackground = hasBackground(arguments, 4);
    if (font.hasBackground != 0) font.background = colourOf(arguments[4]);
    return font;
}

constexpr Function functions[] = {
    {"Pen", 3, 3, makePen},
    {"MakePen", 3, 3, makePen},
    {"Brush", 2, 3, makeBrush},
    {"MakeBrush", 2, 3, makeBrush},
    {"Font", 4, 5, makeFont},
    {"CurrentPen", 0, 0, [](Session& session, Arguments) -> Value { return session.styles.linePen; }},
    {"CurrentBrush", 0, 0, [](Session& session, Arguments) -> Value { return session.styles.brush; }},
    {"CurrentFont", 0, 0, [](Session& session, Arguments) -> Value { return session.styles.font; }},
};

}  // namespace

std::span<const Function> styleFunctions() {
    return functions;
}

}  // namespace desk
