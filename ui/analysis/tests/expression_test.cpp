#include "ui/analysis/expression/expression.h"

#include <numbers>
#include <random>

#include "platform/locale_settings.h"
#include "platform/ui/tests/scripted_user.h"
#include "ui/analysis/calculator/grid_steps.h"
#include "ui/analysis/expression/parser.h"

namespace gridman {
namespace {

using testing::ElementsAre;

class Expressions : public testing::Test {
protected:
    Expression compile(const QString& text) { return Expression::compile(text, {variables}); }

    /// What compiling and computing throws.
    template <class Error = EMathParserError>
    Error errorOf(const QString& text) {
        try {
            compile(text).value();
        } catch (const Error& error) {
            return error;
        }
        throw std::logic_error("Accepted: " + text.toStdString());
    }

    Variables variables{{"A", 7}, {"B", 2}, {"C", 3}, {"MODEL", 10}, {"EL", 4}, {"E", 5}};
};

QString repeated(const QString& term, int count, const QString& sign) {
    return QStringList(count, term).join(sign);
}

TEST_F(Expressions, HaveTheseValues) {
    const std::pair<const char*, double> cases[] = {
        {"2+3*4", 14},
        {"2*3+4", 10},
        {"10-4-3", 3},
        {"100/10/5", 2},
        {"(2+3)*4", 20},
        {"((7))", 7},
        {"(A)+(B)", 9},
        {" 1 + 2 ", 3},
        {"1 2", 12},
        {"-2^2", -4},
        {"3*-2^2", -12},
        {"-A-B", -9},
        {"-A*2", -14},
        {"-(-A)", 7},
        {"1+-2", -1},
        {"1--2", 3},
        {"+5", 5},
        {"2^-1", 0.5},
        {"0^0", 1},
        {"(-2)^5", -32},
        {"2^0.5", std::numbers::sqrt2},
        {"2E-3+E", 5.002},
        {"1E+2-E", 95},
        {"7 MOD 3", 1},
        {"7.9 div 2", 3},
        {"-7.9 MOD 2", -1},
        {"-7 DIV 2", -3},
        {"C*A DIV B", 9},
        {"A DIV B*C", 9},
        {"A DIV B/C", 1},
        {"9007199254740992 MOD 7", 4},
        {"20/MODEL+model MOD EL", 4},
        {"sin(pi/2)", 1},
        {"-PI", -std::numbers::pi},
        {"COS(1E19)+SIN(-1E19)", 0},
        {"TAN(1)*COTAN(1)", 1},
        {"ARCSIN(1)+ARCCOS(0)+4*ARCTAN(1)", 2 * std::numbers::pi},
        {"LN(1)+LOG10(1000)", 3},
        {"SQR(3)+SQRT(16)+ABS(-1)+NEG(2)", 12},
        {"RADTODEG(PI)", 180},
        {"DEGTORAD(180)", std::numbers::pi},
        {"POWER(POWER(2,1),3)", 8},
        {"POWER(0,2)+POWER(2,0)", 1},
        {"GRIDMATH(1,2)", Expression::notComputed},
    };
    for (const auto& [text, value] : cases) EXPECT_DOUBLE_EQ(compile(text).value(), value) << text;
}

TEST_F(Expressions, PowersHaveTokensOfTheirOwn) {
    const std::pair<const char*, Token> cases[] = {
        {"A^2", Token::Square},       {"A^3", Token::Cube},         {"A^4", Token::FourthPower},
        {"A^5", Token::IntegerPower}, {"A^0", Token::IntegerPower}, {"A^0.5", Token::RealPower},
        {"A^B", Token::RealPower},    {"A^(2)", Token::RealPower},
    };
    for (const auto& [text, token] : cases) {
        const Expression power = compile(text);
        EXPECT_EQ(power.operations().back().token, token) << text;
        EXPECT_EQ(power.operations().back().secondArgument == nullptr, token >= Token::Square) << text;
    }
}

TEST_F(Expressions, DeeperOperationsComeFirstAndVariablesStayLive) {
    const Expression expression = compile("A*B+SQR(C-1)/2");
    std::vector<Token> tokens;
    for (const TOperation& operation : expression.operations()) tokens.push_back(operation.token);
    EXPECT_THAT(tokens,
                ElementsAre(Token::Difference, Token::OneArgumentCall, Token::Product, Token::Quotient, Token::Sum));
    EXPECT_EQ(expression.value(), 16);
    variables["A"] = 1;
    EXPECT_EQ(expression.value(), 4);

    const Expression lone = compile("(model)");
    ASSERT_EQ(lone.operations().size(), 1U);
    EXPECT_EQ(lone.operations()[0].destination, &variables["MODEL"]);
    EXPECT_THAT(compile("2/MODEL").usedVariables(), ElementsAre("MODEL"));
    variables["PI"] = 3;
    EXPECT_EQ(compile("-pi*PI").value(), -9);
}

TEST_F(Expressions, AFaultIsShownWhereItIs) {
    struct Case {
        const char* text;
        const char* marks;  // "^" under the fault, "|" where something is missing
        const char* reason;
    };
    const Case cases[] = {
        {"A + Grdi2 * 2", "    ^^^^^", "no such variable"},
        {"1 + sine(A)", "    ^^^^", "no such function"},
        {"A+", "  |", "value is missing"},
        {"A + * B", "    ^", "value is missing"},
        {"SQR()", "    ^", "value is missing"},
        {"A+-B", "  ^", "need brackets"},
        {"2*-A", "  ^", "need brackets"},
        {"A^B^C", "   ^", "power of a power"},
        {"2*(1+(2)", "  ^", "never closed"},
        {"1+2)", "   ^", "never opened"},
        {")1+2(", "^", "value is missing"},
        {"2(A)", " ^", "operator is missing"},
        {"(A) B", "    ^", "operator is missing"},
        {"1,5", " ^", "Decimals follow a point"},
        {"POWER(2)", "       ^", "two values"},
        {"POWER(1,2,3)", "         ^", "comma"},
        {"SQRT+1", "^^^^", "in brackets"},
        {"A % 2", "  ^", "no meaning"},
        {"1+\t2", "  ^", "no meaning"},
        {"1.2.3", "^^^^^", "no number"},
        {"1E999", "^^^^^", "no number"},
        {"INF", "^^^", "no such variable"},
        {"+5+3", "^^^^", "cannot be read"},
        {"  ", "  |", "value is missing"},
        {"1 + 7 DIV 0.5", "    ^^^^^^^^^", "divides by zero"},
        {"1/(1/(B-2))", "   ^^^^^^^", "divides by zero"},
        {"1E30 MOD 3", "^^^^^^^^^^", "too large"},
        {"1E200^2", "^^^^^^^", "too large"},
        {"2*LN(0)", "  ^^^^^", "not defined"},
        {"SQRT(-1)", "^^^^^^^^", "not defined"},
    };
    for (const auto& [text, marks, reason] : cases) {
        const ExpressionFault fault = errorOf(text).fault();
        const QString drawn = QString(fault.place.begin, ' ') + QString(fault.place.size(), '^');
        EXPECT_EQ(fault.place.size() == 0 ? drawn + '|' : drawn, marks) << text;
        EXPECT_THAT(fault.reason.toStdString(), testing::HasSubstr(reason)) << text;
    }
}

TEST_F(Expressions, MessagesNameTheLastSplit) {
    EXPECT_EQ(errorOf<ESyntaxError>("1+").message(), "Error parsing expression:\n1+");
    EXPECT_EQ(errorOf<ESyntaxError>("a+-b").message(), "Error parsing expression:\nA+\nB");
    EXPECT_EQ(errorOf<ESyntaxError>(")1+2(").message(), "Error parsing expression:\n)1\n2(");
    EXPECT_EQ(errorOf<EMissMatchingBracket>("(1+2").message(), "Missing brackets in expression");
}

TEST_F(Expressions, AreLimitedInDepthAndWidth) {
    EXPECT_EQ(compile(repeated("1", 21, "+")).value(), 21);
    EXPECT_EQ(compile(repeated("1", 21, "-")).value(), -19);
    EXPECT_EQ(errorOf<ETooManyNestings>(repeated("1", 22, "+")).message(), "Expression contains too many nestings");

    const std::function<QString(int)> tree = [&tree](int depth) {
        return depth == 0 ? "1" : '(' + tree(depth - 1) + '+' + tree(depth - 1) + ')';
    };
    EXPECT_EQ(compile(tree(6)).value(), 64);
    EXPECT_EQ(errorOf<EExpressionTooComplex>(tree(7)).message(), "Expression is too complex");
    errorOf<EExpressionTooComplex>(repeated("A*B-C", 600, "+") + "+?");
    errorOf<EExpressionTooComplex>(QString(9000, '(') + '1' + QString(9000, ')'));
    EXPECT_EQ(compile(QString(300, '(') + '1' + QString(300, ')')).value(), 1);
}

/// A random term with its value, written with no more brackets than arithmetic at school needs.
struct RandomTerm {
    enum Binding { Additive, Multiplicative, Powered, Tight };

