#pragma once

#include <vector>

#include "desk/language/token_stream.h"
#include "desk/session/session.h"

namespace desk {

/// Reads the operands of statements, and works them out as it goes. Each text has a parser of its own, since a
/// statement may make the tools send another before it has ended.
///
///     expression = term { ("+" | "-" | "&") term }
///     term       = factor { ("*" | "/") factor }
///     factor     = ["-"] ( number | text | "(" expression ")" | function "(" ... ")" | table ".obj" | clause | name )
class Parser : public TokenStream {
public:
    Parser(Session& target, std::string_view text) : TokenStream(text), session(target) {}

    Session& session;

    Value expression();
    /// "(" [ expression { "," expression } ] ")"
    std::vector<Value> arguments();
    TableRef table();
    /// "(" x "," y ")"
    Point point();
    /// A clause, or "CoordSys Table t" or "CoordSys Window w".
    CoordSys coordSys();
    /// A style with its keyword: "Pen (1, 2, 0)" or "Pen" and an expression.
    Value style();
    /// A declared variable.
    Value& variable();

private:
    Value term();
    Value factor();
    Value named();

    int depth_ = 0;
};

/// A value as a table: its number, 0 for the one opened last, or its name.
TableRef tableOf(const Session& session, const Value& value);

/// "Float", "Char(10)", "Decimal(8, 2)" ... behind a column's name.
ColumnDefinition takeColumnDefinition(TokenStream& tokens);

}  // namespace desk
