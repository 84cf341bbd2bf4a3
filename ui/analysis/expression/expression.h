#pragma once

#include <deque>
#include <set>
#include <span>
#include <vector>

#include "platform/door.h"
#include "ui/analysis/expression/expression_text.h"

namespace gridman LU_DOOR {

/// An expression of the calculator's language as a flat list of operations, each behind those that compute its
/// arguments. It points at the cells of its variables, so a new value needs no new compiling:
///
///     Variables variables{{"X", 2}};
///     const Expression square = Expression::compile("x^2 + 1", {variables});
///     variables["X"] = 3;
///     square.value();  // 10
class Expression {
public:
    static constexpr int mostLevels = 20;
    static constexpr int mostOperationsPerLevel = 50;
    /// What an intermediate result holds until it is computed.
    static constexpr double notComputed = -99999.9;

    /// An expression without operations; its value is 0.
    Expression() = default;
    Expression(Expression&&) = default;
    Expression& operator=(Expression&&) = default;

    /// Compiles a text. Throws an `EMathParserError` that tells the place of the fault.
    static Expression compile(const QString& text, const Vocabulary& vocabulary);

    /// Computes the expression. Throws `EMathParserError` when an operation has no finite result.
    double value() const;

    /// The operations, deepest first. A lone variable or number is one operation whose destination is its argument.
    std::span<const TOperation> operations() const { return operations_; }

    /// The names of the variables that it uses, in upper case.
    const std::set<QString>& usedVariables() const { return usedVariables_; }

private:
    class Builder;

    std::vector<TOperation> operations_;
    std::deque<ValueCell> cells_;  ///< constants and intermediate results
    std::set<QString> usedVariables_;
};

}  // namespace gridman
