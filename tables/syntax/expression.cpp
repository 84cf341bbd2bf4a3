#include "tables/syntax/expression.h"

#include <algorithm>
#include <span>

#include "tables/errors/error_list.h"
#include "tables/table_error.h"

namespace tabrix {
namespace {

constexpr int maxNesting = 100;
constexpr int maxListItems = 254;

/// The language limits an expression by the bytes that its code and its constants would take.
constexpr std::size_t constantBytes = 4;
constexpr std::size_t quantifierBytes = 3;
constexpr std::size_t maxCodeBytes = 1498;
constexpr std::size_t maxDataBytes = 2200;

struct Operator {
    std::string_view keyword;
    Opcode opcode;
};

constexpr Operator sumOperators[] = {{"+", Opcode::Add}, {"-", Opcode::Subtract}, {"&", Opcode::Concatenate}};
constexpr Operator termOperators[] = {
    {"*", Opcode::Multiply}, {"/", Opcode::Divide}, {"\\", Opcode::IntegerDivide}, {"mod", Opcode::Modulo}};
constexpr Operator comparisons[] = {{"=", Opcode::Equal},
                                    {"<>", Opcode::NotEqual},
                                    {"<=", Opcode::LessOrEqual},
                                    {">=", Opcode::GreaterOrEqual},
                                    {"<", Opcode::Less},
                                    {">", Opcode::Greater},
                                    {"within", Opcode::Within},
                                    {"intersects", Opcode::Intersects},
                                    {"contains", Opcode::Contains},
                                    {"partly", Opcode::Intersects},
                                    {"entirely", Opcode::EntirelyWithin}};

std::size_t dataBytesOf(const Operand& operand) {
    if (const auto* text = std::get_if<std::string>(&operand)) return text->size() + 1;
    if (const auto* name = std::get_if<ColumnName>(&operand)) return name->text.size() + 1;
    return sizeof(double);
}

/// Recursive descent, one function for each level of binding. Each returns false after an error was pushed.
class Compiler {
public:
    explicit Compiler(Scanner& scanner, bool namesAllowed = true) : scanner_(scanner), namesAllowed_(namesAllowed) {}

    std::optional<CompiledExpr> compile(ExpressionMode mode) {
        const bool compiled = mode == ExpressionMode::Full ? expression() : sum();
        if (!compiled || scanner_.failed()) return std::nullopt;
        return std::move(code_);
    }

private:
    using Rule = bool (Compiler::*)();

    static bool fail(int id, std::string_view text = {}) {
        PushError(id, text);
        return false;
    }

    /// Every rule that can lead back to itself goes through here, so that no text overflows the stack.
    bool nested(Rule rule) {
        if (depth_ == maxNesting) return fail(error::expressionTooLong);
        ++depth_;
        const bool compiled = (this->*rule)();
        --depth_;
        return compiled;
    }

    bool emit(Opcode opcode, std::size_t codeBytes = 1) {
        codeBytes_ += codeBytes;
        code_.emplace_back().opcode = opcode;
        return codeBytes_ <= maxCodeBytes || fail(error::expressionTooLong);
    }

    /// A text that stands alone may have any length, as the description of a table does.
    bool emitConstant(Operand operand) {
        dataBytes_ += dataBytesOf(operand);
        if (dataBytes_ > maxDataBytes && !code_.empty()) return fail(error::expressionTooLong);
        if (!emit(Opcode::Constant, constantBytes)) return false;
        code_.back().operand = std::move(operand);
        return true;
    }

    const Operator* acceptOperator(std::span<const Operator> operators) {
        for (const Operator& each : operators) {
            if (scanner_.accept(each.keyword)) return &each;
        }
        return nullptr;
    }

    bool chain(Rule operand, std::span<const Operator> operators) {
        if (!(this->*operand)()) return false;
        while (const Operator* found = acceptOperator(operators)) {
            if (!(this->*operand)() || !emit(found->opcode)) return false;
        }
        return true;
    }

    bool expression() { return chain(&Compiler::andTerm, {{{"or", Opcode::Or}}}); }
    bool andTerm() { return chain(&Compiler::notTerm, {{{"and", Opcode::And}}}); }
    bool notTerm() { return scanner_.accept("not") ? nested(&Compiler::notTerm) && emit(Opcode::Not) : comparison(); }
    bool sum() { return chain(&Compiler::term, sumOperators); }
    bool term() { return chain(&Compiler::unary, termOperators); }

    bool comparison() {
        bool compiled = sum();
        while (compiled) {
            if (const Operator* found = acceptOperator(comparisons)) {
                compiled = comparisonTail(*found);
            } else if (scanner_.accept("between")) {
                compiled = sum() && scanner_.ExpectToken("and") && sum() && emit(Opcode::Between);
            } else if (scanner_.accept("like")) {
                compiled = like();
            } else if (scanner_.accept("in")) {
                compiled = list(Opcode::Any, Opcode::Equal);
            } else if (scanner_.accept("not")) {
                compiled = negatedTail();
            } else {
                break;
            }
        }
        return compiled;
    }

    bool comparisonTail(const Operator& found) {
        Opcode opcode = found.opcode;
        if (opcode == Opcode::Contains && scanner_.accept("entire")) opcode = Opcode::ContainsEntire;
        if (opcode == Opcode::Contains && scanner_.accept("part")) opcode = Opcode::Intersects;
        if ((found.keyword == "partly" || found.keyword == "entirely") && !scanner_.ExpectToken("within")) return false;

        if (scanner_.accept("any")) return list(Opcode::Any, opcode);
        if (scanner_.accept("all")) return list(Opcode::All, opcode);
        return sum() && emit(opcode);
    }

