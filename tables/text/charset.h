#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "platform/door.h"
#include "tables/text/sort_order.h"
#include "tables/text/text_routines.h"

namespace tabrix LU_DOOR {

/// A character set in which tables keep their texts. Every number below `charsetCount` is one; only those that code
/// speaks of have a name here.
enum class CharsetId : std::int16_t {
    Neutral = 0,  ///< Bytes that are never converted.
    Iso8859_1 = 1,
    WindowsLatin1 = 10,
    WindowsLatin2 = 11,
    WindowsCyrillic = 13,
    WindowsJapanese = 19,
    MacRoman = 21,
    CodePage437 = 34,
    CodePage850 = 35,
    Lics = 45,
    Lmbcs = 46,
};
inline constexpr int charsetCount = 57;

/// The character set of that number; none outside 0 to 56.
std::optional<CharsetId> CharsetFromNumber(int number);

/// The set that has this code page; none for a page without one.
std::optional<CharsetId> charsetOfCodePage(int number);

/// The name that definition files use; empty for an unknown id.
std::string_view GetCharsetName(CharsetId charset);
/// The older name: "MAC", "XASCII", "LICS", and "ANSI" for every other set.
std::string_view GetCharsetAlias(CharsetId charset);
/// Finds a name or an alias without regard to case. "ANSI" is the current set.
std::optional<CharsetId> FindCharsetByName(std::string_view name);
/// What ends a line in text files of that set: CR LF, LF or CR.
std::string_view GetCharsetLineEnd(CharsetId charset);
bool IsMultiByteCharset(CharsetId charset);

/// The set of all texts that callers give and get. Until it is set, that of the user's ANSI code page.
CharsetId CurrentCharset();
/// Makes a set, and with it its sort order, the current one.
void SetCurrentCharset(CharsetId charset);
/// Goes back to the set of the user's ANSI code page.
void InitCharsets();

/// Whether the byte begins a character of two bytes.
bool IsDbcsLeadByte(char byte, CharsetId charset = CurrentCharset());
/// The bytes that the first character of a text takes, which must not be empty: 1 or 2.
inline std::size_t characterLength(std::string_view text, CharsetId charset = CurrentCharset()) {
    return text.size() > 1 && IsDbcsLeadByte(text.front(), charset) ? 2 : 1;
}
/// The longest start of the text that has at most `maxBytes` bytes and ends between two characters.
std::string_view CutText(std::string_view text, std::size_t maxBytes, CharsetId charset = CurrentCharset());

/// The text in another set, with "_" for what that set lacks. It comes back unchanged when the sets are equal, or when
/// one of them is Neutral or has no code page.
std::string ConvertStringCharset(std::string_view text, CharsetId from, CharsetId to);
/// The same in place; between single-byte sets it allocates nothing.
void ConvertStringInPlace(std::string& text, CharsetId from, CharsetId to);
/// A worksheet's LMBCS text in the current set. `group` says what the bytes from 0x80 on mean.
std::string ConvertLmbcsText(int group, std::string_view text);

/// These convert to and from UTF-8, for file names. None when the set has no code page or a character no counterpart.
std::optional<std::string> CharsetTextToUtf8(std::string_view text, CharsetId from);
std::optional<std::string> Utf8ToCharsetText(std::string_view text, CharsetId to);
/// A UTF-8 text of a foreign file in one of our sets, with "_" for what that set lacks.
std::string nearestCharsetText(std::string_view utf8, CharsetId to);

char CharToUpper(char byte, CharsetId charset = CurrentCharset());
char CharToLower(char byte, CharsetId charset = CurrentCharset());
/// These change the case of a text. Characters of two bytes stay as they are.
std::string StringToUpper(std::string_view text, CharsetId charset = CurrentCharset());
std::string StringToLower(std::string_view text, CharsetId charset = CurrentCharset());
bool IsLetterChar(char byte, CharsetId charset = CurrentCharset());
bool IsLetterOrDigitChar(char byte, CharsetId charset = CurrentCharset());

/// Compares two texts without regard to case: negative, 0 or positive.
int CompareTextNoCase(std::string_view a, std::string_view b, CharsetId charset = CurrentCharset());
bool EqualTextNoCase(std::string_view a, std::string_view b, CharsetId charset = CurrentCharset());

/// Offset of the first character from `start` on that is this byte, never the second half of another; or `npos`.
std::size_t FindCharMB(std::string_view text, char byte, std::size_t start = 0, CharsetId charset = CurrentCharset());
std::size_t FindLastCharMB(std::string_view text, char byte, CharsetId charset = CurrentCharset());

}  // namespace tabrix
