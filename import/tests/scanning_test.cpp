// Fields, words, numbers and steps.
#include <gmock/gmock.h>

#include <charconv>
#include <random>

#include "gridfile/format/cell_coding.h"
#include "harness/scratch.h"
#include "import/description.h"
#include "import/fields.h"
#include "import/steps.h"
#include "import/text_scanner.h"
#include "platform/text.h"

namespace gridimport {
namespace {

using std::nullopt;

TEST(Fields, Integers) {
    EXPECT_EQ(ParseFieldShort("      "), nullopt);
    EXPECT_EQ(ParseFieldShort("     0"), 0);
    EXPECT_EQ(ParseFieldShort(" 70000"), 4464);
    EXPECT_EQ(ParseFieldInt(" -12x"), -12);
    EXPECT_EQ(ParseFieldInt("9999999999"), nullopt);
    EXPECT_EQ(ParseFieldUnsigned("-1"), nullopt);
    EXPECT_EQ(ParseFieldUnsigned("000"), 0);
}

TEST(Fields, Reals) {
    const std::vector<std::tuple<const char*, double, int, int>> cases{
        {"1.5D+03", 1500, 2, 2}, {" 0012.3400 ", 12.34, 6, 4}, {"   ", 0, 0, 0}, {"-.050d1", -0.5, 2, 1}};
    for (const auto& [field, value, total, significant] : cases) {
        const FieldReal real = ParseFieldReal(field).value();
        EXPECT_EQ(std::tie(real.value, real.totalDigits, real.significantDigits), std::tie(value, total, significant));
    }
    for (const char* field : {"1.5X", "-", "1 2", "nan", "1D999", "0x10"}) EXPECT_FALSE(ParseFieldReal(field)) << field;
}

TEST(Fields, TextsAndAngles) {
    EXPECT_EQ(TrimFieldEnd(std::string_view(" a b \x01\0junk", 11)), " a b");
    EXPECT_EQ(shortText("Converted from relevé-des-forêts.txt"), "Converted from relevé-des-for");
    EXPECT_NEAR(PackedDmsToDegrees(-1234530), -123.758333333, 1e-9);
}

TEST(Steps, Reconcile) {
    const std::vector<std::tuple<double, double, std::optional<double>>> cases{
        {2, 3, 6},       {1, 2, 2},    {10, 30, 30},       {0.5, 0.5, 0.5},
        {4, 6, nullopt}, {3, 0.75, 3}, {1, 0.75, nullopt}, {0, 2, nullopt}};
    for (const auto& [a, b, common] : cases) EXPECT_EQ(ReconcileSteps(a, b), common) << a << ", " << b;
}

TEST(Values, WhatIsTakenAndWhatIsLeft) {
    constexpr float null = gridfile::readNullValue;
    const std::vector<std::tuple<std::string_view, std::optional<float>, std::string_view>> cases{
        {" -1.5,2", -1.5, ",2"}, {"+.5", 0.5, ""},        {"5.", 5, ""},      {"1e2x", 100, "x"},   {"1e", 1, "e"},
        {"1-2", 1, "-2"},        {"1e-60", 0, ""},        {"1e60", null, ""}, {"-1e999", null, ""}, {"NaN ", null, " "},
        {" .", nullopt, " ."},   {"+-1", nullopt, "+-1"}, {"", nullopt, ""},  {"-", nullopt, "-"}};
    for (auto [text, value, rest] : cases) {
        EXPECT_EQ(takeValue(text), value) << rest;
        EXPECT_EQ(text, rest);
    }
}

TEST(Values, AreRoundedAsTheStandardLibraryRoundsThem) {
    std::mt19937 random(16);
    std::uniform_real_distribution<float> heights(-9000, 9000);
    for (int i = 0; i < 200000; ++i) {
        // Near the middle between two floats, where a second rounding would show.
        const float height = heights(random);
        const double middle = (double{height} + std::nextafter(height, 1e9F)) / 2;
        const std::string number = platform::formatted("%.*f", i % 14, middle);
        float expected = 0;
        std::from_chars(number.data(), number.data() + number.size(), expected);
        std::string_view text = number;
        ASSERT_EQ(takeValue(text), expected) << number;
    }
}

TEST(Scanner, RecordsAndLines) {
    const harness::ScratchFolder folder;
    InputStream input(folder.write("cards", "\r\n   \nab\xFF  \rcdefghij\nlong line\nend"));
    TextScanner text(input);
    for (const char* record : {"ab\xFF", "cdefg", "hij"}) EXPECT_EQ(text.RecordReaderReadLine(5), record);
    for (const char* line : {"long ", "line", "end"}) EXPECT_EQ(text.line(5), line);
    EXPECT_EQ(text.line(5), nullopt);
    EXPECT_EQ(text.RecordReaderReadLine(5), "");
}

TEST(Scanner, AnEndlessNumberIsNotReadAsSeveral) {
    const harness::ScratchFolder folder;
    InputStream input(folder.write("digits", platform::formatted("%300000d %05000d", 7, 1)));
    TextScanner text(input);
    std::vector<float> values(2);
    EXPECT_FALSE(text.readValues(values));
    EXPECT_EQ(values[0], 7);
}

}  // namespace
}  // namespace gridimport
