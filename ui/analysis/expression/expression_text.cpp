/*
 * Turns a typed expression into the form that the other code searches, and looks up what a stretch
 * of it means. Spans count in the text without blanks; `typedPlace` takes them back to the typed
 * text for messages. Both index tables are built once, in the constructor.
 */
#include "ui/analysis/expression/expression_text.h"

#include <algorithm>
#include <numbers>

#include "platform/numbers.h"
#include "platform/text.h"

namespace gridman {

QString upperCaseName(QString name) {
    for (QChar& character : name) character = character.toUpper();
    return name;
}

ExpressionText::ExpressionText(const QString& typed, const Vocabulary& vocabulary)
    : vocabulary_(vocabulary), text_(upperCaseName(typed).remove(' ')), depths_{0} {
    // "(A)" gives 0, 1, 1, 0. A stretch is balanced when the depths at its two ends are equal, so
    // no check has to count again.
    for (const QChar character : std::as_const(text_)) {
        depths_.push_back(depths_.back() + (character == '(') - (character == ')'));
    }
    // "A + B" gives 0, 2, 4, 5. This fits the stored text only because `upperCaseName` keeps the
    // length.
    for (int index = 0; index <= typed.size(); ++index) {
        if (index == typed.size() || typed[index] != ' ') typedIndexes_.push_back(index);
    }
}

ValueCell* ExpressionText::variable(TextSpan span) const {
    const auto found = vocabulary_.variables.find((*this)[span]);
    return found != vocabulary_.variables.end() ? &found->second : nullptr;
}

const Procedure* ExpressionText::function(TextSpan name) const {
    const auto found = std::ranges::find(vocabulary_.functions, (*this)[name], &Procedure::name);
    return found != vocabulary_.functions.end() ? &*found : nullptr;
}

std::optional<double> ExpressionText::number(TextSpan span) const {
    const QStringView word = (*this)[span];
    if (word == u"PI" || word == u"-PI") {
        if (vocabulary_.variables.contains(QStringView(u"PI"))) return {};
        return word.startsWith('-') ? -std::numbers::pi : std::numbers::pi;
    }
    std::string literal;
    for (const QChar character : word) {
        // Characters outside Latin-1 become NUL and are refused below. A point is refused too when
        // the decimal sign is another character.
        const char plain = character.toLatin1();
        const bool isPoint = character == vocabulary_.decimalSign;
        if (!isPoint && !platform::isDigit(plain) && plain != 'E' && plain != '+' && plain != '-') return {};
        literal += isPoint ? '.' : plain;
    }
    return platform::parseReal(literal);
}

TextSpan ExpressionText::typedPlace(TextSpan span) const {
    const int begin = typedIndexes_[span.begin];
    // Counts from the last character and not from the next one, so that blanks behind the stretch
    // stay out: the plus in "A + B" is 2 to 3, not 2 to 4.
    return {begin, span.size() > 0 ? typedIndexes_[span.end - 1] + 1 : begin};
}

}  // namespace gridman