    QString text;
    double value;
    Binding binding;

    QString within(Binding needed) const { return binding < needed ? '(' + text + ')' : text; }

    static RandomTerm make(std::mt19937& random, int depth) {
        if (depth == 0) {
            const int number = 1 + static_cast<int>(random() % 9);
            return {number == 7 ? "A" : QString::number(number), double(number), Tight};
        }
        const RandomTerm a = make(random, depth - 1);
        const RandomTerm b = make(random, static_cast<int>(random() % depth));
        switch (random() % 7) {
            case 0: return {a.text + '+' + b.text, a.value + b.value, Additive};
            case 1: return {a.text + '-' + b.within(Multiplicative), a.value - b.value, Additive};
            case 2: return {a.within(Multiplicative) + '*' + b.within(Powered), a.value * b.value, Multiplicative};
            case 3: return {a.within(Multiplicative) + "/4", a.value / 4, Multiplicative};
            case 4: return {a.within(Tight) + "^2", a.value * a.value, Powered};
            case 5: return {"(-" + a.within(Powered) + ')', -a.value, Tight};
            default: return {"abs(" + a.text + ')', std::abs(a.value), Tight};
        }
    }
};

TEST_F(Expressions, FollowTheRulesOfArithmetic) {
    std::mt19937 random(15);
    for (int run = 0; run < 2000; ++run) {
        const RandomTerm term = RandomTerm::make(random, 1 + run % 4);
        ASSERT_NEAR(compile(term.text).value(), term.value, 1e-12 * (1 + std::abs(term.value)))
            << term.text.toStdString();
    }
}

TEST_F(Expressions, AnyTextIsComputedOrRefusedAtAPlaceInIt) {
    const char* pieces[] = {"A", "E", "1", ".", "+", "-", "*", "/", "^", "(", ")", ",", " ", "DIV", "LN(", "POWER("};
    std::mt19937 random(16);
    for (int run = 0; run < 10000; ++run) {
        QString text;
        for (int piece = run % 9; piece >= 0; --piece) text += pieces[random() % std::size(pieces)];
        try {
            ASSERT_TRUE(std::isfinite(compile(text).value())) << text.toStdString();
        } catch (const EMathParserError& error) {
            const TextSpan place = error.fault().place;
            ASSERT_TRUE(place.begin >= 0 && place.size() >= 0 && place.end <= text.size()) << text.toStdString();
        }
    }
}

TEST_F(Expressions, BecomeStepsWithTheirConstantsComputed) {
    const GridBindings grids{{&variables["A"], 5}};
    const Expression expression = compile("A*(B^2-2)+1");
    const std::vector<spatial::GridCalcStep> steps = gridCalcSteps(expression, grids);
    ASSERT_EQ(steps.size(), 2U);
    EXPECT_THAT(steps[0],
                testing::FieldsAre(&variables["A"], testing::Pointee(2), steps[1].firstArgument, 5, 0, 103, &steps[1]));
    EXPECT_THAT(steps[1], testing::FieldsAre(testing::_, testing::Pointee(1), testing::_, 0, 0, 101, nullptr));
    EXPECT_THAT(gridCalcSteps(compile("A"), grids),
                ElementsAre(testing::FieldsAre(&variables["A"], nullptr, &variables["A"], 5, 0, 120, nullptr)));
    EXPECT_THROW(gridCalcSteps(compile("GRIDMATH(A,1)"), grids), EMathParserError);
    EXPECT_THROW(gridCalcSteps(compile("A+1/0"), grids), EMathParserError);
}

TEST(Parser, TellsWhatDoesNotCompileAndKeepsItsCells) {
    platform::ui::ScriptedUser user;
    TParser parser;
    EXPECT_EQ(parser.Value(), 0);
    const ValueCell* cell = parser.AddVariable("x", 2);
    EXPECT_TRUE(parser.CompileExpression("X^2+1"));
    EXPECT_EQ(parser.AddVariable("X", 3), cell);
    EXPECT_EQ(parser.Value(), 10);

    EXPECT_FALSE(parser.CompileExpression("1+"));
    EXPECT_TRUE(parser.CompileFailed());
    EXPECT_EQ(parser.Value(), 0);
    EXPECT_TRUE(parser.CompileExpression("GridMath(1,2)"));
    EXPECT_EQ(parser.Value(), -99999.9);
    EXPECT_THAT(user.takeMessages(),
                ElementsAre("Error parsing expression:\n1+\nA value is missing here.", "in gridop"));

    const platform::LocaleSettings before = platform::localeSettings();
    platform::setLocaleSettings({.decimalSign = ',', .thousandsSign = '.'});
    parser.PascalNumberformat = false;
    EXPECT_TRUE(parser.CompileExpression("1,5*x"));
    EXPECT_EQ(parser.Value(), 4.5);
    platform::setLocaleSettings(before);
}

}  // namespace
}  // namespace gridman
