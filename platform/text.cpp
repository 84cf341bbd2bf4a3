/*
 * Compares, searches, cuts, copies and formats texts byte by byte, changing the case of ASCII
 * letters alone. The searches and comparisons that ignore case all rest on sameLetter(), so bytes
 * of other characters must match exactly. trimmed() and split() return views into the caller's
 * text, which has to outlive them. formatted() and formatInserts() build new strings.
 */
#include "platform/text.h"

#include <clocale>
#include <cstdarg>
#include <cstdio>

namespace platform {
namespace {

bool sameLetter(char a, char b) {
    return lowerAscii(a) == lowerAscii(b);
}

}  // namespace

std::string lowerAscii(std::string_view text) {
    std::string lower(text);
    for (char& c : lower) c = lowerAscii(c);
    return lower;
}

std::string upperAscii(std::string_view text) {
    std::string upper(text);
    for (char& c : upper) c = upperAscii(c);
    return upper;
}

bool equalsNoCase(std::string_view a, std::string_view b) {
    return std::equal(a.begin(), a.end(), b.begin(), b.end(), sameLetter);
}

bool startsWithNoCase(std::string_view text, std::string_view start) {
    // substr() stops at the end of a shorter text, which then differs in length and compares
    // unequal.
    return equalsNoCase(text.substr(0, start.size()), start);
}

bool endsWithNoCase(std::string_view text, std::string_view end) {
    // The size is tested first, because the subtraction would wrap around for a text shorter than
    // `end`.
    return text.size() >= end.size() && equalsNoCase(text.substr(text.size() - end.size()), end);
}

std::size_t findNoCase(std::string_view text, std::string_view part) {
    const auto found = std::search(text.begin(), text.end(), part.begin(), part.end(), sameLetter);
    // An empty part is found at 0, even in an empty text, where that position is also the end.
    return found == text.end() && !part.empty() ? std::string_view::npos : std::size_t(found - text.begin());
}

std::string_view trimmed(std::string_view text) {
    while (!text.empty() && isSpace(text.front())) text.remove_prefix(1);
    while (!text.empty() && isSpace(text.back())) text.remove_suffix(1);
    return text;
}

std::vector<std::string_view> split(std::string_view text, char separator) {
    std::vector<std::string_view> pieces;
    for (std::size_t at = text.find(separator); at != std::string_view::npos; at = text.find(separator)) {
        pieces.push_back(text.substr(0, at));
        text.remove_prefix(at + 1);
    }
    // The rest is added even when empty: "a," gives "a" and "", and an empty text gives one empty
    // piece.
    pieces.push_back(text);
    return pieces;
}

bool copyText(char* buffer, std::size_t bufferSize, std::string_view text) {
    if (bufferSize == 0) return false;
    const std::size_t length = std::min(text.size(), bufferSize - 1);
    // move() allows `text` to lie inside the buffer itself.
    std::char_traits<char>::move(buffer, text.data(), length);
    buffer[length] = '\0';
    return length == text.size();
}

std::string formatted(const char* format, ...) {
    static const locale_t plain = newlocale(LC_ALL_MASK, "C", nullptr);
    const auto print = [&](std::string& text, std::va_list arguments) {
        // uselocale() switches the calling thread only, and its former locale is put back right
        // after printing.
        const locale_t before = uselocale(plain);
        const int length = std::vsnprintf(text.data(), text.size() + 1, format, arguments);
        uselocale(before);
        // A result of 200 characters doesn't fit the first 127, so the text grows to 200 and the
        // second pass fits. A negative length, which means an error, counts as fitted and leaves
        // the text empty.
        const bool fitted = length <= int(text.size());
        text.resize(std::size_t(std::max(length, 0)));
        return fitted;
    };
    std::string text(127, '\0');
    for (bool fitted = false; !fitted;) {
        // Printing uses the argument list up, so each pass starts a new one.
        std::va_list arguments;
        va_start(arguments, format);
        fitted = print(text, arguments);
        va_end(arguments);
    }
    return text;
}

std::string formatInserts(std::string_view pattern, std::initializer_list<std::string_view> inserts) {
    std::string text;
    for (std::size_t at = 0; at < pattern.size(); ++at) {
        const char next = pattern[at] == '%' && at + 1 < pattern.size() ? pattern[at + 1] : '\0';
        if (next >= '1' && next <= '9' && std::size_t(next - '1') < inserts.size()) {
            text += inserts.begin()[next - '1'];
            ++at;
            const std::string_view kind = pattern.substr(at + 1, 3);
            // `at` is on the digit here; three more put it on the closing "!", which the loop then
            // steps over.
            if (kind == "!s!" || kind == "!d!") at += kind.size();
        } else {
            text += pattern[at];
            if (next == '%') ++at;
        }
    }
    return text;
}

}  // namespace platform
