#pragma once

#include <QString>
#include <stdexcept>

#include "platform/door.h"

namespace gridman LU_DOOR {

/// The characters of a text from `begin` up to, but without, `end`.
struct TextSpan {
    int begin = 0;
    int end = 0;

    int size() const { return end - begin; }
    bool operator==(const TextSpan&) const = default;
};

/// Where an expression is wrong, and in plain words why. The span is empty where something is missing.
struct ExpressionFault {
    TextSpan place;
    QString reason;
};

/// Any failure to compile or compute an expression. Its texts are translated.
class EMathParserError : public std::runtime_error {
public:
    explicit EMathParserError(const QString& message, ExpressionFault fault = {})
        : std::runtime_error(message.toStdString()), fault_(std::move(fault)) {}

    QString message() const { return what(); }
    /// Where and why it failed; the place counts in the text as it was typed.
    const ExpressionFault& fault() const { return fault_; }

private:
    ExpressionFault fault_;
};

class EMissMatchingBracket : public EMathParserError {
    using EMathParserError::EMathParserError;
};

class ESyntaxError : public EMathParserError {
    using EMathParserError::EMathParserError;
};

class ETooManyNestings : public EMathParserError {
    using EMathParserError::EMathParserError;
};

class EExpressionTooComplex : public EMathParserError {
    using EMathParserError::EMathParserError;
};

/// An alias that cannot stand in an expression.
class EBadName : public EMathParserError {
    using EMathParserError::EMathParserError;
};

}  // namespace gridman
