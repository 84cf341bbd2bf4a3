#include "platform/numbers.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>

#include "platform/text.h"

namespace platform {
namespace {

/// Where from_chars can start: behind blanks and a plus. Null unless a digit or point follows the sign.
const char* numberStart(std::string_view text) {
    const char* end = text.data() + text.size();
    const char* start = std::find_if_not(text.data(), end, isSpace);
    const char* digits = start != end && (*start == '+' || *start == '-') ? start + 1 : start;
    if (digits == end || !(isDigit(*digits) || *digits == '.')) return nullptr;
    return *start == '+' ? digits : start;
}

/// Of a number that no double holds: whether it lies below 1, by the place of its first digit and its exponent.
bool isTiny(std::string_view number) {
    const std::string_view digits = number.substr(0, number.find_first_of("eE"));
    const double place = double(std::min(digits.find('.'), digits.size())) - double(digits.find_first_of("123456789"));
    if (digits.size() == number.size()) return place <= 0;
    const std::string_view exponent = number.substr(digits.size() + 1);
    const auto power = parseInteger(exponent);
    return power ? place + double(*power) <= 0 : exponent.starts_with('-');
}

template <class Number>
std::optional<Number> whole(std::optional<Number> number, std::string_view rest) {
    return trimmed(rest).empty() ? number : std::nullopt;
}

template <class Real, class... Format>
std::string toText(Real value, Format... format) {
    char text[64];
    return {text, std::to_chars(text, std::end(text), value, format...).ptr};
}

std::string withPrecision(double value, std::chars_format format, int precision) {
    constexpr std::size_t widestNumber = 320;
    precision = std::max(precision, 0);
    char small[64];
    if (const auto [end, error] = std::to_chars(small, std::end(small), value, format, precision); error == std::errc())
        return {small, end};
    std::string text(widestNumber + std::size_t(precision), '\0');
    text.resize(std::to_chars(text.data(), text.data() + text.size(), value, format, precision).ptr - text.data());
    return text;
}

template <class Real>
std::string exact(Real value) {
    const Real size = std::abs(value);
    const bool plain = size == 0 || (size >= Real(1e-4) && size < Real(1e15));
    return toText(value, plain ? std::chars_format::fixed : std::chars_format::scientific);
}

template <class Real>
std::string general(Real value) {
    for (int digits = 6;; ++digits) {
        std::string text = toText(value, std::chars_format::general, digits);
        Real back = 0;
        std::from_chars(text.data(), text.data() + text.size(), back);
        if (back == value || digits == std::numeric_limits<Real>::max_digits10) return text;
    }
}

}  // namespace

std::optional<double> takeReal(std::string_view& text) {
    const char* start = numberStart(text);
    if (!start) return std::nullopt;
    double value = 0;
    const auto [end, error] = std::from_chars(start, text.data() + text.size(), value);
    if (error == std::errc::invalid_argument) return std::nullopt;
    if (error == std::errc::result_out_of_range && !isTiny({start, end})) return std::nullopt;
    text.remove_prefix(std::size_t(end - text.data()));
    return value;
}

std::optional<std::int64_t> takeInteger(std::string_view& text) {
    const char* start = numberStart(text);
    if (!start) return std::nullopt;
    std::int64_t value = 0;
    const auto [end, error] = std::from_chars(start, text.data() + text.size(), value);
    if (error != std::errc()) return std::nullopt;
    text.remove_prefix(std::size_t(end - text.data()));
    return value;
}

std::optional<double> parseReal(std::string_view text) {
    const auto number = takeReal(text);
    return whole(number, text);
}

std::optional<std::int64_t> parseInteger(std::string_view text) {
    const auto number = takeInteger(text);
    return whole(number, text);
}

double leadingReal(std::string_view text) {
    return takeReal(text).value_or(0);
}

std::int64_t leadingInteger(std::string_view text) {
    return takeInteger(text).value_or(0);
}

std::string formatExact(double value) {
    return exact(value);
}

std::string formatExact(float value) {
    return exact(value);
}

std::string formatG(double value) {
    return general(value);
}

std::string formatG(float value) {
    return general(value);
}

std::string formatFixed(double value, int decimals) {
    return withPrecision(value, std::chars_format::fixed, decimals);
}

std::string formatGeneral(double value, int digits) {
    return withPrecision(value, std::chars_format::general, digits);
}

std::string formatExponent(double value, int decimals) {
    return withPrecision(value, std::chars_format::scientific, decimals);
}

}  // namespace platform
