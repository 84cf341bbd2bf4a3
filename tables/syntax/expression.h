#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <variant>
#include <vector>

#include "tables/syntax/scanner.h"
#include "tables/values/table_value.h"

/// Expressions of the statement language, compiled into postfix code. The library itself evaluates constants only.
/// Failures throw `TableError`.
namespace tabrix LU_DOOR {

enum class Opcode : std::uint8_t {
    IntegerDivide = 10,
    Modulo = 11,
    Add = 12,
    Subtract = 13,
    Multiply = 14,
    Divide = 15,
    Negate = 16,
    Or = 17,
    And = 18,
    Not = 19,
    Equal = 20,
    NotEqual = 21,
    LessOrEqual = 22,
    GreaterOrEqual = 23,
    Less = 24,
    Greater = 25,
    Between = 26,  ///< value, low, high
    Any = 27,      ///< value, then the items of a list
    All = 28,
    Power = 30,
    Within = 31,
    Contains = 32,
    Intersects = 33,
    ContainsEntire = 34,
    EntirelyWithin = 35,
    Like = 36,  ///< value, pattern, escape text
    Concatenate = 37,
    Constant = 241,
};

/// A column as written, perhaps with its table and a point in front.
struct ColumnName {
    std::string text;
    bool operator==(const ColumnName&) const = default;
};

struct TableObject;

/// A column of an open table, counted from 0.
struct ColumnReference {
    const TableObject* table = nullptr;
    int column = 0;
    bool operator==(const ColumnReference&) const = default;
};

using Operand = std::variant<std::int64_t, double, std::string, ColumnName, ColumnReference>;

struct Instruction {
    Opcode opcode = Opcode::Constant;
    Operand operand{};
    int count = 0;                      ///< `Any`, `All`: the items of the list.
    Opcode comparison = Opcode::Equal;  ///< `Any`, `All`: how each item is compared.
    bool operator==(const Instruction&) const = default;
};

using CompiledExpr = std::vector<Instruction>;

enum class ExpressionMode {
    Full,
    ArithmeticOnly,  ///< Stops before a comparison, "and" or "or".
};

/// Compiles the expression that begins at the current token.
CompiledExpr CompileExpressionText(Scanner& scanner, ExpressionMode mode = ExpressionMode::Full);

/// The value of code made of a constant and minus signs: a name gives its text, empty code true. Nothing for any other
/// code.
std::optional<TableValue> EvaluateConstExpr(const CompiledExpr& code);

/// Compiles and evaluates an expression. One that is not constant is a syntax error.
TableValue CompileConstExpr(Scanner& scanner, ExpressionMode mode = ExpressionMode::Full);

/// The column that `code` consists of, if it is nothing else.
std::optional<ColumnReference> GetColumnRefOperand(const CompiledExpr& code);
bool CodeUsesField(const CompiledExpr& code, const TableObject& table);

}  // namespace tabrix
