/*
 * Formats numbers for fields of limited width, and tells how many decimals such a field has room
 * for.
 */
#include "engines/geostat/support/number_text.h"

#include <algorithm>
#include <cmath>

#include "platform/numbers.h"

namespace geostat {

std::string ftoa(double value, int width, int decimals) {
    // Halves round away from 0, also those that a double holds as a little less.
    constexpr int guardDigits = 6;
    decimals = std::max(decimals, 0);
    // Half a unit of the last decimal is added before cutting: 3.14159 with 3 decimals becomes
    // 3.142090000, cut to " 3.142".
    const std::string digits =
        platform::formatFixed(std::abs(value) + std::pow(10.0, -decimals) / 2, decimals + guardDigits);
    const std::string text = (value < 0 ? "-" : " ") + digits.substr(digits.starts_with('0') ? 1 : 0);
    const std::size_t point = std::min(text.find('.'), text.size());
    const std::size_t fitting = std::min<std::size_t>(point + 1 + decimals, std::max(width, 0));
    return text.substr(0, std::max(point, fitting));
}

int def_precision(int width, float a, float b) {
    const double whole = std::trunc(std::max(std::abs(a), std::abs(b)));
    // Two places go to the sign and the point: width 8 and 123.4 leave 3 decimals.
    return width - 2 - (whole < 1 ? 0 : static_cast<int>(platform::formatFixed(whole, 0).size()));
}

}  // namespace geostat
