#pragma once

#include <string>
#include <string_view>

#include "platform/door.h"

// Trimming and quoting. No second byte of a character is a blank or a double quote in any set, so none of this depends
// on the character set.

namespace tabrix LU_DOOR {

/// Whether a byte is anything but an ASCII control character.
constexpr bool IsPrintableChar(char byte) {
    return static_cast<unsigned char>(byte) >= ' ' && byte != '\x7F';
}

/// Whether a text has only ASCII characters. It looks at all of them, which is quicker than to stop at the first other.
constexpr bool isAscii(std::string_view text) {
    unsigned char bits = 0;
    for (const char byte : text) bits |= static_cast<unsigned char>(byte);
    return bits < 0x80;
}

/// The text without the blanks and control characters at its end.
constexpr std::string_view TrimTrailingBlanks(std::string_view text) {
    while (!text.empty() && (text.back() == ' ' || !IsPrintableChar(text.back()))) text.remove_suffix(1);
    return text;
}

constexpr std::string_view TrimLeadingBlanks(std::string_view text) {
    while (!text.empty() && (text.front() == ' ' || !IsPrintableChar(text.front()))) text.remove_prefix(1);
    return text;
}

constexpr std::string_view TrimBlanks(std::string_view text) {
    return TrimLeadingBlanks(TrimTrailingBlanks(text));
}

/// The text in double quotes, with those inside it doubled.
std::string QuoteText(std::string_view text);
void AppendQuotedText(std::string& out, std::string_view text);

/// Undoes `QuoteText`; what follows the closing quote is dropped. A text that begins with no quote stays as it is.
std::string UnquoteText(std::string_view text);

/// Fills a caller's buffer of `size` bytes: the text, cut between two characters of the current set, then zeros.
void CopyStringBounded(char* target, std::string_view source, std::size_t size);

}  // namespace tabrix
