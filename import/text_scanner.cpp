/*
 * Cuts lines, words and numbers from a stream by looking at a bounded window, taking an item off
 * the front of a view and then skipping as many bytes as the view lost. Numbers first try a fast
 * path that is exact for short decimals, and fall back to std::from_chars for the rest. The free
 * functions work on any view; TextScanner puts the stream around them through takeItem. A bulk
 * reader for grids stays in one large window as long as no number can be cut off by its end.
 */
#include "import/text_scanner.h"

#include <algorithm>
#include <array>
#include <bit>
#include <charconv>
#include <cmath>

#include "import/cell_values.h"
#include "import/fields.h"
#include "platform/numbers.h"
#include "platform/text.h"

namespace gridimport {
namespace {

using platform::isDigit;
using platform::isSpace;

/// No word or number is this long.
constexpr std::size_t longestItem = 512;

/// Integers of so many digits are exact as doubles.
constexpr std::size_t exactDigits = 15;
// Indexed by the number of decimals, which is at most exactDigits. These powers are exact doubles,
// too.
constexpr std::array<double, exactDigits + 1> powersOfTen{1e0, 1e1, 1e2,  1e3,  1e4,  1e5,  1e6,  1e7,
                                                          1e8, 1e9, 1e10, 1e11, 1e12, 1e13, 1e14, 1e15};

void dropSpace(std::string_view& text) {
    while (!text.empty() && isSpace(text.front())) text.remove_prefix(1);
}

/// Only there can rounding to double first lead to another float than rounding at once.
bool isHalfwayBetweenFloats(double value) {
    // A double has 52 fraction bits and a float 23, so 29 are dropped. Halfway means that the
    // highest of them, bit 28, is set and the others are zero, as in 16777217, between the floats
    // 16777216 and 16777218.
    constexpr std::uint64_t half = std::uint64_t{1} << 28;
    return (std::bit_cast<std::uint64_t>(value) & (2 * half - 1)) == half;
}

/// Clinger's fast path, which serves nearly all grids: few digits and no exponent make one exact division.
[[gnu::always_inline]] inline bool takePlainValue(std::string_view& text, float& value) {
    const char* next = text.data();
    const char* const end = next + text.size();
    const bool negative = next != end && *next == '-';
    next += negative ? 1 : 0;

    std::uint64_t mantissa = 0;
    const auto takeDigits = [&] {
        const char* const first = next;
        // With very many digits the mantissa wraps round, which does no harm: the count of digits
        // then refuses it below.
        for (; next != end && isDigit(*next); ++next) mantissa = 10 * mantissa + static_cast<unsigned>(*next - '0');
        return static_cast<std::size_t>(next - first);
    };
    const std::size_t wholeDigits = takeDigits();
    std::size_t decimals = 0;
    if (next != end && *next == '.') {
        ++next;
        decimals = takeDigits();
    }
    const std::size_t digits = wholeDigits + decimals;
    // Returning false leaves both text and value as they were, so the caller can try the slower
    // way from the same place. Leading zeros count as digits.
    if (digits == 0 || digits > exactDigits || (next != end && (*next == 'e' || *next == 'E'))) return false;

    // Both operands are exact, so there is a single rounding: -12.5 is 125 / 10 with the sign put
    // on afterwards. The mantissa is below 10^15 here and fits the signed type.
    const double size = static_cast<double>(static_cast<std::int64_t>(mantissa)) / powersOfTen[decimals];
    if (isHalfwayBetweenFloats(size)) return false;
    value = static_cast<float>(negative ? -size : size);
    text = {next, end};
    return true;
}

std::optional<float> takeAnyValue(std::string_view& text) {
    std::string_view number = text;
    // std::from_chars knows no plus sign. One is passed over, but not before a minus, so that +-5
    // remains no number.
    if (number.starts_with('+') && !number.starts_with("+-")) number.remove_prefix(1);
    float value = 0;
    const auto [end, error] = std::from_chars(number.data(), number.data() + number.size(), value);
    if (error == std::errc::invalid_argument) return std::nullopt;
    // The end lies in the same characters as text, so measuring from text.data() also drops the
    // plus.
    text.remove_prefix(static_cast<std::size_t>(end - text.data()));
    if (error != std::errc::result_out_of_range) return cellValue(value);
    // Out of range covers the too small as well as the too large, and std::from_chars then gives
    // no value. Read again as a double, 1e-50 still is a number; what even that cannot give
    // becomes null.
    return cellValue(platform::takeReal(number).value_or(gridfile::readNullValue));
}

}  // namespace

std::string_view takeWord(std::string_view& text) {
    dropSpace(text);
    const std::string_view word(text.begin(), std::ranges::find_if(text, isSpace));
    text.remove_prefix(word.size());
    return word;
}

std::optional<float> takeValue(std::string_view& text) {
    // Works on a copy, so that the blanks are not lost either when no number follows.
    std::string_view rest = text;
    dropSpace(rest);
    float plain = 0;
    const std::optional<float> value = takePlainValue(rest, plain) ? plain : takeAnyValue(rest);
    if (value) text = rest;
    return value;
}

std::optional<std::string> ReadQuotedText(std::string_view& text) {
    const std::size_t opening = text.find('"');
    if (opening == std::string_view::npos) return std::nullopt;
    text.remove_prefix(opening + 1);
    std::string quoted;
    while (!text.empty()) {
        const char character = text.front();
        text.remove_prefix(1);
        if (character == '"') {
            // A second quote directly behind the first is kept as one character; a single one ends
            // the text. Without a closing quote everything up to the end is taken.
            if (!text.starts_with('"')) break;
            text.remove_prefix(1);
        }
        quoted += character;
    }
    return quoted;
}

std::optional<std::string_view> TextScanner::line(std::size_t limit) {
    // One byte more than the limit, so that the line feed behind a line of exactly that length is
    // found and skipped with it. Otherwise the next call would return an empty line.
    const std::string_view ahead = input_.peek(limit + 1);
    if (ahead.empty()) return std::nullopt;
    const std::size_t lineFeed = ahead.find('\n');
    const std::string_view line = ahead.substr(0, std::min(lineFeed, limit));
    input_.skip(lineFeed == std::string_view::npos ? line.size() : lineFeed + 1);
    return line;
}

std::string_view TextScanner::RecordReaderReadLine(std::size_t limit) {
    while (input_.remaining() > 0) {
        const std::string_view ahead = input_.peek(limit);
        const auto* end = std::ranges::find_if(ahead, [](char c) { return c == '\r' || c == '\n'; });
        const std::string_view record(ahead.begin(), end);
        // Skips one line end at most. The line feed of a CR LF pair, or the line end behind a full
        // card, then makes an empty record, which the loop passes over.
        input_.skip(std::min(record.size() + 1, ahead.size()));
        if (const std::string_view text = TrimTrailingSpace(record); !text.empty()) return text;
    }
    return {};
}

void TextScanner::skipSpace() {
    for (std::string_view next = input_.peek(1); !next.empty() && isSpace(next.front()); next = input_.peek(1)) {
        input_.skip(1);
    }
}

/// What fills the whole window is a piece of something longer, and is refused.
template <class Take>
auto TextScanner::takeItem(const Take& take) {
    skipSpace();
    const std::string_view ahead = input_.peek(longestItem);
    std::string_view rest = ahead;
    const auto item = take(rest);
    const std::size_t length = ahead.size() - rest.size();
    input_.skip(length);
    return length < longestItem ? item : decltype(item){};
}

bool TextScanner::takeKeyword(std::string_view keyword) {
    skipSpace();
    // The extra byte shows whether the word goes on: GRIDS must not pass for GRID. If it is
    // another word, only the blanks before it are gone.
    std::string_view ahead = input_.peek(keyword.size() + 1);
    const bool found = platform::equalsNoCase(takeWord(ahead), keyword);
    if (found) input_.skip(keyword.size());
    return found;
}

std::string_view TextScanner::word() {
    return takeItem(takeWord);
}

std::optional<double> TextScanner::real() {
    return takeItem(platform::takeReal);
}

std::optional<std::int64_t> TextScanner::integer() {
    return takeItem(platform::takeInteger);
}

bool TextScanner::readValues(std::span<float> values) {
    constexpr std::size_t stretch = 16 * longestItem;
    auto next = values.begin();
    while (next != values.end()) {
        // Plain values straight from the window, as long as none can be cut off by its end.
        const std::string_view ahead = input_.peek(stretch);
        std::string_view rest = ahead;
        for (; next != values.end(); ++next) {
            dropSpace(rest);
            std::string_view behind = rest;
            // A plain value has at most 17 characters: sign, point and 15 digits. With 512 left it
            // cannot be cut off, and something always remains behind it to look at. A point there
            // means a second one in the number.
            if (rest.size() < longestItem || !takePlainValue(behind, *next) || behind.front() == '.') break;
            rest = behind;
        }
        input_.skip(ahead.size() - rest.size());
        if (next == values.end()) break;

        // Takes the one item that stopped the loop above, such as a number with an exponent or one
        // near the window's end, and then goes back to the fast loop. On failure the values read
        // before it stay filled in.
        const std::optional<float> value = takeItem(takeValue);
        if (!value || input_.peek(1) == ".") return false;
        *next++ = *value;
    }
    return true;
}

}  // namespace gridimport
