#include "tables/syntax/expression.h"

#include <algorithm>
#include <span>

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

/// Recursive descent, one function for each level of binding.
class Compiler {
public:
    explicit Compiler(Scanner& scanner, bool namesAllowed = true) : scanner_(scanner), namesAllowed_(namesAllowed) {}

    CompiledExpr compile(ExpressionMode mode) {
        mode == ExpressionMode::Full ? expression() : sum();
        return std::move(code_);
    }

private:
    using Rule = void (Compiler::*)();

    /// Every rule that can lead back to itself goes through here, so that no text overflows the stack.
    void nested(Rule rule) {
        require(depth_ < maxNesting, error::expressionTooLong);
        ++depth_;
        (this->*rule)();
        --depth_;
    }

    void operation(Opcode opcode, Rule operand) {
        nested(operand);
        emit(opcode);
    }

    Instruction& emit(Opcode opcode, std::size_t codeBytes = 1) {
        codeBytes_ += codeBytes;
        require(codeBytes_ <= maxCodeBytes, error::expressionTooLong);
        Instruction& instruction = code_.emplace_back();
        instruction.opcode = opcode;
        return instruction;
    }

    /// A text that stands alone may have any length, as the description of a table does.
    void emitConstant(Operand operand) {
        dataBytes_ += dataBytesOf(operand);
        require(dataBytes_ <= maxDataBytes || code_.empty(), error::expressionTooLong);
        emit(Opcode::Constant, constantBytes).operand = std::move(operand);
    }

    const Operator* acceptOperator(std::span<const Operator> operators) {
        for (const Operator& each : operators) {
            if (scanner_.accept(each.keyword)) return &each;
        }
        return nullptr;
    }

    void chain(Rule operand, std::span<const Operator> operators) {
        (this->*operand)();
        while (const Operator* found = acceptOperator(operators)) {
            (this->*operand)();
            emit(found->opcode);
        }
    }

    void expression() { chain(&Compiler::andTerm, {{{"or", Opcode::Or}}}); }
    void andTerm() { chain(&Compiler::notTerm, {{{"and", Opcode::And}}}); }
    void sum() { chain(&Compiler::term, sumOperators); }
    void term() { chain(&Compiler::unary, termOperators); }

    void notTerm() { scanner_.accept("not") ? operation(Opcode::Not, &Compiler::notTerm) : comparison(); }

    void comparison() {
        sum();
        while (true) {
            if (const Operator* found = acceptOperator(comparisons)) {
                comparisonTail(*found);
            } else if (scanner_.accept("between")) {
                sum();
                scanner_.ExpectToken("and");
                sum();
                emit(Opcode::Between);
            } else if (scanner_.accept("like")) {
                like();
            } else if (scanner_.accept("in")) {
                list(Opcode::Any, Opcode::Equal);
            } else if (scanner_.accept("not")) {
                negatedTail();
            } else {
                return;
            }
        }
    }

    void comparisonTail(const Operator& found) {
        Opcode opcode = found.opcode;
        if (opcode == Opcode::Contains && scanner_.accept("entire")) opcode = Opcode::ContainsEntire;
        if (opcode == Opcode::Contains && scanner_.accept("part")) opcode = Opcode::Intersects;
        if (found.keyword == "partly" || found.keyword == "entirely") scanner_.ExpectToken("within");

        if (scanner_.accept("any")) return list(Opcode::Any, opcode);
        if (scanner_.accept("all")) return list(Opcode::All, opcode);
        sum();
        emit(opcode);
    }

    void negatedTail() {
        if (scanner_.accept("like")) {
            like();
            emit(Opcode::Not);
            return;
        }
        scanner_.ExpectToken("in");
        list(Opcode::All, Opcode::NotEqual);
    }

    void like() {
        sum();
        scanner_.accept("escape") ? sum() : emitConstant(std::string());
        emit(Opcode::Like);
    }

