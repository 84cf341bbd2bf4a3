// Small work on texts, in which only ASCII letters have a case; character sets and the user's signs come with it.
#pragma once

#include <algorithm>
#include <cstddef>
#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

#include "platform/code_page.h"
#include "platform/door.h"
#include "platform/locale_settings.h"

namespace platform LU_DOOR {

constexpr char lowerAscii(char c) {
    return c >= 'A' && c <= 'Z' ? char(c - 'A' + 'a') : c;
}
constexpr char upperAscii(char c) {
    return c >= 'a' && c <= 'z' ? char(c - 'a' + 'A') : c;
}
constexpr bool isDigit(char c) {
    return c >= '0' && c <= '9';
}
/// Whether it is white space: a blank, a tab, or the end of a line or page.
constexpr bool isSpace(char c) {
    return c == ' ' || (c >= '\t' && c <= '\r');
}

std::string lowerAscii(std::string_view text);
std::string upperAscii(std::string_view text);

bool equalsNoCase(std::string_view a, std::string_view b);
bool startsWithNoCase(std::string_view text, std::string_view start);
bool endsWithNoCase(std::string_view text, std::string_view end);
/// The offset of `part`, or npos.
std::size_t findNoCase(std::string_view text, std::string_view part);

/// The text without white space at either end.
std::string_view trimmed(std::string_view text);

/// Cuts a text at each separator: n separators give n + 1 pieces, which point into `text`.
std::vector<std::string_view> split(std::string_view text, char separator);

/// The text of a field of fixed size: up to its first NUL, or all of it.
template <std::size_t Size>
std::string_view fieldText(const char (&field)[Size]) {
    return {field, std::size_t(std::find(field, field + Size, '\0') - field)};
}

/// Copies as much of `text` as fits before a closing NUL. False when something was cut off.
bool copyText(char* buffer, std::size_t bufferSize, std::string_view text);

/// The same into a field of fixed size, whose rest is filled with NULs.
template <std::size_t Size>
bool copyText(char (&field)[Size], std::string_view text) {
    const bool whole = copyText(field, Size, text);
    std::fill(field + std::min(text.size(), Size - 1), field + Size, '\0');
    return whole;
}

/// What printf would print in the C locale.
__attribute__((format(printf, 1, 2))) std::string formatted(const char* format, ...);

/// Puts texts in the places of "%1" to "%9", also when written "%1!s!" or "%1!d!"; "%%" is a percent sign.
std::string formatInserts(std::string_view pattern, std::initializer_list<std::string_view> inserts);

}  // namespace platform
