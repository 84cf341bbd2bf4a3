#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <unordered_map>

#include "ui/analysis/expression/expression_text.h"

namespace gridman {

/// What a stretch of an expression is at its top, and the stretches that are its arguments.
struct Term {
    Token token;
    TextSpan span;  ///< without brackets around the whole
    TextSpan left = {};
    TextSpan right = {};
    const Procedure* function = nullptr;  ///< of a call
};

/// The grammar of expressions. There are no tokens: a stretch is split at the first operator at which both parts are
/// terms of kinds that the operator allows beside it, and these kinds make precedence and grouping:
///
///     + -  bind loosest, then *, then / DIV MOD, then a leading minus, then ^
///     + *  group to the right;  - / DIV MOD  to the left;  ^  not at all
///
/// Each stretch is tested once for each kind; without that memory the work would double with every "-".
class TermRecogniser {
public:
    /// Thrown when a text takes more tests than any expression within the limits of nesting does.
    struct Exhausted {};

    struct Split {
        TextSpan left;
        TextSpan right;
    };

    explicit TermRecogniser(const ExpressionText& text) : text_(text) {}

    /// What a stretch is at its top; nothing when it is not well formed.
    std::optional<Term> recognise(TextSpan span);

    /// Of a stretch that is not well formed: the parts at the last operator that was tried.
    std::optional<Split> lastSplitTried(TextSpan span) const;

private:
    enum class Kind : std::uint8_t;
    using Kinds = std::span<const Kind>;
    struct Operator;

    static std::span<const Operator> operators();

    bool isOperand(TextSpan span, Kinds allowed);
    std::optional<Term> as(Kind kind, TextSpan span);
    std::optional<Term> test(Kind kind, TextSpan span);
    std::optional<Term> asPlain(TextSpan span);
    std::optional<Term> asNegation(TextSpan span);
    std::optional<Term> asOperation(const Operator& sign, TextSpan span);
    std::optional<Term> asCall(TextSpan span);
    std::optional<Split> nextSplit(const Operator& sign, TextSpan span, int from) const;
    Token powerToken(TextSpan exponent) const;

    const ExpressionText& text_;
    std::unordered_map<std::uint64_t, std::optional<Term>> known_;
    int tests_ = 0;
};

}  // namespace gridman
