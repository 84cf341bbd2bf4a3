/*
 * Checks the conversions between texts and values: plain numbers, numbers with the user's signs,
 * code pages, Unicode and patterns with inserts. Most tests are tables whose rows give an input
 * and what it must become, often in both directions. The locale settings are shared by the whole
 * process, so tests that change them put the defaults back at their end. Where a conversion can
 * fail, the tables also say how: no value for a number, an underscore in a code page, U+FFFD in
 * UTF-16.
 */
#include "platform/text.h"

#include <gmock/gmock.h>

#include <random>

#include "platform/bytes.h"
#include "platform/numbers.h"

namespace platform {
namespace {

TEST(Numbers, OnlyPlainDecimalsAreRead) {
    // Too small a number becomes 0, but one too large for a double gives nothing rather than
    // infinity.
    const std::pair<const char*, std::optional<double>> cases[] = {
        {" +1.5e3 ", 1500}, {"-.5", -0.5}, {"7.", 7},   {"1e-999", 0}, {"1e999", {}}, {"nan", {}}, {"-inf", {}},
        {"0x10", {}},       {"", {}},      {"+-1", {}}, {".", {}},     {"1,5", {}},   {"1e", {}},  {"1 2", {}},
    };
    for (const auto& [text, value] : cases) EXPECT_EQ(parseReal(text), value) << text;
    EXPECT_EQ(parseInteger("-9223372036854775808"), INT64_MIN);
    EXPECT_EQ(parseInteger("9223372036854775808"), std::nullopt);
    EXPECT_EQ(parseInteger("1.0"), std::nullopt);
    EXPECT_EQ(leadingReal(" 12.5km"), 12.5);
}

TEST(Numbers, TextsReadBackAsTheSameValue) {
    EXPECT_EQ(formatExact(0.0001), "0.0001");
    EXPECT_EQ(formatExact(5e6), "5000000");
    EXPECT_EQ(formatExact(1e15), "1e+15");
    // Widened to a double, this float would need 0.10000000149011612; the short text shows that it
    // is formatted with its own precision.
    EXPECT_EQ(formatExact(0.1f), "0.1");
    EXPECT_EQ(formatG(5e6), "5e+06");
    EXPECT_EQ(formatG(5123456.78), "5123456.78");
    EXPECT_EQ(formatFixed(1e300, 2), formatted("%.2f", 1e300));

    std::mt19937_64 random(1);
    for (int round = 0; round < 5000; ++round) {
        // Random bits reach every exponent, including the subnormal numbers, and the fixed seed
        // repeats the same values in each run. Infinities and NaNs are left out because
        // parseReal() reads neither.
        const double value = std::bit_cast<double>(random());
        if (!std::isfinite(value)) continue;
        ASSERT_EQ(parseReal(formatExact(value)), value);
        ASSERT_EQ(parseReal(formatG(value)), value);
    }
}

TEST(Numbers, TheUsersSignsComeAndGo) {
    setLocaleSettings({.decimalSign = ',', .thousandsSign = '.'});
    EXPECT_EQ(formatNumber(-1234567.891, NumberStyle::Grouped, 2), "-1.234.567,89");
    // Three digits make one whole group, so no sign may slip in after the minus.
    EXPECT_EQ(formatNumber(-123, NumberStyle::Grouped, 0), "-123");
    // A value that rounds to zero loses its minus.
    EXPECT_EQ(formatNumber(-0.001, NumberStyle::Fixed, 2), "0,00");
    EXPECT_EQ(formatNumber(1500, NumberStyle::Exponent, 1), "1,5e+03");
    setLocaleSettings({});
}

TEST(Numbers, EitherSignIsReadInEveryCountry) {
    constexpr std::optional<double> none;
    // A lone point or comma is in doubt only with one to three digits before it, not just a zero,
    // and exactly three behind. Then the user's thousands sign decides: "1.000" is 1000 in the
    // German column and 1 in the others. "0.125", "500123.456" and "1,234e5" have one reading
    // everywhere. Blanks and apostrophes part thousands only where the settings name them.
    const struct {
        const char* text;
        std::optional<double> english, german, french, swiss;
    } cases[] = {
        {"62.5", 62.5, 62.5, 62.5, 62.5},
        {"62,5", 62.5, 62.5, 62.5, 62.5},
        {"1.000", 1, 1000, 1, 1},
        {"-1,000", -1000, -1, -1, -1},
        {"0.125", 0.125, 0.125, 0.125, 0.125},
        {"0,125", 0.125, 0.125, 0.125, 0.125},
        {"500123.456", 500123.456, 500123.456, 500123.456, 500123.456},
        {"1,234.5", 1234.5, 1234.5, 1234.5, 1234.5},
        {"1.234.567,8", 1234567.8, 1234567.8, 1234567.8, 1234567.8},
        {"12,345,678", 12345678, 12345678, 12345678, 12345678},
        {" 7. ", 7, 7, 7, 7},
        {"-,5e1", -5, -5, -5, -5},
        {"\u221212,5", -12.5, -12.5, -12.5, -12.5},
        {"1.234E+05", 123400, 123400, 123400, 123400},
        {"1,234e5", 123400, 123400, 123400, 123400},
        {"1 234,5", none, none, 1234.5, none},
        {"1\u202F234\u00A0567.25 ", none, none, 1234567.25, none},
        {"1\u2019234.5", none, none, none, 1234.5},
        {"1.2.3", none, none, none, none},
        {"12,34,567", none, none, none, none},
        {"1.234.5", none, none, none, none},
        {"1..5", none, none, none, none},
        {"12 5", none, none, none, none},
        {"12.5, 7", none, none, none, none},
        {"", none, none, none, none},
        {",", none, none, none, none},
    };
    for (const auto& [text, english, german, french, swiss] : cases) {
        const std::tuple<char, char, std::optional<double>> countries[] = {
            {'.', ',', english}, {',', '.', german}, {',', ' ', french}, {'.', '\'', swiss}};
        for (const auto& [decimalSign, thousandsSign, value] : countries) {
            setLocaleSettings({.decimalSign = decimalSign, .thousandsSign = thousandsSign});
            EXPECT_EQ(parseUserNumber(text), value) << text << " where thousands are parted by " << thousandsSign;
            // With three decimals these take the very shape that is in doubt: under the German
            // signs 1.125 is shown as "1,125" and must not come back as 1125.
            for (const double shown : {-0.125, 1.125, 999.999, 1000.0, 1234567.891})
                EXPECT_EQ(parseUserNumber(formatNumber(shown, NumberStyle::Grouped, 3)), shown);
        }
    }
    setLocaleSettings({});
}

TEST(CodePage, ConvertsBothWaysWithoutApproximating) {
    // The rows mix characters of one, two and three bytes. In page 932 the second byte of 表 is
    // 0x5C, a backslash in ASCII, so bytes can't be converted one by one.
    const std::tuple<int, std::string, std::string> cases[] = {
        {1252, "\x80 K\xF6ln", "€ Köln"}, {850, "K\x94ln", "Köln"},       {1251, "\xCC\xE8\xF0", "Мир"},
        {28592, "\xA3\xF3", "Łó"},        {10000, "\x8A", "ä"},           {1258, "a\xEC", "a\u0301"},
        {936, "\xD6\xD0", "中"},          {932, "\x95\x5C\xB1z", "表ｱz"}, {20932, "\x8F\xB0\xA1", "丂"},
    };
    for (const auto& [number, bytes, text] : cases) {
        const CodePage* page = CodePage::find(number);
        ASSERT_NE(page, nullptr) << number;
        EXPECT_EQ(page->toUtf8(bytes), text) << number;
        EXPECT_EQ(page->fromUtf8(text), bytes) << number;
    }
    // Each character without a place becomes one underscore, even the globe with its four UTF-8
    // bytes, and Ł is not softened to L. The literal is cut after \xF3 because the "d" would be
    // read as a further hex digit.
    EXPECT_EQ(CodePage::ansi().fromUtf8("Łódź 🌍"),
              "_\xF3"
              "d_ _");
    // A first byte whose second is missing is replaced too.
    EXPECT_EQ(CodePage::find(932)->toUtf8("a\x95"), "a_");
    EXPECT_EQ(CodePage::find(10021), nullptr);
}

TEST(CodePage, KnowsLettersAndTheirCases) {
    EXPECT_EQ(CodePage::ansi().upper("k\xF6ln \xFF\xDF"), "K\xD6LN \x9F\xDF");
    EXPECT_EQ(CodePage::find(1251)->compareNoCase("\xCC\xC8\xD0", "\xEC\xE8\xF0"), 0);
    EXPECT_TRUE(CodePage::ansi().isLetter('\xE9'));
    EXPECT_FALSE(CodePage::ansi().isLetter('\xD7'));
    EXPECT_EQ(CodePage::find(932)->upper("\x83"
                                         "aa"),
              "\x83"
              "aA")
        << "the second byte of a character is no letter";
}

TEST(Unicode, MalformedTextIsMarkedNotPassedOn) {
    EXPECT_EQ(utf16ToUtf8(utf8ToUtf16("aß€🌍")), "aß€🌍");
    // In order: a NUL written in too many bytes, a euro sign without its last byte, a lone
    // surrogate, a number beyond U+10FFFF, and a continuation byte on its own.
    for (const char* text : {"\xC0\x80", "\xE2\x82", "\xED\xA0\x80", "\xF4\x90\x80\x80", "\x80"}) {
        EXPECT_FALSE(isUtf8(text));
        EXPECT_EQ(utf8ToUtf16(text)[0], u'\uFFFD');
    }
}

TEST(Text, InsertsAreNotReadAsPatterns) {
    // The inserted "%2" stays as it is, and "%3" is kept because there is no third insert.
    EXPECT_EQ(formatInserts("%2!d! of %1!s!: 5%% %3", {"%2", "7"}), "7 of %2: 5% %3");
}

}  // namespace
}  // namespace platform
