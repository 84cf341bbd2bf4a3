// UTF-8 and UTF-16 after the Unicode Standard, section 3.9.
#include "platform/code_page.h"

namespace platform {
namespace {

constexpr char32_t malformed = 0xFFFFFFFF;
constexpr char32_t replacementCharacter = 0xFFFD;
constexpr char32_t firstHighSurrogate = 0xD800;
constexpr char32_t firstLowSurrogate = 0xDC00;
constexpr char32_t behindSurrogates = 0xE000;
constexpr char32_t firstSupplementary = 0x10000;
constexpr char32_t lastCharacter = 0x10FFFF;

bool isSurrogate(char32_t code) {
    return code >= firstHighSurrogate && code < behindSurrogates;
}

/// Takes one character off the front; of a malformed sequence only the first byte.
char32_t takeCharacter(std::string_view& text) {
    const auto first = std::uint8_t(text.front());
    text.remove_prefix(1);
    if (first < 0x80) return first;
    const std::size_t followers = first >= 0xF0 ? 3 : first >= 0xE0 ? 2 : 1;
    if (first < 0xC2 || first > 0xF4 || text.size() < followers) return malformed;

    char32_t code = first & (0x3F >> followers);
    for (const char byte : text.substr(0, followers)) {
        if ((byte & 0xC0) != 0x80) return malformed;
        code = code << 6 | char32_t(byte & 0x3F);
    }
    constexpr char32_t smallest[] = {0, 0x80, 0x800, firstSupplementary};
    if (code < smallest[followers] || code > lastCharacter || isSurrogate(code)) return malformed;
    text.remove_prefix(followers);
    return code;
}

void appendUtf8(std::string& text, char32_t code) {
    const int followers = code < 0x80 ? 0 : code < 0x800 ? 1 : code < firstSupplementary ? 2 : 3;
    constexpr char32_t marks[] = {0, 0xC0, 0xE0, 0xF0};
    text += char(marks[followers] | code >> (6 * followers));
    for (int shift = 6 * (followers - 1); shift >= 0; shift -= 6) text += char(0x80 | (code >> shift & 0x3F));
}

}  // namespace

std::u16string utf8ToUtf16(std::string_view text) {
    std::u16string wide;
    wide.reserve(text.size());
    while (!text.empty()) {
        char32_t code = takeCharacter(text);
        if (code == malformed) code = replacementCharacter;
        if (code >= firstSupplementary) {
            wide += char16_t(firstHighSurrogate + ((code - firstSupplementary) >> 10));
            code = firstLowSurrogate + (code & 0x3FF);
        }
        wide += char16_t(code);
    }
    return wide;
}

std::string utf16ToUtf8(std::u16string_view text) {
    std::string narrow;
    narrow.reserve(text.size());
    for (std::size_t at = 0; at < text.size(); ++at) {
        char32_t code = text[at];
        const char32_t next = at + 1 < text.size() ? text[at + 1] : 0;
        if (isSurrogate(code) && code < firstLowSurrogate && isSurrogate(next) && next >= firstLowSurrogate) {
            code = firstSupplementary + ((code - firstHighSurrogate) << 10) + (next - firstLowSurrogate);
            ++at;
        }
        appendUtf8(narrow, isSurrogate(code) ? replacementCharacter : code);
    }
    return narrow;
}

bool isUtf8(std::string_view text) {
    while (!text.empty())
        if (takeCharacter(text) == malformed) return false;
    return true;
}

}  // namespace platform
