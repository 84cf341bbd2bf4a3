#include "tables/text/charset.h"

#include "tables/tests/data_fixture.h"

namespace tabrix {
namespace {

using enum CharsetId;
using Charsets = DataFixture;

/// Two characters of WindowsJapanese whose second bytes are a backslash and a small letter.
const std::string japanese = "\x95\x5C\x83\x61";

TEST_F(Charsets, AreFoundByNameAndAlias) {
    for (int number = 0; number < charsetCount; ++number) {
        EXPECT_EQ(FindCharsetByName(GetCharsetName(*CharsetFromNumber(number))), CharsetFromNumber(number));
    }
    EXPECT_EQ(FindCharsetByName("ansi"), WindowsLatin1);
    EXPECT_EQ(FindCharsetByName("Mac"), MacRoman);
    EXPECT_EQ(FindCharsetByName("xascii"), CodePage437);
    EXPECT_EQ(FindCharsetByName("Latin1"), std::nullopt);
    EXPECT_EQ(GetCharsetName(static_cast<CharsetId>(-1)), "");
    EXPECT_EQ(GetCharsetLineEnd(MacRoman), "\r");
    SetCurrentCharset(Neutral);
    InitCharsets();
    EXPECT_EQ(CurrentCharset(), WindowsLatin1);
}

TEST_F(Charsets, Conversion) {
    const struct {
        CharsetId from, to;
        const char *text, *result;
    } cases[] = {
        {WindowsLatin1, CodePage850, "caf\xE9", "caf\x82"},
        {CodePage437, WindowsLatin1, "\x9B", "\xA2"},
        {MacRoman, WindowsLatin1, "\x8E", "\xE9"},
        {WindowsCyrillic, WindowsLatin1, "a\xE4\xE0", "a__"},
        {WindowsLatin1, WindowsJapanese, "2\xD7y", "2\x81\x7Ey"},
        {WindowsJapanese, WindowsLatin1, "\x95\x5C!", "_!"},
        {Neutral, WindowsCyrillic, "\xE9", "\xE9"},
        {Lmbcs, WindowsLatin1, "\xE9", "\xE9"},
    };
    for (const auto& [from, to, text, result] : cases) EXPECT_EQ(ConvertStringCharset(text, from, to), result) << text;

    EXPECT_EQ(ConvertLmbcsText(1, "a\x82\x01\x81\x03xb\x10xyc\x02"), "a\xE9\xFC_b_c_");
    EXPECT_EQ(Utf8ToCharsetText("é", WindowsLatin1), "\xE9");
    EXPECT_EQ(Utf8ToCharsetText("д", WindowsLatin1), std::nullopt);
    EXPECT_EQ(CharsetTextToUtf8("\xE4", WindowsCyrillic), "д");
}

TEST_F(Charsets, CharactersOfTwoBytesStayWhole) {
    SetCurrentCharset(WindowsJapanese);
    EXPECT_EQ(CutText(japanese, 3), "\x95\x5C");
    EXPECT_EQ(FindCharMB(japanese + "\\", '\\'), 4U);
    EXPECT_EQ(FindLastCharMB("\\" + japanese, '\\'), 0U);
    EXPECT_EQ(StringToUpper(japanese + "a"), japanese + "A");
    EXPECT_TRUE(IsLetterChar('\xB1'));
    std::string key = japanese + "a";
    NormalizeTextForKey(key);
    EXPECT_EQ(key, japanese + "A");

    std::string buffer(5, '?');
    CopyStringBounded(buffer.data(), japanese, 4);
    EXPECT_EQ(buffer, bytesOf({0x95, 0x5C, 0, 0, '?'}));
}

TEST_F(Charsets, SortOrderFollowsTheCurrentSet) {
    EXPECT_EQ(GetSortKey(), 5607);
    EXPECT_EQ(CompareTextsSorted("\x9A\xE4", "SA"), 0);
    EXPECT_EQ(CompareTextsSorted("a", "B"), -1);
    SetCurrentCharset(WindowsCyrillic);
    EXPECT_EQ(GetSortKey(), 65496);
    EXPECT_EQ(CompareTextsSorted("\xE4", "z"), 1);
}

TEST_F(Charsets, Quoting) {
    EXPECT_EQ(QuoteText(R"(He said "hi")"), R"("He said ""hi""")");
    EXPECT_EQ(UnquoteText(R"("a""b"c)"), R"(a"b)");
    EXPECT_EQ(UnquoteText(R"("open)"), "open");
    EXPECT_EQ(UnquoteText(R"(a"")"), R"(a"")");
    EXPECT_EQ(TrimBlanks("\t a \xA0 \r\n"), "a \xA0");
}

}  // namespace
}  // namespace tabrix
