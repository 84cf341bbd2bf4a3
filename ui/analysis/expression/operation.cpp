/*
 * Holds what each operator and function computes, and runs single operations. An operator's
 * procedure is found by its token, a function's by its name. Procedures report failure by a result
 * that is not finite; `TOperation::run` checks for that after narrowing to double, and only then
 * looks for the reason. Arguments and results pass through cells, so an operation must run after
 * those that fill its arguments.
 */
#include "ui/analysis/expression/operation.h"

#include <array>
#include <cmath>
#include <limits>
#include <numbers>

#include "ui/frame/session/messages.h"

namespace gridman {
namespace {

using namespace spatial;
using Real = long double;

constexpr Real degreesPerRadian = 180 / std::numbers::pi_v<Real>;
// Returned as a result, this makes `run` throw, as it is not finite.
constexpr Real tooLarge = std::numeric_limits<Real>::infinity();
/// 2^63: from here on there are no whole numbers to divide, and no angles.
constexpr Real wholeLimit = 0x1p63L;

// False for NaN as well, since every comparison with it is false. One-argument callers leave `b`
// at 0, which passes.
bool areWithinWholeLimit(Real a, Real b = 0) {
    return std::abs(a) < wholeLimit && std::abs(b) < wholeLimit;
}

/// Exact, since a long double holds every 64-bit integer.
Real wholeRemainder(Real a, Real b) {
    // Both sides lose their decimals first: 7.9 MOD 3.2 is 7 MOD 3, which is 1. The sign follows
    // the left side, so -7 MOD 3 is -1. A divisor below 1 in size becomes 0, and fmod then gives
    // NaN.
    return areWithinWholeLimit(a, b) ? std::fmod(std::trunc(a), std::trunc(b)) : tooLarge;
}

Real wholeQuotient(Real a, Real b) {
    // Taking the remainder off first leaves a multiple of the divisor, so the quotient is whole
    // and rounded towards zero: for -7 DIV 2 it is (-7 + 1) / 2 = -3. A remainder that is not
    // finite carries over into the quotient.
    return (std::trunc(a) - wholeRemainder(a, b)) / std::trunc(b);
}

Real power(Real a, Real b) {
    return std::pow(a, b);
}

Real negation(Real a, Real) {
    return -a;
}

Real square(Real a, Real) {
    return a * a;
}

/// In the order of the tokens.
constexpr auto operators = std::to_array<Procedure>({
    {{}, 0, nullptr, CalcKeep},
    {{}, 0, nullptr, CalcKeep},
    {{}, 1, negation, CalcNegate},
    {{}, 2, [](Real a, Real b) { return a + b; }, CalcAdd},
    {{}, 2, [](Real a, Real b) { return a - b; }, CalcSubtract},
    {{}, 2, [](Real a, Real b) { return a * b; }, CalcMultiply},
    {{}, 2, [](Real a, Real b) { return a / b; }, CalcDivide},
    {{}, 2, wholeRemainder, CalcRemainder},
    {{}, 2, wholeQuotient, CalcQuotient},
    {{}, 2, power, CalcPower},
    {{}, 2, power, CalcPower},
    {{}, 1, square, CalcSquare},
    {{}, 1, [](Real a, Real) { return a * (a * a); }, CalcCube},
    {{}, 1, [](Real a, Real) { return (a * a) * (a * a); }, CalcFourthPower},
});

// Angles are in radians. SIN and COS give 0 from 2^63 on, which counts as a result and raises no
// error. SQR is the square, SQRT the root.
constexpr auto functions = std::to_array<Procedure>({
    {u"TAN", 1, [](Real x, Real) { return std::tan(x); }, CalcTangent},
    {u"SIN", 1, [](Real x, Real) { return areWithinWholeLimit(x) ? std::sin(x) : 0; }, CalcSine},
    {u"COS", 1, [](Real x, Real) { return areWithinWholeLimit(x) ? std::cos(x) : 0; }, CalcCosine},
    {u"ARCTAN", 1, [](Real x, Real) { return std::atan(x); }, CalcArctangent},
    {u"ARCSIN", 1, [](Real x, Real) { return std::asin(x); }, CalcArcsine},
    {u"ARCCOS", 1, [](Real x, Real) { return std::acos(x); }, CalcArccosine},
    {u"COTAN", 1, [](Real x, Real) { return 1 / std::tan(x); }, CalcCotangent},
    {u"LN", 1, [](Real x, Real) { return std::log(x); }, CalcNaturalLog},
    {u"LOG10", 1, [](Real x, Real) { return std::log10(x); }, CalcLog10},
    {u"SQR", 1, square, CalcSquare},
    {u"SQRT", 1, [](Real x, Real) { return std::sqrt(x); }, CalcSquareRoot},
    {u"ABS", 1, [](Real x, Real) { return std::abs(x); }, CalcAbsolute},
    {u"NEG", 1, negation, CalcNegate},
    {u"RADTODEG", 1, [](Real x, Real) { return x * degreesPerRadian; }, CalcRadiansToDegrees},
    {u"DEGTORAD", 1, [](Real x, Real) { return x / degreesPerRadian; }, CalcDegreesToRadians},
    {u"GRIDMATH", 2, nullptr, CalcKeep},
    {u"POWER", 2, power, CalcPower},
});

const char* whyNoResult(Token token, double a, double b, double result) {
    const bool dividesWholes = token == Token::Remainder || token == Token::IntegerQuotient;
    // Tested first, so that 0 / 0 counts as a division by zero. A divisor of 0.5 counts as zero
    // for DIV and MOD, which cut it to 0.
    if ((token == Token::Quotient && b == 0) || (dividesWholes && std::trunc(b) == 0)) return "This divides by zero.";
    // With a divisor other than zero, DIV and MOD fail only at the limit for whole numbers.
    // Elsewhere an infinite result means overflow, as in 1E200 * 1E200, unless the first argument
    // is 0: LN(0) is infinite but simply not defined.
    const bool overflows = dividesWholes || (std::isinf(result) && a != 0);
    return overflows ? "A number in this is too large." : "This is not defined for the value that it is given.";
}

}  // namespace

const Procedure& procedureOf(Token token) {
    // The two calls lie behind the end of the table, so `at` throws std::out_of_range for them.
    return operators.at(static_cast<std::size_t>(token));
}

std::span<const Procedure> standardFunctions() {
    return functions;
}

void TOperation::run() const {
    // The destination keeps what it holds: the value itself for a lone variable or number,
    // `notComputed` for GRIDMATH.
    if (!procedure->compute) return;
    const double a = *firstArgument;
    const double b = secondArgument ? *secondArgument : 0;
    *destination = static_cast<double>(procedure->compute(a, b));
    // A result that was finite as a long double may have become infinite as a double, so the check
    // looks at the narrowed value. The cell keeps it even when this throws.
    if (std::isfinite(*destination)) return;
    throw EMathParserError(TranslateText("The expression has no result."),
                           {place, TranslateText(whyNoResult(token, a, b, *destination))});
}

}  // namespace gridman
