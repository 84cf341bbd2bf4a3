#include "engines/estimators/interp/clause_texts.h"

#include <algorithm>
#include <optional>

#include "engines/geometry/predicates.h"
#include "platform/numbers.h"
#include "platform/text.h"

namespace interp {
namespace {

bool takeSign(std::string_view& text, char sign) {
    text = platform::trimmed(text);
    if (!text.starts_with(sign)) return false;
    text.remove_prefix(1);
    return true;
}

std::optional<geometry::Point2> takeCorner(std::string_view& text) {
    if (!takeSign(text, '(')) return std::nullopt;
    const std::optional<double> x = platform::takeReal(text);
    if (!x || !takeSign(text, ',')) return std::nullopt;
    const std::optional<double> y = platform::takeReal(text);
    if (!y || !takeSign(text, ')')) return std::nullopt;
    return geometry::Point2{*x, *y};
}

std::string cornerText(double x, double y) {
    return "( " + platform::formatExact(x) + ", " + platform::formatExact(y) + " )";
}

}  // namespace

std::string QuotedUnitName(std::string_view coordSys) {
    constexpr std::size_t longestName = 19;
    const std::vector<std::string_view> parts = platform::split(coordSys, '"');
    return std::string(parts.size() > 1 ? parts[1].substr(0, longestName) : "degree");
}

gridfile::GridUnitCode UnitCodeFromAbbrev(std::string_view name) {
    const gridfile::GridUnitCode code = gridfile::unitOfClauseName(name);
    return gridfile::isDistanceUnit(code) ? code : gridfile::GridUnitCode::UserDefined;
}

std::string withOriginInBounds(const std::string& coordSys) {
    const std::size_t start = coordSys.find('(');
    if (coordSys.find("NonEarth") == std::string::npos || start == std::string::npos) return coordSys;
    std::string_view corners = std::string_view(coordSys).substr(start);
    const std::optional<geometry::Point2> low = takeCorner(corners);
    const std::optional<geometry::Point2> high = takeCorner(corners);
    if (!low || !high) return coordSys;
    return coordSys.substr(0, start) + cornerText(std::min(low->x, 0.0), std::min(low->y, 0.0)) + " " +
           cornerText(std::max(high->x, 0.0), std::max(high->y, 0.0));
}

}  // namespace interp
