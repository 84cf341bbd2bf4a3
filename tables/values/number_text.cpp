#include "tables/values/number_text.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <limits>
#include <utility>

#include "platform/numbers.h"
#include "platform/text.h"
#include "tables/text/text_routines.h"

namespace tabrix {
namespace {

/// More decimals than this say nothing about a number that a column can hold.
constexpr int maxDecimals = 255;

template <class Integer>
std::optional<Parsed<Integer>> parseInteger(std::string_view text) {
    const auto number = platform::takeInteger(text);
    if (!number || !std::in_range<Integer>(*number)) return std::nullopt;
    return Parsed<Integer>{static_cast<Integer>(*number), text};
}

}  // namespace

std::optional<Parsed<std::int16_t>> ParseInt16(std::string_view text) {
    return parseInteger<std::int16_t>(text);
}

std::optional<Parsed<std::int32_t>> ParseInt32(std::string_view text) {
    return parseInteger<std::int32_t>(text);
}

std::optional<Parsed<std::int64_t>> ParseInt64(std::string_view text) {
    return parseInteger<std::int64_t>(text);
}

std::optional<Parsed<double>> ParseReal(std::string_view text) {
    if (text == ".") return Parsed<double>{0, {}};
    const auto number = platform::takeReal(text);
    if (!number) return std::nullopt;
    return Parsed<double>{*number, text};
}

std::optional<double> numberOfCell(std::string_view cell) {
    std::string_view rest = cell;
    const std::optional<double> number = platform::takeReal(rest);
    if (!number || TrimBlanks(rest).empty()) return number;
    const std::size_t comma = cell.size() - rest.size();
    const bool isBetweenDigits = rest.size() > 1 && rest[0] == ',' && platform::isDigit(rest[1]) && comma > 0 &&
                                 platform::isDigit(cell[comma - 1]);
    if (!isBetweenDigits) return std::nullopt;
    // A second sign is left over, and the text no number.
    std::string withPoint(TrimBlanks(cell));
    withPoint[withPoint.find(',')] = '.';
    return platform::parseReal(withPoint);
}

std::optional<WholeNumber> ParseWholeNumber(std::string_view text) {
    constexpr std::string_view marksOfReals = ".eE";
    const auto integer = ParseInt64(text);
    if (integer && (integer->rest.empty() || marksOfReals.find(integer->rest[0]) == std::string_view::npos)) {
        return WholeNumber{integer->value};
    }
    const auto real = ParseReal(text);
    if (!real) return std::nullopt;
    text.remove_suffix(real->rest.size());
    if (text.find_first_of(marksOfReals) == std::string_view::npos) {
        return integer ? std::optional(WholeNumber{integer->value}) : std::nullopt;
    }
    // A double would lose the last digits of 9007199254740993.0.
    const bool onlyZerosFollow = integer && text[text.find_last_not_of('0')] == '.';
    if (onlyZerosFollow) return WholeNumber{integer->value, true};
    if (const auto rounded = RoundToInt64(real->value)) return WholeNumber{*rounded, true};
    using Limits = std::numeric_limits<std::int64_t>;
    return WholeNumber{real->value < 0 ? Limits::min() : Limits::max(), true, true};
}

std::optional<std::int64_t> RoundToInt64(double x) {
    constexpr double limit = 0x1p63;
    const double whole = std::round(x);
    if (!(whole >= -limit && whole < limit)) return std::nullopt;
    return static_cast<std::int64_t>(whole);
}

double RoundToMultiple(double x, double step) {
    return step == 0 ? x : step * std::floor((x + step / 2) / step);
}

double RoundToDecimals(double x, int decimals) {
    const double rounded = RoundToMultiple(x, std::pow(10.0, -decimals));
    return std::isfinite(rounded) ? rounded : x;
}

bool RealsNearlyEqual(double a, double b) {
    constexpr double tolerance = 1e-15;
    return a == b || std::abs(a - b) < tolerance * std::min(std::abs(a), std::abs(b));
}

std::string FormatRealGeneral(double x) {
    const double magnitude = x == 0 || !std::isfinite(x) ? 0 : std::log10(std::abs(x));
    std::string text;
    AppendSignificantDigits(text, x, std::clamp(static_cast<int>(magnitude) + 3, 6, 15));
    return text;
}

void AppendSignificantDigits(std::string& out, double x, int digits) {
    std::array<char, 32> text;
    digits = std::clamp(digits, 1, std::numeric_limits<double>::max_digits10);
    const char* end = std::to_chars(text.begin(), text.end(), x, std::chars_format::general, digits).ptr;
    out.append(text.data(), static_cast<std::size_t>(end - text.data()));
}

void AppendFixedDecimals(std::string& out, double x, int decimals) {
    std::array<char, std::numeric_limits<double>::max_exponent10 + maxDecimals + 4> text;
    decimals = std::clamp(decimals, 0, maxDecimals);
    const char* end = std::to_chars(text.begin(), text.end(), x, std::chars_format::fixed, decimals).ptr;
    out.append(text.data(), static_cast<std::size_t>(end - text.data()));
}

void AppendInteger(std::string& out, std::int64_t n, std::size_t width, char fill) {
    std::array<char, 24> text;
    const auto length = static_cast<std::size_t>(std::to_chars(text.begin(), text.end(), n).ptr - text.data());
    if (length < width) out.append(width - length, fill);
    out.append(text.data(), length);
}

}  // namespace tabrix
