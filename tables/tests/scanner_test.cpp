/*
 * Turns each input into one line of text and compares it with the tokens expected, first for bare
 * strings, then for texts that come with a file path and a character set, where include and define
 * take effect. tokensOf drives a scanner to its end and appends the number of the error that
 * stopped it, if one did. The last test runs column names through one growing list, so its cases
 * depend on their order.
 */
#include "tables/syntax/scanner.h"

#include "platform/numbers.h"
#include "tables/syntax/identifiers.h"
#include "tables/tests/table_fixture.h"

namespace tabrix {
namespace {

/// The tokens of such a scanner, each behind a letter for its kind, then the error.
template <class... Arguments>
std::string tokensOf(const Arguments&... arguments) {
    std::string text;
    const int id = errorOf([&] {
        // A new scanner already stands on its first token, so it is built inside the lambda, where
        // an error in that token is caught as well: "define x x" gives just "1296".
        for (Scanner scanner(arguments...); !scanner.atEnd(); scanner.NextToken()) {
            const Token& token = scanner.token();
            const std::string shown = token.kind == TokenKind::Real ? platform::formatExact(token.real) : token.text;
            // The kind is an index into the letters, so they must keep the order of TokenKind.
            // Without the inner parentheses the letter would be added to the pointer ":" as an
            // offset.
            text += "-KNSIRU"[static_cast<int>(token.kind)] + (":" + shown) + ' ';
        }
    });
    return id == 0 ? text : text + std::to_string(id);
}

using Scanning = TableFixture;

TEST_F(Scanning, Texts) {
    const std::pair<std::string_view, std::string_view> cases[] = {
        {"Open wells\nTABLE", "K:Open N:wells K:TABLE "},
        {"a_word_of_more_than_31_letters_is_cut b", "N:a_word_of_more_than_31_letters_ N:b "},
        {"Name$ a$b #a a#", "N:Name$ N:a$ N:b K:# N:a N:a# "},
        {"123 1.5 .5 1e3 2e", "I:123 R:1.5 R:0.5 R:1000 I:2 N:e "},
        {"9223372036854775807 9999999999999999999", "I:9223372036854775807 R:1e+19 "},
        {"&H10 &hFFFFFFFF &H0FFFFFFFF &Hx", "I:16 R:-1 I:4294967295 K:& N:Hx "},
        {R"("a ""b"" c" "")", R"(S:a "b" c S: )"},
        {"<><=>=< >a.b", "K:<> K:<= K:>= K:< K:> N:a K:. N:b "},
        {"a ' b\nc", "N:a "},
        {"a \x1A b", "N:a "},
        {"$|\x01", "U:$ U:| U:\x01 "},
        {"include define", "K:include K:define "},
        {R"(a "open"")", "N:a 385"},
    };
    for (const auto& [text, tokens] : cases) EXPECT_EQ(tokensOf(text), tokens) << text;
}

TEST_F(Scanning, Files) {
    folder.write("part.txt", "inner\r\ndefine two 2\r\n\x1A never");
    folder.write("self.txt", "include \"self.txt\"");
    // Opening a pipe that has no writer would block, so the include of it must be refused with 370
    // before that.
    ASSERT_EQ(mkfifo(folder.path("pipe").c_str(), 0600), 0);
    const std::pair<std::string_view, std::string_view> cases[] = {
        {"!table\na ' b\r\n' c\rd", "N:a N:d "},
        {"a include \"PART.txt\" dropped\nTWO", "N:a N:inner I:2 "},
        {"define x y \"'\" ! note\ndefine y 1\nx z", "I:1 S:' N:z "},
        {"define x x", "1296"},
        {"define x", "1296"},
        {"define table 1", "1269"},
        {"define x 1\ndefine X 2", "381"},
        {"define x y\ndefine y x\nx", "1296"},
        {"include part", "383"},
        {"include \"missing\"", "370"},
        {"include \"pipe\"", "370"},
        {"include \"self.txt\"", "371"},
        {"\"two\nlines\"", "385"},
    };
    for (const auto& [text, tokens] : cases) {
        EXPECT_EQ(tokensOf(text, folder.path("main.TAB"), CharsetId::WindowsLatin1), tokens) << text;
    }
}

TEST_F(Scanning, TheSecondByteOfACharacterEndsNoWord) {
    // 0x5C and 0x40 are the second bytes of two-byte characters here. Read alone they would be a
    // backslash and an at sign.
    EXPECT_EQ(tokensOf("\x95\x5C\x83\x40 b", folder.path("main.TAB"), CharsetId::WindowsJapanese),
              "N:\x95\x5C\x83\x40 N:b ");
}

TEST_F(Scanning, ASyntaxErrorNamesBothSides) {
    Scanner scanner("wells Definition");
    const auto failure = failureOf([&] { scanner.ExpectToken(TokenClass::Number); });
    ASSERT_TRUE(failure);
    EXPECT_EQ(failure->id(), 615);
    EXPECT_EQ(failure->subject(), "wells");
    EXPECT_EQ(failure->detail(), "A numeric constant");
}

TEST_F(Scanning, ColumnNamesAreMadeValidAndUnique) {
    const std::pair<const char*, const char*> names[] = {
        {"Name", "Name"},
        {"NAME", "NAME_2"},
        {"name", "name_3"},
        {"", "_COL4"},
        {"col12", "_col12"},
        {"col12a", "col12a"},
        {"Obj", "_Obj"},
        {"rowid", "_rowid"},
        {"1st name", "_1st_name"},
        {"$", "_$"},
        {"cost$", "cost$"},
        {"cost$", "cost__2"},
        {"a$b", "a_b"},
        {"#1", "_#1"},
        {"K\xF6ln", "K\xF6ln"},
        {"the_longest_name_of_31_letters_", "the_longest_name_of_31_letters_"},
        {"the_longest_name_of_31_letters_cut", "the_longest_name_of_31_le_2"},
    };
    // The list outlives the loop and grows with each call: "NAME" becomes "NAME_2" because "Name"
    // came before it, and the empty fourth name becomes "_COL4".
    std::vector<std::string> used;
    for (const auto& [given, made] : names) {
        EXPECT_EQ(MakeUniqueColumnName(given, used, CharsetId::WindowsLatin1), made);
        EXPECT_TRUE(IsValidColumnName(made, CharsetId::WindowsLatin1)) << made;
    }
}

}  // namespace
}  // namespace tabrix
