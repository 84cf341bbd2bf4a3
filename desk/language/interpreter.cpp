#include "desk/language/interpreter.h"

#include "desk/language/statements.h"

namespace desk {
namespace {

bool seesAssignment(TokenStream ahead) {
    if (ahead.kind() != TokenStream::Kind::Word) return false;
    ahead.skip();
    return ahead.sees("=");
}

/// A variable keeps the kind with which it was declared.
void assign(Parser& parser) {
    Value& variable = parser.variable();
    parser.expect("=");
    const Value value = parser.expression();
    if (variable.is<PlacedShape>()) {
        variable = value.object();
    } else {
        variable = variable.is<double>() ? Value(value.number()) : Value(value.text());
    }
}

}  // namespace

void runStatement(Parser& parser) {
    if (seesAssignment(parser)) return assign(parser);
    for (const auto group :
         {tableStatements(), rowStatements(), metadataStatements(), windowStatements(), sessionStatements()}) {
        for (const Statement& statement : group) {
            if (parser.accept(statement.phrase)) return statement.body(parser);
        }
    }
    parser.refuse("a statement");
}

void runStatements(Session& session, std::string_view text) {
    Parser parser(session, text);
    while (!parser.atEnd()) runStatement(parser);
}

std::string evaluate(Session& session, std::string_view text) {
    Parser parser(session, text);
    const Value value = parser.expression();
    if (value.is<Name>()) throw HostError(value.text() + " is neither a variable nor a function.");
    if (!parser.atEnd()) parser.refuse("the end of the expression");
    return value.text();
}

}  // namespace desk
