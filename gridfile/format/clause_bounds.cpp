#include "gridfile/format/clause_bounds.h"

#include "platform/text.h"

namespace gridfile {
namespace {

constexpr std::string_view keyword = "Bounds";

bool takeSign(std::string_view& text, char sign) {
    text = platform::trimmed(text);
    if (!text.starts_with(sign)) return false;
    text.remove_prefix(1);
    return true;
}

bool takeNumber(std::string_view& text, double& number) {
    const std::optional<double> taken = platform::takeReal(text);
    number = taken.value_or(0);
    return taken.has_value();
}

bool takeCorner(std::string_view& text, double& x, double& y) {
    return takeSign(text, '(') && takeNumber(text, x) && takeSign(text, ',') && takeNumber(text, y) &&
           takeSign(text, ')');
}

}  // namespace

bool isNonEarth(std::string_view clause) {
    return platform::findNoCase(clause, "NonEarth") != std::string_view::npos;
}

bool hasBounds(std::string_view clause) {
    return platform::findNoCase(clause, keyword) != std::string_view::npos;
}

std::optional<ClauseBounds> boundsOf(std::string_view clause) {
    if (!hasBounds(clause)) return {};
    std::string_view corners = clause.substr(platform::findNoCase(clause, keyword) + keyword.size());
    ClauseBounds bounds{};
    if (!takeCorner(corners, bounds.xmin, bounds.ymin) || !takeCorner(corners, bounds.xmax, bounds.ymax)) return {};
    return bounds;
}

std::string withoutBounds(std::string_view clause) {
    return std::string(platform::trimmed(clause.substr(0, platform::findNoCase(clause, keyword))));
}

std::string withBounds(std::string_view clause, const ClauseBounds& bounds, const BoundsSpelling& spelling) {
    const std::string pad = spelling.padsParentheses ? " " : "";
    const auto corner = [&](double x, double y) {
        return " (" + pad + spelling.number(x) + ", " + spelling.number(y) + pad + ")";
    };
    const std::string start = hasBounds(clause) ? withoutBounds(clause) : std::string(clause);
    return start + " Bounds" + corner(bounds.xmin, bounds.ymin) + corner(bounds.xmax, bounds.ymax);
}

}  // namespace gridfile
