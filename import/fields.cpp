/*
 * Reads numbers and texts out of fixed-width fields, and answers a missing number with nullopt
 * instead of an exception. ParseFieldInt serves the two narrower integer readers; ParseFieldReal
 * builds on takeFortranReal and then insists that nothing is left over. The other functions cut
 * the ends of texts, join byte pairs and unpack angles.
 */
#include "import/fields.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <utility>

#include "platform/numbers.h"
#include "platform/text.h"

namespace gridimport {
namespace {

constexpr std::size_t longestReal = 127;

}  // namespace

std::optional<std::int32_t> ParseFieldInt(std::string_view field) {
    const auto number = platform::takeInteger(field);
    if (!number || !std::in_range<std::int32_t>(*number)) return std::nullopt;
    return static_cast<std::int32_t>(*number);
}

std::optional<std::int16_t> ParseFieldShort(std::string_view field) {
    const auto number = ParseFieldInt(field);
    if (!number) return std::nullopt;
    return static_cast<std::int16_t>(*number);
}

std::optional<std::int32_t> ParseFieldUnsigned(std::string_view field) {
    const auto number = ParseFieldInt(field);
    // An empty optional compares less than 0, so a missing number ends up as nullopt here too.
    return number >= 0 ? number : std::nullopt;
}

std::optional<double> takeFortranReal(std::string_view& text) {
    std::string copy(text.substr(0, longestReal));
    std::ranges::replace_if(copy, [](char c) { return c == 'D' || c == 'd'; }, 'E');
    std::string_view rest = copy;
    const auto number = platform::takeReal(rest);
    // Replacing D by E keeps the length, so the count of characters consumed from the copy also
    // holds for the text.
    text.remove_prefix(copy.size() - rest.size());
    return number;
}

std::optional<FieldReal> ParseFieldReal(std::string_view field) {
    field = platform::trimmed(field.substr(0, field.find('\0')));
    if (field.empty()) return FieldReal{};
    std::string_view rest = field;
    const auto number = takeFortranReal(rest);
    if (!number || !rest.empty()) return std::nullopt;

    FieldReal real{.value = *number};
    // Only the digits before the exponent count, and leading zeros do not: 0.0120 has 3 digits in
    // total, 2 of them significant.
    for (const char character : field.substr(0, field.find_first_of("DdEe"))) {
        if (!platform::isDigit(character) || (character == '0' && real.totalDigits == 0)) continue;
        ++real.totalDigits;
        if (character != '0') real.significantDigits = real.totalDigits;
    }
    return real;
}

std::string_view TrimFieldEnd(std::string_view field) {
    const auto isVisible = [](unsigned char c) { return c > ' ' && c != 0x7F; };
    field = field.substr(0, field.find('\0'));
    while (!field.empty() && !isVisible(field.back())) field.remove_suffix(1);
    return field;
}

std::string_view TrimTrailingSpace(std::string_view text) {
    while (!text.empty() && platform::isSpace(text.back())) text.remove_suffix(1);
    return text;
}

void SwapBytes16(std::string_view bytes, std::span<std::uint16_t> words) {
    for (std::size_t i = 0; i < words.size(); ++i) {
        // Without the cast a negative char would carry its sign into the upper bits. The bytes
        // 0x01 0x02 give 258.
        const auto high = static_cast<std::uint8_t>(bytes[2 * i]);
        const auto low = static_cast<std::uint8_t>(bytes[2 * i + 1]);
        words[i] = static_cast<std::uint16_t>(high << 8 | low);
    }
}

double PackedDmsToDegrees(double packed) {
    // fmod keeps the sign, so the parts of a negative angle add up: -1234530 splits into -123, -45
    // and -30, about -123.7583 degrees.
    const double seconds = std::fmod(packed, 100);
    const double degreesAndMinutes = (packed - seconds) / 100;
    const double minutes = std::fmod(degreesAndMinutes, 100);
    return (degreesAndMinutes - minutes) / 100 + minutes / 60 + seconds / 3600;
}

}  // namespace gridimport
