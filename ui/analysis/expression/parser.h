#pragma once

#include <optional>
#include <span>

#include "platform/door.h"
#include "ui/analysis/expression/expression.h"

namespace gridman LU_DOOR {

/// Named variables with one compiled expression over them, for a form: it tells the user what doesn't compile.
class TCustomParser {
public:
    explicit TCustomParser(std::span<const Procedure> functions) : functions_(functions) {}

    /// Sets a variable; the name is not checked. A known one keeps its cell, so what was compiled sees the new value.
    ValueCell* AddVariable(const QString& name, double value);
    /// Forgets all variables, and the compiled expression with them.
    void RemoveAllVariables();

    /// Compiles a text. False, after the message, when it is wrong; there are no operations then, as for an empty one.
    bool CompileExpression(const QString& text);
    /// Why the last text did not compile.
    const std::optional<ExpressionFault>& CompileFailed() const { return fault_; }

    const Expression& compiled() const { return compiled_; }
    /// Computes the compiled expression. Throws `EMathParserError` when an operation has no finite result.
    double Value() const;

    /// Whether numbers have a point, and not the user's decimal sign.
    bool PascalNumberformat = true;

private:
    std::span<const Procedure> functions_;
    Variables variables_;
    Expression compiled_;
    std::optional<ExpressionFault> fault_;
};

/// A parser with the standard functions.
class TParser : public TCustomParser {
public:
    TParser() : TCustomParser(standardFunctions()) {}
};

}  // namespace gridman
