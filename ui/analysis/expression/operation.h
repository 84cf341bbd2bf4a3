#pragma once

#include <QString>
#include <cstdint>
#include <span>

#include "platform/door.h"
#include "spatial/records.h"
#include "ui/analysis/expression/expression_errors.h"

/// What expressions can compute: every operator and function once, with its meaning for numbers and for grids.
namespace gridman LU_DOOR {

/// The value of a variable, a constant or an intermediate result.
using ValueCell = double;

/// What a term is, and so what its operation computes.
enum class Token : std::uint8_t {
    Variable,
    Number,
    Negation,
    Sum,
    Difference,
    Product,
    Quotient,
    Remainder,
    IntegerQuotient,
    IntegerPower,
    RealPower,
    Square,
    Cube,
    FourthPower,
    OneArgumentCall,
    TwoArgumentCall,
};

struct Procedure {
    QStringView name;  ///< of a function, in upper case
    int argumentCount;
    /// Computes it, not finite where there is no result. Null when the destination keeps its value.
    long double (*compute)(long double a, long double b);
    spatial::GridCalcOpcode opcode;  ///< has the grid engine compute the same
};

/// The procedure of any token but the two calls.
const Procedure& procedureOf(Token token);

std::span<const Procedure> standardFunctions();

/// One step of a compiled expression.
struct TOperation {
    ValueCell* firstArgument;
    ValueCell* secondArgument;  ///< null when it takes one
    ValueCell* destination;
    const Procedure* procedure;
    Token token;
    TextSpan place;  ///< of its term, in the text as it was typed

    /// Whether it calls GRIDMATH, a name that the language knows and that computes nothing.
    bool isIdleCall() const { return token == Token::TwoArgumentCall && !procedure->compute; }

    /// Computes the destination. Throws `EMathParserError` when the result is no finite number.
    void run() const;
};

}  // namespace gridman
