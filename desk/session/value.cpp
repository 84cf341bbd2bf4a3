#include "desk/session/value.h"

#include <cmath>

#include "desk/data/host_error.h"
#include "platform/numbers.h"
#include "platform/text.h"

namespace desk {
namespace {

struct TextOf {
    std::string operator()(const std::string& text) const { return text; }
    std::string operator()(double number) const { return platform::formatExact(number); }
    std::string operator()(const Name& name) const { return name.text; }
    std::string operator()(const PlacedShape& object) const { return nameOf(object.shape.type); }
    std::string operator()(const Pen& pen) const {
        return platform::formatted("Pen (%d, %u, %u)", pen.width, pen.pattern, pen.colour);
    }
    std::string operator()(const Brush& brush) const {
        const std::string background = brush.transparent != 0 ? "" : ", " + std::to_string(brush.background);
        return platform::formatted("Brush (%u, %u%s)", brush.pattern, brush.foreground, background.c_str());
    }
    std::string operator()(const Font& font) const {
        return platform::CodePage::ansi().toUtf8(geo::FormatFontClause(font));
    }
};

}  // namespace

template <class Kind>
const Kind& Value::as(const char* wanted) const {
    if (!is<Kind>()) throw HostError(inQuotes(text()) + " is not " + wanted + ".");
    return std::get<Kind>(content_);
}

std::string Value::text() const {
    return std::visit(TextOf(), content_);
}

double Value::number() const {
    if (const auto parsed = is<std::string>() ? platform::parseReal(text()) : std::nullopt) return *parsed;
    return as<double>("a number");
}

int Value::integer() const {
    const double rounded = std::round(number());
    if (!(std::abs(rounded) <= std::numeric_limits<int>::max())) throw HostError(text() + " is too large a number.");
    return static_cast<int>(rounded);
}

const PlacedShape& Value::object() const {
    return as<PlacedShape>("an object");
}

const Pen& Value::pen() const {
    return as<Pen>("a pen");
}

const Brush& Value::brush() const {
    return as<Brush>("a brush");
}

const Font& Value::font() const {
    return as<Font>("a font");
}

}  // namespace desk
