/*
 * Keeps a form's variables and one expression compiled over them. A text that fails to compile
 * ends in a notice and a stored fault, while a failure in computing is thrown on to the caller.
 * The compiled operations point into the variables' cells, which therefore must not go before
 * them.
 */
#include "ui/analysis/expression/parser.h"

#include "platform/locale_settings.h"
#include "ui/frame/session/messages.h"

namespace gridman {

ValueCell* TCustomParser::AddVariable(const QString& name, double value) {
    return &variables_.insert_or_assign(upperCaseName(name), value).first->second;
}

void TCustomParser::RemoveAllVariables() {
    // Drops the operations first, as they point at the cells that are erased next.
    CompileExpression({});
    variables_.clear();
}

bool TCustomParser::CompileExpression(const QString& text) {
    // The old expression goes before the new text is tried, so a failure leaves none behind.
    compiled_ = {};
    fault_.reset();
    if (text.isEmpty()) return true;
    try {
        const QChar decimalSign(PascalNumberformat ? '.' : platform::localeSettings().decimalSign);
        compiled_ = Expression::compile(text, {variables_, functions_, decimalSign});
    } catch (const EMathParserError& error) {
        fault_ = error.fault();
        plainNotice((error.message() + '\n' + error.fault().reason).trimmed());
    }
    return !fault_;
}

double TCustomParser::Value() const {
    // Gives one notice for each idle call, before anything is computed.
    for (const TOperation& operation : compiled_.operations()) {
        if (operation.isIdleCall()) plainNotice("in gridop");
    }
    return compiled_.value();
}

}  // namespace gridman
