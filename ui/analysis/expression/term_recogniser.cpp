/*
 * Finds out what term a stretch of text is, by testing one kind after another and, for operators,
 * one split after another until both sides are operands that the operator allows. `recognise` goes
 * through `as`, which counts the tests and remembers their results, to the test of the kind, which
 * asks the same about shorter stretches. Precedence and grouping come from the order of the kinds
 * and from the operands that each row of `operators` allows. The count and the remembered results
 * are shared by all calls on one object.
 */
#include "ui/analysis/expression/term_recogniser.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace gridman {
namespace {

// Counts every question about a stretch that is not empty, also those answered from memory.
constexpr int mostTests = 2'000'000;

}  // namespace

/// In the order in which a stretch is tested. `Plain` is a variable, a number or a term in brackets.
enum class TermRecogniser::Kind : std::uint8_t {
    Plain,
    Negation,
    // Looser operators come before tighter ones, so "A*B+C" is split at its plus, with the product
    // on the left.
    Sum,
    Difference,
    Product,
    IntegerQuotient,
    Remainder,
    Quotient,
    Power,
    // Has to stay last, since `recognise` counts up to it.
    Call,
};

struct TermRecogniser::Operator {
    /// What the sign means to the search when the stretch begins with it.
    enum class AtStart { EndsSearch, IsPassedOver };

    Kind kind;
    Token token;
    QStringView sign;
    // A leading minus belongs to the first operand, so the search passes over it: "-A-B" is split
    // at its second minus. With a leading plus, star, slash or caret there is no split at all.
    AtStart atStart;
    Kinds left;  ///< beside plain terms and calls, which may stand anywhere
    Kinds right;
};

std::span<const TermRecogniser::Operator> TermRecogniser::operators() {
    using enum Kind;
    using enum Operator::AtStart;
    static constexpr std::array beforeSum{Negation, Difference, Product, IntegerQuotient, Remainder, Quotient, Power};
    // Allows a sum on the right, so "A+B+C" is split at its first plus, as A+(B+C).
    static constexpr std::array afterSum{Sum, Difference, Product, IntegerQuotient, Remainder, Quotient, Power};
    // Has neither sum nor difference. In "A-B-C" the first minus is therefore refused, as "B-C"
    // may not follow it, and the second gives (A-B)-C.
    static constexpr std::array factors{Product, IntegerQuotient, Remainder, Quotient, Power};
    static constexpr std::array beforeFactor{Negation, IntegerQuotient, Remainder, Quotient, Power};
    // Keeps division grouped from the left in the same way: "A/B/C" can only be split at its
    // second slash, as (A/B)/C.
    static constexpr std::array divisors{Power};
    static constexpr auto all = std::to_array<Operator>({
        {Sum, Token::Sum, u"+", EndsSearch, beforeSum, afterSum},
        {Difference, Token::Difference, u"-", IsPassedOver, beforeSum, factors},
        {Product, Token::Product, u"*", EndsSearch, beforeFactor, factors},
        {IntegerQuotient, Token::IntegerQuotient, u"DIV", IsPassedOver, beforeFactor, divisors},
        {Remainder, Token::Remainder, u"MOD", IsPassedOver, beforeFactor, divisors},
        {Quotient, Token::Quotient, u"/", EndsSearch, beforeFactor, divisors},
        {Power, Token::RealPower, u"^", EndsSearch, {}, {}},
    });
    return all;
}

std::optional<Term> TermRecogniser::recognise(TextSpan span) {
    for (int kind = 0; kind <= static_cast<int>(Kind::Call); ++kind) {
        if (const std::optional<Term> term = as(static_cast<Kind>(kind), span)) return term;
    }
    return {};
}

// Walks through the same splits as `asOperation`, but without testing the sides. The result is the
// last sign of the last operator in the table that occurs, which serves the error message.
std::optional<TermRecogniser::Split> TermRecogniser::lastSplitTried(TextSpan span) const {
    std::optional<Split> last;
    for (const Operator& sign : operators()) {
        for (auto split = nextSplit(sign, span, span.begin); split; split = nextSplit(sign, span, split->left.end)) {
            last = split;
        }
    }
    return last;
}

bool TermRecogniser::isOperand(TextSpan span, Kinds allowed) {
    return as(Kind::Plain, span) || as(Kind::Call, span) ||
           std::ranges::any_of(allowed, [&](Kind kind) { return as(kind, span).has_value(); });
}

std::optional<Term> TermRecogniser::as(Kind kind, TextSpan span) {
    constexpr int indexBits = 28;
    // The inside of "()" is such an empty stretch. The tests rely on at least one character.
    if (span.size() <= 0) return {};
    if (++tests_ > mostTests) throw Exhausted{};
    // Begin and end take 28 bits each, with the kind above them, so different questions never
    // share a key as long as indexes stay below 2^28.
    const std::uint64_t key = (std::uint64_t(kind) << indexBits | span.begin) << indexBits | span.end;
    if (const auto found = known_.find(key); found != known_.end()) return found->second;
    const std::optional<Term> term = test(kind, span);
    // Failures are remembered too. Overlapping splits ask about the same stretches again and
    // again, and most of the saving would be lost without them.
    known_.emplace(key, term);
    return term;
}

