/*
 * Converts texts between character sets and answers questions about their bytes. A CharsetId is a
 * position in platform::namedCharsets, whose entry names the code page that does the work.
 * Conversions go through UTF-16, with a cached byte map for pairs of single-byte sets, and leave
 * the text alone when either side has no page. Questions about letters, cases and lead bytes fall
 * back to the ANSI page instead. The current set is shared state, found on first use unless it was
 * set before.
 */
#include "tables/text/charset.h"

#include <algorithm>
#include <array>
#include <memory>

#include "platform/named_charsets.h"
#include "platform/text.h"

namespace tabrix {
namespace {

using platform::CodePage;
using platform::NamedCharset;
using platform::namedCharsets;

// Ids are used as table positions, so a set added to one side only stops the build. The order of
// the entries is not checked here and has to match the ids too.
static_assert(namedCharsets.size() == charsetCount);

constexpr char replacement = '_';

std::optional<CharsetId> currentCharset;

/// An unknown id counts as Neutral.
std::size_t indexOf(CharsetId charset) {
    const auto index = static_cast<std::size_t>(charset);
    return index < namedCharsets.size() ? index : 0;
}

const NamedCharset& entryOf(CharsetId charset) {
    return namedCharsets[indexOf(charset)];
}

template <class Predicate>
std::optional<CharsetId> findCharset(Predicate matches) {
    // The first match in table order wins. Without one the position equals charsetCount, which
    // CharsetFromNumber turns into nullopt.
    return CharsetFromNumber(static_cast<int>(std::ranges::find_if(namedCharsets, matches) - namedCharsets.begin()));
}

/// Null when texts of that set can't be converted here.
const CodePage* codePageOf(CharsetId charset) {
    // An empty optional means not looked up yet, a null inside it that the set has no page here,
    // so a failed search isn't repeated.
    static std::array<std::optional<const CodePage*>, charsetCount> found;
    const int number = entryOf(charset).codePage;
    if (number == NamedCharset::ansiCodePage) return &CodePage::ansi();
    auto& page = found[indexOf(charset)];
    if (!page) page = number == NamedCharset::noCodePage ? nullptr : CodePage::find(number);
    return *page;
}

/// The page that tells letters, cases and lead bytes of a set.
const CodePage& classesOf(CharsetId charset) {
    const CodePage* page = codePageOf(charset);
    return page != nullptr ? *page : CodePage::ansi();
}

std::string recode(std::string_view text, const CodePage& from, const CodePage& to) {
    return to.fromUtf16(from.toUtf16(text), replacement);
}

using ByteMap = std::array<char, 256>;

/// For two single-byte sets that have code pages.
const ByteMap& GetCharsetMap(CharsetId from, CharsetId to) {
    static std::array<std::array<std::unique_ptr<ByteMap>, charsetCount>, charsetCount> maps;
    auto& map = maps[indexOf(from)][indexOf(to)];
    if (!map) {
        map = std::make_unique<ByteMap>();
        // Code 0 is left out and stays 0 from the initialization. A byte without a single-byte
        // counterpart maps to the replacement.
        for (std::size_t code = 1; code < map->size(); ++code) {
            const std::string mapped =
                recode(std::string(1, static_cast<char>(code)), *codePageOf(from), *codePageOf(to));
            (*map)[code] = mapped.size() == 1 ? mapped[0] : replacement;
        }
    }
    return *map;
}

bool isAscii(char byte) {
    return static_cast<unsigned char>(byte) < 0x80;
}

// Only groups 1 and 2 have a page here. Other groups, and an ASCII byte where a character of the
// group is due, give one replacement. The result is in the current set.
std::string lmbcsCharacter(int group, char byte) {
    const CodePage* page = group == 1 || group == 2 ? CodePage::find(group == 1 ? 850 : 851) : nullptr;
    if (page == nullptr || isAscii(byte)) return {replacement};
    return recode({&byte, 1}, *page, classesOf(CurrentCharset()));
}

}  // namespace

std::optional<CharsetId> CharsetFromNumber(int number) {
    if (number < 0 || number >= charsetCount) return std::nullopt;
    return static_cast<CharsetId>(number);
}

std::optional<CharsetId> charsetOfCodePage(int number) {
    if (number <= 0) return std::nullopt;
    return findCharset([number](const NamedCharset& entry) { return entry.codePage == number; });
}

std::string_view GetCharsetName(CharsetId charset) {
    // An unknown id has no name, while entryOf alone would give it that of the first entry.
    return CharsetFromNumber(static_cast<int>(charset)) ? entryOf(charset).name : "";
}

std::string_view GetCharsetAlias(CharsetId charset) {
    switch (charset) {
        case CharsetId::MacRoman: return "MAC";
        case CharsetId::CodePage437: return "XASCII";
        case CharsetId::Lics: return "LICS";
        default: return "ANSI";
    }
}

std::optional<CharsetId> FindCharsetByName(std::string_view name) {
    // ANSI is the alias of nearly all sets, so it can't lead back to the one it came from and
    // stands for the current set.
    if (platform::equalsNoCase(name, "ANSI")) return CurrentCharset();
    for (const CharsetId charset : {CharsetId::MacRoman, CharsetId::CodePage437}) {
        if (platform::equalsNoCase(name, GetCharsetAlias(charset))) return charset;
    }
    return findCharset([&](const NamedCharset& entry) { return platform::equalsNoCase(name, entry.name); });
}

std::string_view GetCharsetLineEnd(CharsetId charset) {
    return entryOf(charset).lineEnd;
}

bool IsMultiByteCharset(CharsetId charset) {
    return entryOf(charset).multiByte;
}

CharsetId CurrentCharset() {
    if (!currentCharset) InitCharsets();
    return *currentCharset;
}

void SetCurrentCharset(CharsetId charset) {
    currentCharset = charset;
}

void InitCharsets() {
    // Sets of other kinds may share the page number, so the name has to start with Windows as
    // well.
    const auto isUsersSet = [page = CodePage::ansi().number()](const NamedCharset& entry) {
        return entry.codePage == page && entry.name.starts_with("Windows");
    };
    currentCharset = findCharset(isUsersSet).value_or(CharsetId::Neutral);
}

bool IsDbcsLeadByte(char byte, CharsetId charset) {
    return !isAscii(byte) && IsMultiByteCharset(charset) && classesOf(charset).isLeadByte(byte);
}

std::string_view CutText(std::string_view text, std::size_t maxBytes, CharsetId charset) {
    if (text.size() <= maxBytes || !IsMultiByteCharset(charset)) return text.substr(0, maxBytes);
    std::size_t end = 0;
    // The text is longer than maxBytes here, so end stays inside it. With maxBytes 3 and two
    // characters of two bytes, end stops at 2, because the second character would reach 4.
    while (end + characterLength(text.substr(end), charset) <= maxBytes)
        end += characterLength(text.substr(end), charset);
    return text.substr(0, end);
}

std::string ConvertStringCharset(std::string_view text, CharsetId from, CharsetId to) {
    std::string converted(text);
    ConvertStringInPlace(converted, from, to);
    return converted;
}

void ConvertStringInPlace(std::string& text, CharsetId from, CharsetId to) {
    // ASCII bytes count as equal in all sets, so such a text needs no conversion. Neutral, the
    // first entry, and unknown ids mean that the bytes are kept as they are.
    if (from == to || indexOf(from) == 0 || indexOf(to) == 0 || isAscii(text)) return;
    const CodePage* source = codePageOf(from);
    const CodePage* target = codePageOf(to);
    if (source == nullptr || target == nullptr) return;
    // A character may change its length here, so the text is rebuilt as a whole. The byte map
    // below keeps the length and can work in place.
    if (IsMultiByteCharset(from) || IsMultiByteCharset(to)) {
        text = recode(text, *source, *target);
        return;
    }
    const ByteMap& map = GetCharsetMap(from, to);
    for (char& byte : text) {
        if (!isAscii(byte)) byte = map[static_cast<unsigned char>(byte)];
    }
}

// A high byte without a group byte before it belongs to the given group: 0x81 in group 1 is ü of
// page 850. The text ends at the first zero byte that isn't part of a character.
std::string ConvertLmbcsText(int group, std::string_view text) {
    std::string converted;
    for (std::size_t at = 0; at < text.size() && text[at] != '\0'; ++at) {
        const char byte = text[at];
        if (!isAscii(byte)) {
            converted += lmbcsCharacter(group, byte);
        } else if (byte >= ' ') {
            converted += byte;
        } else {
            // A control byte names the group of the character behind it; eight groups have characters of two bytes.
            at += byte >= 0x10 && byte <= 0x17 ? 2 : 1;
            // Now at is on the last byte of the character, and the loop steps past it. If the text
            // breaks off behind the group byte, the zero gives one replacement.
            converted += lmbcsCharacter(byte, at < text.size() ? text[at] : '\0');
        }
    }
    return converted;
}

std::optional<std::string> CharsetTextToUtf8(std::string_view text, CharsetId from) {
    // There is no fallback to the ANSI page as in nearestCharsetText, so a null page is handed on
    // for a set without one.
    return platform::exactlyToUtf8(text, codePageOf(from));
}

std::optional<std::string> Utf8ToCharsetText(std::string_view text, CharsetId to) {
    return platform::exactlyFromUtf8(text, codePageOf(to));
}

std::string nearestCharsetText(std::string_view utf8, CharsetId to) {
    return isAscii(utf8) ? std::string(utf8) : classesOf(to).fromUtf8(utf8, replacement);
}

char CharToUpper(char byte, CharsetId charset) {
    return classesOf(charset).upper(byte);
}

char CharToLower(char byte, CharsetId charset) {
    return classesOf(charset).lower(byte);
}

std::string StringToUpper(std::string_view text, CharsetId charset) {
    return classesOf(charset).upper(text);
}

std::string StringToLower(std::string_view text, CharsetId charset) {
    return classesOf(charset).lower(text);
}

bool IsLetterChar(char byte, CharsetId charset) {
    const auto code = static_cast<unsigned char>(byte);
    // In the Japanese set these bytes are whole characters, the half-width kana, and count as
    // letters whatever the page says.
    const bool halfWidthKana = charset == CharsetId::WindowsJapanese && code >= 0xA1 && code <= 0xDF;
    return halfWidthKana || classesOf(charset).isLetter(byte);
}

bool IsLetterOrDigitChar(char byte, CharsetId charset) {
    return platform::isDigit(byte) || IsLetterChar(byte, charset);
}

int CompareTextNoCase(std::string_view a, std::string_view b, CharsetId charset) {
    return classesOf(charset).compareNoCase(a, b);
}

bool EqualTextNoCase(std::string_view a, std::string_view b, CharsetId charset) {
    // Texts of different length are never equal here, even if compareNoCase were to rank them the
    // same.
    return a.size() == b.size() && CompareTextNoCase(a, b, charset) == 0;
}

std::size_t FindCharMB(std::string_view text, char byte, std::size_t start, CharsetId charset) {
    if (!IsMultiByteCharset(charset)) return text.find(byte, start);
    // The second byte of a character can look like ASCII: in Shift-JIS 0x95 0x5C is one character,
    // not one with a backslash behind it. So the search goes by whole characters, and start has to
    // be the beginning of one.
    for (std::size_t at = start; at < text.size(); at += characterLength(text.substr(at), charset)) {
        if (text[at] == byte) return at;
    }
    return std::string_view::npos;
}

std::size_t FindLastCharMB(std::string_view text, char byte, CharsetId charset) {
    std::size_t last = std::string_view::npos;
    // Runs from the front because a byte seen from behind doesn't tell whether it is the second
    // half of a character.
    for (std::size_t at = 0; at < text.size(); at += characterLength(text.substr(at), charset)) {
        if (text[at] == byte) last = at;
    }
    return last;
}

}  // namespace tabrix
