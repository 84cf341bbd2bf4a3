/*
 * Describes character sets by a table of names, line ends and code pages, and converts, cuts,
 * compares and searches texts by it. A CharsetId is an index into that table. Conversion between
 * sets goes through codePageOf() and leaves the text as it is when a set has no page, while
 * questions about letters and case fall back on the ANSI page through classesOf(). The current set
 * is worked out at the first call of CurrentCharset(), unless one was set before. Pages and byte
 * maps are looked up once and kept.
 */
#include "tables/access/text/charset.h"

#include <algorithm>
#include <array>
#include <memory>

#include "platform/text.h"

namespace tabrix {
namespace {

using platform::CodePage;

// Differs from ansiCodePage: such a set has no page at all and its texts can't be converted, while
// 0 stands for whatever ANSI page the system has.
constexpr int noCodePage = -1;
constexpr int ansiCodePage = 0;
constexpr char replacement = '_';
constexpr std::string_view crLf = "\r\n";
constexpr std::string_view lf = "\n";
constexpr std::string_view cr = "\r";

struct CharsetEntry {
    std::string_view name;
    std::string_view lineEnd;
    int codePage;
    bool multiByte = false;
};

// The position of an entry is the number of its CharsetId, so entries can't be reordered or left
// out without changing the enumeration as well. Neutral has to stay first, since index 0 is also
// what an unknown id gets.
constexpr std::array<CharsetEntry, charsetCount> charsetTable{{
    {"Neutral", crLf, ansiCodePage},
    {"ISO8859_1", lf, 28591},
    {"ISO8859_2", lf, 28592},
    {"ISO8859_3", lf, 28593},
    {"ISO8859_4", lf, 28594},
    {"ISO8859_5", lf, 28595},
    {"ISO8859_6", lf, 28596},
    {"ISO8859_7", lf, 28597},
    {"ISO8859_8", lf, 28598},
    {"ISO8859_9", lf, 28599},
    {"WindowsLatin1", crLf, 1252},
    {"WindowsLatin2", crLf, 1250},
    {"WindowsArabic", crLf, 1256},
    {"WindowsCyrillic", crLf, 1251},
    {"WindowsGreek", crLf, 1253},
    {"WindowsHebrew", crLf, 1255},
    {"WindowsTurkish", crLf, 1254},
    {"WindowsTradChinese", crLf, 950, true},
    {"WindowsSimpChinese", crLf, 936, true},
    {"WindowsJapanese", crLf, 932, true},
    {"WindowsKorean", crLf, 949, true},
    {"MacRoman", cr, 10000},
    {"MacArabic", cr, 10004},
    {"MacGreek", cr, 10006},
    {"MacHebrew", cr, 10005},
    {"MacCentralEuropean", cr, 10029},
    {"MacCroatian", cr, 10082},
    {"MacCyrillic", cr, 10007},
    {"MacIcelandic", cr, 10079},
    {"MacThai", cr, 10021},
    {"MacTurkish", cr, 10081},
    {"MacTradChinese", cr, 10002, true},
    {"MacJapanese", cr, 10001, true},
    {"MacKorean", cr, 10003, true},
    {"CodePage437", crLf, 437},
    {"CodePage850", crLf, 850},
    {"CodePage852", crLf, 852},
    {"CodePage857", crLf, 857},
    {"CodePage860", crLf, 860},
    {"CodePage861", crLf, 861},
    {"CodePage863", crLf, 863},
    {"CodePage865", crLf, 865},
    {"CodePage855", crLf, 855},
    {"CodePage864", crLf, 864},
    {"CodePage869", crLf, 869},
    {"LICS", crLf, noCodePage},
    {"LMBCS", crLf, noCodePage, true},
    {"LMBCS1", crLf, noCodePage},
    {"LMBCS2", crLf, noCodePage},
    {"MacSimpChinese", cr, 10008, true},
    {"?PackedEUCTradChinese", lf, noCodePage, true},
    {"?PackedEUCSimpChinese", lf, noCodePage, true},
    {"PackedEUCJapanese", lf, 20932, true},
    {"?PackedEUCKorean", lf, noCodePage, true},
    {"WindowsThai", crLf, 874},
    {"WindowsBalticRim", crLf, 1257},
    {"WindowsVietnamese", crLf, 1258},
}};

// Empty until CurrentCharset(), SetCurrentCharset() or InitCharsets() fills it.
std::optional<CharsetId> currentCharset;

/// An unknown id counts as Neutral.
std::size_t indexOf(CharsetId charset) {
    const auto index = static_cast<std::size_t>(charset);
    return index < charsetTable.size() ? index : 0;
}

const CharsetEntry& entryOf(CharsetId charset) {
    return charsetTable[indexOf(charset)];
}

template <class Predicate>
std::optional<CharsetId> findCharset(Predicate matches) {
    // Without a match the position is the size of the table, which CharsetFromNumber() refuses, so
    // the result is empty.
    return CharsetFromNumber(static_cast<int>(std::ranges::find_if(charsetTable, matches) - charsetTable.begin()));
}

/// Null when texts of that set can't be converted here.
const CodePage* codePageOf(CharsetId charset) {
    // The optional tells a page not yet looked up from one looked up and not found, which is kept
    // as null. So a missing page is searched for once and not at each call.
    static std::array<std::optional<const CodePage*>, charsetCount> found;
    const int number = entryOf(charset).codePage;
    if (number == ansiCodePage) return &CodePage::ansi();
    auto& page = found[indexOf(charset)];
    if (!page) page = number == noCodePage ? nullptr : CodePage::find(number);
    return *page;
}

/// The page that tells letters, cases and lead bytes of a set.
const CodePage& classesOf(CharsetId charset) {
    const CodePage* page = codePageOf(charset);
    return page != nullptr ? *page : CodePage::ansi();
}

std::string recode(std::string_view text, const CodePage& from, const CodePage& to) {
    // UTF-16 is the common ground of the two pages. What the target page has no character for
    // comes out as an underscore.
    return to.fromUtf16(from.toUtf16(text), replacement);
}

using ByteMap = std::array<char, 256>;

/// For two single-byte sets that have code pages.
const ByteMap& GetCharsetMap(CharsetId from, CharsetId to) {
    // One map for each ordered pair of sets, built when first needed; the way back has a map of
    // its own.
    static std::array<std::array<std::unique_ptr<ByteMap>, charsetCount>, charsetCount> maps;
    auto& map = maps[indexOf(from)][indexOf(to)];
    if (!map) {
        map = std::make_unique<ByteMap>();
        // Code 0 is left out because the new map is all zeros, so it already maps to itself. A
        // code that doesn't become exactly one byte gets the underscore, which keeps the length of
        // the text.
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

std::string lmbcsCharacter(int group, char byte) {
    // Group 1 is read by page 850 and group 2 by page 851. Another group, a page the system lacks
    // or a byte below 0x80 gives one underscore.
    const CodePage* page = group == 1 || group == 2 ? CodePage::find(group == 1 ? 850 : 851) : nullptr;
    if (page == nullptr || isAscii(byte)) return {replacement};
    return recode({&byte, 1}, *page, classesOf(CurrentCharset()));
}

}  // namespace

std::optional<CharsetId> CharsetFromNumber(int number) {
    if (number < 0 || number >= charsetCount) return std::nullopt;
    return static_cast<CharsetId>(number);
}

std::string_view GetCharsetName(CharsetId charset) {
    // Checked here because entryOf() would give an unknown id the name Neutral.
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
    if (platform::equalsNoCase(name, "ANSI")) return CurrentCharset();
    // LICS needs no place in this list, since its alias is also its name in the table. "ANSI" is
    // taken before, as it is the alias of many sets and means the current one.
    for (const CharsetId charset : {CharsetId::MacRoman, CharsetId::CodePage437}) {
        if (platform::equalsNoCase(name, GetCharsetAlias(charset))) return charset;
    }
    return findCharset([&](const CharsetEntry& entry) { return platform::equalsNoCase(name, entry.name); });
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
    const auto isUsersSet = [page = CodePage::ansi().number()](const CharsetEntry& entry) {
        // With ANSI page 1252 this finds WindowsLatin1. A page that no Windows set has leaves
        // Neutral, even when a set of another name has that page.
        return entry.codePage == page && entry.name.starts_with("Windows");
    };
    currentCharset = findCharset(isUsersSet).value_or(CharsetId::Neutral);
}

bool IsDbcsLeadByte(char byte, CharsetId charset) {
    return !isAscii(byte) && IsMultiByteCharset(charset) && classesOf(charset).isLeadByte(byte);
}

std::string_view CutText(std::string_view text, std::size_t maxBytes, CharsetId charset) {
    // In a single-byte set a cut can't split a character, so the limit is taken as it is.
    if (text.size() <= maxBytes || !IsMultiByteCharset(charset)) return text.substr(0, maxBytes);
    std::size_t end = 0;
    // With two characters of two bytes and a limit of 3, the first brings the end to 2 and the
    // second would bring it to 4, so 2 bytes are kept. The text is longer than the limit here, so
    // there is always a character left to measure.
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
    // Neutral on either side means that nothing is converted, and an unknown id counts as Neutral
    // too. ASCII bytes are taken to be the same in both sets.
    if (from == to || indexOf(from) == 0 || indexOf(to) == 0 || std::ranges::all_of(text, isAscii)) return;
    const CodePage* source = codePageOf(from);
    const CodePage* target = codePageOf(to);
    if (source == nullptr || target == nullptr) return;
    // Characters may change their number of bytes here, so the text is recoded as a whole and may
    // get longer or shorter. Between single-byte sets it is mapped byte by byte in place.
    if (IsMultiByteCharset(from) || IsMultiByteCharset(to)) {
        text = recode(text, *source, *target);
        return;
    }
    const ByteMap& map = GetCharsetMap(from, to);
    for (char& byte : text) {
        if (!isAscii(byte)) byte = map[static_cast<unsigned char>(byte)];
    }
}

std::string ConvertLmbcsText(int group, std::string_view text) {
    std::string converted;
    // A zero byte ends the text, even before its size is reached.
    for (std::size_t at = 0; at < text.size() && text[at] != '\0'; ++at) {
        const char byte = text[at];
        if (!isAscii(byte)) {
            // A high byte without a group byte before it belongs to the group given by the caller.
            converted += lmbcsCharacter(group, byte);
        } else if (byte >= ' ') {
            converted += byte;
        } else {
            // A control byte names the group of the character behind it; eight groups have characters of two bytes.
            at += byte >= 0x10 && byte <= 0x17 ? 2 : 1;
            // For 0x01 0x84 the byte 0x84 is read by page 850. A character of two bytes gives a
            // single underscore, as does a group byte that ends the text.
            converted += lmbcsCharacter(byte, at < text.size() ? text[at] : '\0');
        }
    }
    return converted;
}

std::optional<std::string> CharsetTextToUtf8(std::string_view text, CharsetId from) {
    const CodePage* page = codePageOf(from);
    if (page == nullptr) return std::nullopt;
    std::string utf8 = page->toUtf8(text);
    // The way back has to give the same bytes. A text that the page can't carry without loss gives
    // nothing, and not a text with replaced characters.
    return page->fromUtf8(utf8) == text ? std::optional(std::move(utf8)) : std::nullopt;
}

std::optional<std::string> Utf8ToCharsetText(std::string_view text, CharsetId to) {
    const CodePage* page = codePageOf(to);
    if (page == nullptr) return std::nullopt;
    std::string bytes = page->fromUtf8(text);
    return page->toUtf8(bytes) == text ? std::optional(std::move(bytes)) : std::nullopt;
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
    // The half-width katakana are single bytes from 0xA1 to 0xDF in this set and count as letters
    // whatever the page says.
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
    // Texts of different length are unequal here even if the comparison by the page would take
    // them for equal.
    return a.size() == b.size() && CompareTextNoCase(a, b, charset) == 0;
}

std::size_t FindCharMB(std::string_view text, char byte, std::size_t start, CharsetId charset) {
    if (!IsMultiByteCharset(charset)) return text.find(byte, start);
    // Goes by whole characters, so a second byte that happens to equal the one sought is passed
    // over: 0x83 0x5C is one character in page 932 and no backslash. The start has to be the first
    // byte of a character, or the steps run out of line.
    for (std::size_t at = start; at < text.size(); at += characterLength(text.substr(at), charset)) {
        if (text[at] == byte) return at;
    }
    return std::string_view::npos;
}

std::size_t FindLastCharMB(std::string_view text, char byte, CharsetId charset) {
    std::size_t last = std::string_view::npos;
    // Goes from the front, because a byte seen from the back doesn't tell whether it is the second
    // half of a character.
    for (std::size_t at = 0; at < text.size(); at += characterLength(text.substr(at), charset)) {
        if (text[at] == byte) last = at;
    }
    return last;
}

}  // namespace tabrix
