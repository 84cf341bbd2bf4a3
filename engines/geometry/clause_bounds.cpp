#include "engines/geometry/clause_bounds.h"

#include <optional>
#include <string_view>

#include "platform/numbers.h"
#include "platform/text.h"

namespace geometry {
namespace {

/// Takes the number behind the next `separator` off the front of a text.
std::optional<double> takeRealAfter(char separator, std::string_view& text) {
    const std::size_t at = text.find(separator);
    if (at == std::string_view::npos) return std::nullopt;
    text.remove_prefix(at + 1);
    return platform::takeReal(text);
}

std::string cornerText(Point2 corner) {
    return "( " + platform::formatG(corner.x) + ", " + platform::formatG(corner.y) + " )";
}

}  // namespace

bool isNonEarth(const std::string& clause) {
    return platform::findNoCase(clause, "NonEarth") != std::string::npos;
}

std::string withBoundsAround(const std::string& clause, Box box) {
    if (!isNonEarth(clause)) return clause;
    std::string_view rest = clause;
    for (int corner = 0; corner < 2; ++corner) {
        const std::optional<double> x = takeRealAfter('(', rest);
        const std::optional<double> y = takeRealAfter(',', rest);
        if (x && y) box.add({*x, *y});
    }
    const std::size_t opening = clause.find('(');
    const std::string start = opening == std::string::npos ? clause + " Bounds " : clause.substr(0, opening);
    return start + cornerText(box.low) + " " + cornerText(box.high);
}

}  // namespace geometry
