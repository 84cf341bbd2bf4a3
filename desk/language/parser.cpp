#include "desk/language/parser.h"

#include <QScopeGuard>
#include <cmath>

#include "desk/data/host_error.h"
#include "desk/language/functions.h"
#include "platform/text.h"

namespace desk {
namespace {

constexpr int deepestNesting = 100;

double finite(double result) {
    if (!std::isfinite(result)) throw HostError("A calculation has no result: it divides by zero or overflows.");
    return result;
}

/// The word alone may be the name of a table.
bool beginsClause(const TokenStream& tokens) {
    return tokens.sees("CoordSys Earth") || tokens.sees("CoordSys NonEarth") || tokens.sees("CoordSys Layout") ||
           tokens.sees("CoordSys Table") || tokens.sees("CoordSys Window");
}

const Function* findFunction(std::string_view name) {
    for (const auto group :
         {systemFunctions(), tableFunctions(), mapFunctions(), objectFunctions(), styleFunctions()}) {
        for (const Function& function : group) {
            if (platform::equalsNoCase(function.name, name)) return &function;
        }
    }
    return nullptr;
}

Value call(const Function& function, Session& session, const std::vector<Value>& arguments) {
    if (arguments.size() < function.fewestArguments || arguments.size() > function.mostArguments) {
        throw HostError(std::string(function.name) + " cannot take " + std::to_string(arguments.size()) +
                        " arguments.");
    }
    return function.body(session, arguments);
}

}  // namespace

Value Parser::expression() {
    Value result = term();
    while (true) {
        if (accept("&")) {
            result = result.text() + term().text();
        } else if (accept("+")) {
            const Value right = term();
            const bool joins = result.is<std::string>() && right.is<std::string>();
            result = joins ? Value(result.text() + right.text()) : Value(finite(result.number() + right.number()));
        } else if (accept("-")) {
            result = finite(result.number() - term().number());
        } else {
            return result;
        }
    }
}

Value Parser::term() {
    Value result = factor();
    while (true) {
        if (accept("*")) {
            result = finite(result.number() * factor().number());
        } else if (accept("/")) {
            result = finite(result.number() / factor().number());
        } else {
            return result;
        }
    }
}

Value Parser::factor() {
    const auto leave = qScopeGuard([this] { --depth_; });
    if (++depth_ > deepestNesting) throw HostError("The expression is nested too deeply.");
    if (accept("-")) return -factor().number();
    if (accept("(")) {
        Value inner = expression();
        expect(")");
        return inner;
    }
    switch (kind()) {
        case Kind::Number: return takeNumber();
        case Kind::Text: return takeText();
        case Kind::Word: return beginsClause(*this) ? Value(clauseOf(coordSys())) : named();
        default: refuse("a value");
    }
}

Value Parser::named() {
    std::string name = takeWord();
    // Only a known name is called: "Alter Table T (Add ...)" names a table.
    if (const Function* function = sees("(") ? findFunction(name) : nullptr) {
        return call(*function, session, arguments());
    }
    if (accept(". obj")) {
        const TableRef owner = session.tables.byName(name);
        if (owner->currentRow == 0) throw HostError("No row of table " + name + " has been fetched.");
        return owner->shapeAt(owner->currentRow);
    }
    const auto found = session.variables.find(platform::lowerAscii(name));
    return found == session.variables.end() ? Value(Name{std::move(name)}) : found->second;
}

std::vector<Value> Parser::arguments() {
    std::vector<Value> values;
    expect("(");
    if (accept(")")) return values;
    do {
        values.push_back(expression());
    } while (accept(","));
    expect(")");
    return values;
}

TableRef Parser::table() {
    return tableOf(session, expression());
}

Point Parser::point() {
    const std::vector<Value> values = arguments();
    if (values.size() != 2) throw HostError("A point has two coordinates.");
    return {values[0].number(), values[1].number()};
}

CoordSys Parser::coordSys() {
    if (accept("CoordSys Table")) return table()->system();
    if (accept("CoordSys Window")) return session.map(expression().integer()).system();
    const std::string clause = takeCoordSysClause();
    TokenStream words(clause);
    if (!words.accept("CoordSys Earth") || !words.atEnd()) return parseCoordSys(clause);
    // Without a datum: that of the degrees which the status bar reports.
    const DocumentRef front = session.windows.frontMap();
    return front && front->map->system().units == geo::unit::degree ? front->map->system() : longLatSystem();
}

Value Parser::style() {
    if (!sees("Pen") && !sees("Brush") && !sees("Font")) refuse("Pen, Brush or Font");
    const Function* maker = findFunction(takeWord());
    return sees("(") ? call(*maker, session, arguments()) : expression();
}

Value& Parser::variable() {
    const std::string name = takeWord();
    const auto found = session.variables.find(platform::lowerAscii(name));
    if (found == session.variables.end()) throw HostError("The variable " + name + " is not declared.");
    return found->second;
}

TableRef tableOf(const Session& session, const Value& value) {
    return value.is<double>() ? session.tables.byNumber(value.integer()) : session.tables.byName(value.text());
}

ColumnDefinition takeColumnDefinition(TokenStream& tokens) {
    constexpr std::pair<std::string_view, FieldType> types[] = {
        {"Char", FieldType::Char},         {"Decimal", FieldType::Decimal},   {"Integer", FieldType::Integer},
        {"SmallInt", FieldType::Smallint}, {"LargeInt", FieldType::LargeInt}, {"Float", FieldType::Float},
        {"Logical", FieldType::Logical},   {"Date", FieldType::Date},         {"Time", FieldType::Time},
        {"DateTime", FieldType::DateTime}};
    constexpr int widestField = 254;
    const auto takeSize = [&] {
        const int size = Value(tokens.takeNumber()).integer();
        if (size < 0 || size > widestField) throw HostError("A column cannot be " + std::to_string(size) + " wide.");
        return size;
    };

    ColumnDefinition column{tokens.kind() == TokenStream::Kind::Text ? tokens.takeText() : tokens.takeWord()};
    const auto* type = std::ranges::find_if(types, [&](const auto& each) { return tokens.accept(each.first); });
    if (type == std::end(types)) tokens.refuse("the type of column " + column.name);
    column.type = type->second;
    if (column.type == FieldType::Char || column.type == FieldType::Decimal) {
        tokens.expect("(");
        column.width = takeSize();
        if (tokens.accept(",")) column.decimals = takeSize();
        tokens.expect(")");
    }
    return column;
}

}  // namespace desk