    bool negatedTail() {
        if (scanner_.accept("like")) return like() && emit(Opcode::Not);
        return scanner_.ExpectToken("in") && list(Opcode::All, Opcode::NotEqual);
    }

    bool like() {
        return sum() && (scanner_.accept("escape") ? sum() : emitConstant(std::string())) && emit(Opcode::Like);
    }

    bool list(Opcode quantifier, Opcode comparison) {
        if (!scanner_.ExpectToken("(")) return false;
        int count = 0;
        if (!scanner_.TokenIs(")")) {
            do {
                if (++count > maxListItems) return fail(error::listTooLong);
                if (!nested(&Compiler::expression)) return false;
            } while (scanner_.accept(","));
        }
        if (!scanner_.ExpectToken(")") || !emit(quantifier, quantifierBytes)) return false;
        code_.back().count = count;
        code_.back().comparison = comparison;
        return true;
    }

    bool unary() {
        if (scanner_.accept("+")) return nested(&Compiler::unary);
        if (scanner_.accept("-")) return nested(&Compiler::unary) && emit(Opcode::Negate);
        if (!primary()) return false;
        return !scanner_.accept("^") || (nested(&Compiler::unary) && emit(Opcode::Power));
    }

    bool primary() {
        if (scanner_.accept("(")) return nested(&Compiler::expression) && scanner_.ExpectToken(")");
        if (scanner_.TokenIs(TokenClass::Name)) return name();
        if (scanner_.token().kind != TokenKind::String && !scanner_.RequireToken(TokenClass::Number)) return false;

        const Token& token = scanner_.token();
        Operand constant = token.text;
        if (token.kind == TokenKind::Integer) constant = token.integer;
        if (token.kind == TokenKind::Real) constant = token.real;
        scanner_.NextToken();
        return emitConstant(std::move(constant));
    }

    bool name() {
        std::string text = scanner_.token().text;
        if (!namesAllowed_) return fail(error::nameInColumnNumber, text);
        scanner_.NextToken();
        if (scanner_.accept(".")) {
            if (!scanner_.RequireToken(TokenClass::Name)) return false;
            std::string column = scanner_.token().text;
            scanner_.NextToken();
            if (EqualTextNoCase(column, "col") && scanner_.accept("(")) {
                const std::optional<int> number = columnNumber();
                if (!number) return fail(error::badColumnNumber);
                if (!scanner_.ExpectToken(")")) return false;
                column = "COL" + std::to_string(*number);
            }
            text += '.' + column;
        }
        return emitConstant(ColumnName{std::move(text)});
    }

    std::optional<int> columnNumber() {
        const std::optional<CompiledExpr> code = Compiler(scanner_, false).compile(ExpressionMode::Full);
        const std::optional<TableValue> value = code ? EvaluateConstExpr(*code) : std::nullopt;
        const ErrorMark mark;
        const std::optional<std::int16_t> number = value ? ValueToInt16(*value) : std::nullopt;
        mark.dropErrors();
        return number;
    }

    Scanner& scanner_;
    bool namesAllowed_;
    CompiledExpr code_;
    std::size_t codeBytes_ = 0;
    std::size_t dataBytes_ = 0;
    int depth_ = 0;
};

bool NegateValue(Operand& value) {
    if (auto* integer = std::get_if<std::int64_t>(&value)) {
        *integer = static_cast<std::int64_t>(0 - static_cast<std::uint64_t>(*integer));
    } else if (auto* real = std::get_if<double>(&value)) {
        *real = -*real;
    } else {
        PushError(error::notANumber);
        return false;
    }
    return true;
}

}  // namespace

std::optional<CompiledExpr> CompileExpressionText(Scanner& scanner, ExpressionMode mode) {
    return Compiler(scanner).compile(mode);
}

std::optional<TableValue> EvaluateConstExpr(const CompiledExpr& code) {
    if (code.empty()) return TableValue::ofLogical(true);
    const auto signs = std::span(code).subspan(1);
    const auto isSign = [](const Instruction& instruction) { return instruction.opcode == Opcode::Negate; };
    if (code.front().opcode != Opcode::Constant || !std::ranges::all_of(signs, isSign)) return std::nullopt;

    Operand value = code.front().operand;
    for (std::size_t sign = 0; sign < signs.size(); ++sign) {
        if (!NegateValue(value)) return std::nullopt;
    }
    if (const auto* integer = std::get_if<std::int64_t>(&value)) return TableValue::ofInteger(*integer);
    if (const auto* real = std::get_if<double>(&value)) return TableValue::ofReal(*real);
    if (const auto* text = std::get_if<std::string>(&value)) return TableValue::ofText(*text);
    if (const auto* name = std::get_if<ColumnName>(&value)) return TableValue::ofText(name->text);
    return std::nullopt;
}

std::optional<TableValue> CompileConstExpr(Scanner& scanner, ExpressionMode mode) {
    const std::optional<CompiledExpr> code = CompileExpressionText(scanner, mode);
    if (!code) return std::nullopt;
    std::optional<TableValue> value = EvaluateConstExpr(*code);
    if (!value) PushError(error::syntax, scanner.TokenToText());
    return value;
}

std::optional<ColumnReference> GetColumnRefOperand(const CompiledExpr& code) {
    const auto* column = code.size() == 1 ? std::get_if<ColumnReference>(&code.front().operand) : nullptr;
    return column ? std::optional(*column) : std::nullopt;
}

bool CodeUsesField(const CompiledExpr& code, const TableObject& table) {
    return std::ranges::any_of(code, [&](const Instruction& instruction) {
        const auto* column = std::get_if<ColumnReference>(&instruction.operand);
        return column && column->table == &table;
    });
}

}  // namespace tabrix