std::optional<Term> TermRecogniser::test(Kind kind, TextSpan span) {
    switch (kind) {
        case Kind::Plain: return asPlain(span);
        case Kind::Negation: return asNegation(span);
        case Kind::Call: return asCall(span);
        // Every kind without a case of its own needs a row in `operators`, because the result of
        // the search is used unchecked.
        default: return asOperation(*std::ranges::find(operators(), kind, &Operator::kind), span);
    }
}

std::optional<Term> TermRecogniser::asPlain(TextSpan span) {
    if (text_.variable(span)) return Term{Token::Variable, span};
    if (text_.number(span)) return Term{Token::Number, span};
    if (text_.at(span.begin) != '(' || text_.at(span.end - 1) != ')') return {};
    // The term inside is returned with its own span, so brackets make no operation. In "(A)*(B)"
    // the inside is "A)*(B", which fails as its sides are not balanced.
    return recognise({span.begin + 1, span.end - 1});
}

std::optional<Term> TermRecogniser::asNegation(TextSpan span) {
    static constexpr std::array negatable{Kind::Power};
    const TextSpan rest{span.begin + 1, span.end};
    // A minus before a plain number is part of the number and no negation. Of the operators only a
    // power may follow, so "-A^2" is -(A^2), while "-A*B" becomes a product with -A on its left.
    if (text_.at(span.begin) != '-' || text_.number(rest) || !isOperand(rest, negatable)) return {};
    return Term{Token::Negation, span, rest};
}

std::optional<Term> TermRecogniser::asOperation(const Operator& sign, TextSpan span) {
    for (auto split = nextSplit(sign, span, span.begin); split; split = nextSplit(sign, span, split->left.end)) {
        const auto [left, right] = *split;
        // Passes over signs within brackets: the plus in "(A+B)*C" would leave "(A" on the left.
        if (!text_.isBalanced(left) || !text_.isBalanced(right)) continue;
        if (!isOperand(left, sign.left) || !isOperand(right, sign.right)) continue;
        return Term{sign.kind == Kind::Power ? powerToken(right) : sign.token, span, left, right};
    }
    return {};
}

/// At the first such sign behind the character `from`.
std::optional<TermRecogniser::Split> TermRecogniser::nextSplit(const Operator& sign, TextSpan span, int from) const {
    if (sign.atStart == Operator::AtStart::EndsSearch && text_[span].startsWith(sign.sign)) return {};
    // `from` counts in the whole text, the offset within the stretch. Starting one further on
    // skips the sign that was found last, or the first character on the first call.
    const auto offset = static_cast<int>(text_[span].indexOf(sign.sign, from + 1 - span.begin));
    const int behind = span.begin + offset + static_cast<int>(sign.sign.size());
    if (offset < 0 || behind == span.end) return {};
    return Split{{span.begin, span.begin + offset}, {behind, span.end}};
}

Token TermRecogniser::powerToken(TextSpan exponent) const {
    const std::optional<double> number = text_.number(exponent);
    // "X^7" and "X^-2" have whole exponents. A variable, or a number in brackets as in "X^(2)", is
    // no literal and gives a real power.
    if (!number || *number != std::trunc(*number)) return Token::RealPower;
    if (*number == 2) return Token::Square;
    if (*number == 3) return Token::Cube;
    return *number == 4 ? Token::FourthPower : Token::IntegerPower;
}

std::optional<Term> TermRecogniser::asCall(TextSpan span) {
    if (text_.at(span.end - 1) != ')') return {};
    const int bracket = span.begin + static_cast<int>(text_[span].indexOf('('));
    // Without a bracket, indexOf gives -1 and `bracket` lies before the stretch, so this test
    // covers that as well as an empty name.
    const Procedure* function = bracket > span.begin ? text_.function({span.begin, bracket}) : nullptr;
    if (!function) return {};

    const TextSpan inside{bracket + 1, span.end - 1};
    if (function->argumentCount == 1) {
        if (!recognise(inside)) return {};
        return Term{Token::OneArgumentCall, span, inside, {}, function};
    }
    for (int comma = inside.begin; comma < inside.end; ++comma) {
        const TextSpan left{inside.begin, comma};
        const TextSpan right{comma + 1, inside.end};
        // The first comma that fits wins. In "POWER(POWER(A,B),C)" the first leaves "POWER(A"
        // unbalanced, so the second is taken. With a decimal comma, "POWER(1,5,2)" is read as 1
        // and 5.2.
        if (text_.at(comma) != ',' || !text_.isBalanced(left) || !recognise(left) || !recognise(right)) continue;
        return Term{Token::TwoArgumentCall, span, left, right, function};
    }
    return {};
}

}  // namespace gridman
