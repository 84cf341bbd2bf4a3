/*
 * Turns short texts into code, values and style records and compares them with literals.
 * `compiled` lists the instructions by way of `textOf` and makes a thrown `TableError` a string
 * too, so good and bad texts share one table of cases. `parsed` gives the bare result for
 * constants and clauses and lets errors through to `errorOf`.
 */
#include "tables/syntax/expression.h"

#include <gmock/gmock.h>

#include "tables/definition/style_clauses.h"
#include "tables/tests/error_of.h"

namespace tabrix {
namespace {

// Any operand but a name, a text or a whole number makes `std::get` throw, so the cases have no
// constant such as 1.5.
std::string textOf(const Instruction& instruction) {
    if (instruction.opcode == Opcode::Constant) {
        if (const auto* name = std::get_if<ColumnName>(&instruction.operand)) return name->text;
        if (const auto* text = std::get_if<std::string>(&instruction.operand)) return '"' + *text + '"';
        return std::to_string(std::get<std::int64_t>(instruction.operand));
    }
    std::string text = '#' + std::to_string(static_cast<int>(instruction.opcode));
    // Only these two show a count and a comparison: `x in (1, 2, 3)` gives `#27/3/20`, three
    // values and comparison 20, the number `=` has in `a b #20`.
    if (instruction.opcode != Opcode::Any && instruction.opcode != Opcode::All) return text;
    return text + '/' + std::to_string(instruction.count) + '/' +
           std::to_string(static_cast<int>(instruction.comparison));
}

/// What such a clause makes of a text.
auto parsed(auto parse, const char* text) {
    Scanner scanner(text);
    return parse(scanner);
}

// The text is compiled before the first instruction is listed, so `(1` gives just `error 615`.
std::string compiled(const std::string& text) {
    std::string listing;
    const int id = errorOf([&] {
        Scanner scanner(text);
        for (const Instruction& instruction : CompileExpressionText(scanner)) {
            listing += (listing.empty() ? "" : " ") + textOf(instruction);
        }
    });
    return id == 0 ? listing : "error " + std::to_string(id);
}

std::string repeated(const std::string& piece, int times) {
    std::string text;
    while (times-- > 0) text += piece;
    return text;
}

// The order shows what binds tighter: `a + b * c ^ 2` ends in the power #30, then #14, then #12.
// `-2 ^ 2` negates last, a unary plus leaves no code, and `like` without `escape` gets an empty
// text as its third operand.
TEST(Expressions, CompileToPostfixCode) {
    const std::pair<std::string, std::string> cases[] = {
        {"a + b * c ^ 2", "a b c 2 #30 #14 #12"},
        {"-2 ^ 2", "2 2 #30 #16"},
        {"2 ^ -1", "2 1 #16 #30"},
        {"a - b & c mod 2 \\ +3", "a b #13 c 2 #11 3 #10 #37"},
        {"x in (1, 2, 3)", "x 1 2 3 #27/3/20"},
        {"x not in (1)", "x 1 #28/1/21"},
        {"x >= all ()", "x #28/0/23"},
        {"s like \"a%\"", "s \"a%\" \"\" #36"},
        {"s not like p escape e", "s p e #36 #19"},
        {"not a = b", "a b #20 #19"},
        {"a = b = c or d and e", "a b #20 c #20 d e #18 #17"},
        {"a between 1 and 2 and b", "a 1 2 #26 b #18"},
        {"a contains entire b contains part c partly within d entirely within e", "a b #34 c #33 d #33 e #35"},
        {"t.col(2) + t.Type", "t.COL2 t.Type #12"},
        {"t.col(1+1)", "error 677"},
        {"t.col(40000)", "error 677"},
        {"t.col(x)", "error 676"},
        {"a not b", "error 615"},
        {"a partly b", "error 615"},
        {"(1", "error 615"},
        {"", "error 615"},
        {"x in (1" + repeated(",1", 254) + ")", "error 575"},
        {"1" + repeated("+1", 400), "error 965"},
        {repeated("(", 100000), "error 965"},
        {repeated("+", 100000), "error 965"},
        {repeated("not ", 100000), "error 965"},
        {repeated("2^", 100000), "error 965"},
    };
    for (const auto& [text, code] : cases) EXPECT_EQ(compiled(text), code) << text.substr(0, 80);
    // 1 + 253 = 254 values still compile; the case above with 255 gives 575.
    EXPECT_THAT(compiled("x in (1" + repeated(",1", 253) + ")"), testing::EndsWith("#27/254/20"));
}

// Nested signs fold, so `-(-(-3))` is -3, and a column name stands for its own text.
TEST(Expressions, OnlyConstantsHaveAValue) {
    const std::pair<const char*, TableValue> cases[] = {
        {"-12.5", TableValue::ofReal(-12.5)},
        {"-(-(-3))", TableValue::ofInteger(-3)},
        {"\"abc\"", TableValue::ofText("abc")},
        {"a.b", TableValue::ofText("a.b")},
    };
    const auto compile = [](Scanner& scanner) { return CompileConstExpr(scanner); };
    for (const auto& [text, value] : cases) EXPECT_EQ(parsed(compile, text), value) << text;
    EXPECT_EQ(errorOf([&] { parsed(compile, "1 + 2"); }), 615);
    EXPECT_EQ(errorOf([&] { parsed(compile, "-\"a\""); }), 306);
}

TEST(StyleClauses, GiveTheirRecords) {
    EXPECT_EQ(parsed(ParsePenClause, "(3, 5, 7, 255)"), (TbxlPen{3, 5, 0, 255}));
    EXPECT_EQ(parsed(ParsePenClause, "(10, 5, 7)"), (TbxlPen{1, 2, 0, 7}));
    // Without a third number the record gets 0xFFFFFF and a final 1; with one, that number and 0.
    EXPECT_EQ(parsed(ParseBrushClause, "(2, 255)"), (TbxlBrush{2, 255, 0xFFFFFF, 1}));
    EXPECT_EQ(parsed(ParseBrushClause, "(2, 255, 9)"), (TbxlBrush{2, 255, 9, 0}));
    // A negative angle becomes a positive turn: (360 - 90) * 10 = 2700.
    EXPECT_EQ(parsed(ParseSymbolClause, "(34, 0, 12, \"Signs\", 0, -90)").rotationTenths, 2700);
    EXPECT_EQ(parsed(ParseSymbolClause, "(\"pin.bmp\", 0, 12, 1)").name.view(), "pin.bmp");
    EXPECT_EQ(parsed(ParseFontClause, "(\"Sans\", 1, 9, 0, 255)").hasBackground, 1);
    EXPECT_EQ(parsed(ParseFontClause, "(\"Sans\", 256, 9, 0, 255)").hasBackground, 0);
    EXPECT_EQ(parsed(ParseFontClause, "(\"Sans\", 1, 9, 0, &HFFFFFFFF)").hasBackground, 0);

    for (const auto& [text, id] :
         {std::pair{"(1, 256, 0)", 465}, {"(-1, 2, 0)", 615}, {"(1, 2)", 615}, {"thin", 804}}) {
        EXPECT_EQ(errorOf([&] { parsed(ParsePenClause, text); }), id) << text;
    }
}

}  // namespace
}  // namespace tabrix