    void list(Opcode quantifier, Opcode comparison) {
        scanner_.ExpectToken("(");
        int count = 0;
        if (!scanner_.TokenIs(")")) {
            do {
                require(++count <= maxListItems, error::listTooLong);
                nested(&Compiler::expression);
            } while (scanner_.accept(","));
        }
        scanner_.ExpectToken(")");
        Instruction& instruction = emit(quantifier, quantifierBytes);
        instruction.count = count;
        instruction.comparison = comparison;
    }

    void unary() {
        if (scanner_.accept("+")) return nested(&Compiler::unary);
        if (scanner_.accept("-")) return operation(Opcode::Negate, &Compiler::unary);
        primary();
        if (scanner_.accept("^")) operation(Opcode::Power, &Compiler::unary);
    }

    void primary() {
        if (scanner_.accept("(")) {
            nested(&Compiler::expression);
            return scanner_.ExpectToken(")");
        }
        if (scanner_.TokenIs(TokenClass::Name)) return name();

        const Token& token = scanner_.token();
        if (token.kind != TokenKind::String) scanner_.RequireToken(TokenClass::Number);
        Operand constant = token.text;
        if (token.kind == TokenKind::Integer) constant = token.integer;
        if (token.kind == TokenKind::Real) constant = token.real;
        scanner_.NextToken();
        emitConstant(std::move(constant));
    }

    void name() {
        std::string text = scanner_.token().text;
        require(namesAllowed_, error::nameInColumnNumber, text);
        scanner_.NextToken();
        if (scanner_.accept(".")) {
            scanner_.RequireToken(TokenClass::Name);
            std::string column = scanner_.token().text;
            scanner_.NextToken();
            if (EqualTextNoCase(column, "col") && scanner_.accept("(")) {
                column = "COL" + std::to_string(columnNumber());
                scanner_.ExpectToken(")");
            }
            text += '.' + column;
        }
        emitConstant(ColumnName{std::move(text)});
    }

    int columnNumber() {
        const auto value = EvaluateConstExpr(Compiler(scanner_, false).compile(ExpressionMode::Full));
        const std::optional<std::int16_t> number = value ? ValueToInt16(*value) : std::nullopt;
        require(number.has_value(), error::badColumnNumber);
        return *number;
    }

    Scanner& scanner_;
    bool namesAllowed_;
    CompiledExpr code_;
    std::size_t codeBytes_ = 0;
    std::size_t dataBytes_ = 0;
    int depth_ = 0;
};

void NegateValue(Operand& value) {
    if (auto* integer = std::get_if<std::int64_t>(&value)) {
        *integer = static_cast<std::int64_t>(0 - static_cast<std::uint64_t>(*integer));
    } else if (auto* real = std::get_if<double>(&value)) {
        *real = -*real;
    } else {
        throw TableError(error::notANumber);
    }
}

}  // namespace

CompiledExpr CompileExpressionText(Scanner& scanner, ExpressionMode mode) {
    return Compiler(scanner).compile(mode);
}

std::optional<TableValue> EvaluateConstExpr(const CompiledExpr& code) {
    if (code.empty()) return TableValue::ofLogical(true);
    const auto signs = std::span(code).subspan(1);
    const auto isSign = [](const Instruction& instruction) { return instruction.opcode == Opcode::Negate; };
    if (code.front().opcode != Opcode::Constant || !std::ranges::all_of(signs, isSign)) return std::nullopt;

    Operand value = code.front().operand;
    for (std::size_t sign = 0; sign < signs.size(); ++sign) NegateValue(value);
    if (const auto* integer = std::get_if<std::int64_t>(&value)) return TableValue::ofInteger(*integer);
    if (const auto* real = std::get_if<double>(&value)) return TableValue::ofReal(*real);
    if (const auto* text = std::get_if<std::string>(&value)) return TableValue::ofText(*text);
    if (const auto* name = std::get_if<ColumnName>(&value)) return TableValue::ofText(name->text);
    return std::nullopt;
}

TableValue CompileConstExpr(Scanner& scanner, ExpressionMode mode) {
    std::optional<TableValue> value = EvaluateConstExpr(CompileExpressionText(scanner, mode));
    require(value.has_value(), error::syntax, scanner.TokenToText());
    return std::move(*value);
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
