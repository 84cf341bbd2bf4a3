// The character sets that the host's tables declare by name.
#pragma once

#include <algorithm>
#include <array>
#include <optional>
#include <string>
#include <string_view>

#include "platform/text.h"

namespace platform {

struct NamedCharset {
    static constexpr int noCodePage = -1;
    static constexpr int ansiCodePage = 0;

    std::string_view name;
    std::string_view lineEnd;
    int codePage;
    bool multiByte = false;
};

/// All sets, in the order of the host's numbers for them.
inline constexpr std::array<NamedCharset, 57> namedCharsets{{
    {"Neutral", "\r\n", NamedCharset::ansiCodePage},
    {"ISO8859_1", "\n", 28591},
    {"ISO8859_2", "\n", 28592},
    {"ISO8859_3", "\n", 28593},
    {"ISO8859_4", "\n", 28594},
    {"ISO8859_5", "\n", 28595},
    {"ISO8859_6", "\n", 28596},
    {"ISO8859_7", "\n", 28597},
    {"ISO8859_8", "\n", 28598},
    {"ISO8859_9", "\n", 28599},
    {"WindowsLatin1", "\r\n", 1252},
    {"WindowsLatin2", "\r\n", 1250},
    {"WindowsArabic", "\r\n", 1256},
    {"WindowsCyrillic", "\r\n", 1251},
    {"WindowsGreek", "\r\n", 1253},
    {"WindowsHebrew", "\r\n", 1255},
    {"WindowsTurkish", "\r\n", 1254},
    {"WindowsTradChinese", "\r\n", 950, true},
    {"WindowsSimpChinese", "\r\n", 936, true},
    {"WindowsJapanese", "\r\n", 932, true},
    {"WindowsKorean", "\r\n", 949, true},
    {"MacRoman", "\r", 10000},
    {"MacArabic", "\r", 10004},
    {"MacGreek", "\r", 10006},
    {"MacHebrew", "\r", 10005},
    {"MacCentralEuropean", "\r", 10029},
    {"MacCroatian", "\r", 10082},
    {"MacCyrillic", "\r", 10007},
    {"MacIcelandic", "\r", 10079},
    {"MacThai", "\r", 10021},
    {"MacTurkish", "\r", 10081},
    {"MacTradChinese", "\r", 10002, true},
    {"MacJapanese", "\r", 10001, true},
    {"MacKorean", "\r", 10003, true},
    {"CodePage437", "\r\n", 437},
    {"CodePage850", "\r\n", 850},
    {"CodePage852", "\r\n", 852},
    {"CodePage857", "\r\n", 857},
    {"CodePage860", "\r\n", 860},
    {"CodePage861", "\r\n", 861},
    {"CodePage863", "\r\n", 863},
    {"CodePage865", "\r\n", 865},
    {"CodePage855", "\r\n", 855},
    {"CodePage864", "\r\n", 864},
    {"CodePage869", "\r\n", 869},
    {"LICS", "\r\n", NamedCharset::noCodePage},
    {"LMBCS", "\r\n", NamedCharset::noCodePage, true},
    {"LMBCS1", "\r\n", NamedCharset::noCodePage},
    {"LMBCS2", "\r\n", NamedCharset::noCodePage},
    {"MacSimpChinese", "\r", 10008, true},
    {"?PackedEUCTradChinese", "\n", NamedCharset::noCodePage, true},
    {"?PackedEUCSimpChinese", "\n", NamedCharset::noCodePage, true},
    {"PackedEUCJapanese", "\n", 20932, true},
    {"?PackedEUCKorean", "\n", NamedCharset::noCodePage, true},
    {"WindowsThai", "\r\n", 874},
    {"WindowsBalticRim", "\r\n", 1257},
    {"WindowsVietnamese", "\r\n", 1258},
}};

/// The code page of a named set; null for an unknown name, and for a set whose texts can't be converted here.
inline const CodePage* codePageNamed(std::string_view name) {
    const auto* found =
        std::ranges::find_if(namedCharsets, [name](const NamedCharset& set) { return equalsNoCase(name, set.name); });
    const bool hasPage = found != namedCharsets.end() && found->codePage != NamedCharset::noCodePage;
    return hasPage ? CodePage::find(found->codePage) : nullptr;
}

/// Converts a text to UTF-8 without loss; none without a page, or when a character has no counterpart.
inline std::optional<std::string> exactlyToUtf8(std::string_view bytes, const CodePage* page) {
    if (page == nullptr) return std::nullopt;
    std::string utf8 = page->toUtf8(bytes);
    return page->fromUtf8(utf8) == bytes ? std::optional(std::move(utf8)) : std::nullopt;
}

inline std::optional<std::string> exactlyFromUtf8(std::string_view text, const CodePage* page) {
    if (page == nullptr) return std::nullopt;
    std::string bytes = page->fromUtf8(text);
    return page->toUtf8(bytes) == text ? std::optional(std::move(bytes)) : std::nullopt;
}

}  // namespace platform
