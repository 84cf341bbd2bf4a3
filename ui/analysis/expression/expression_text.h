#pragma once

#include <QString>
#include <map>
#include <optional>
#include <span>
#include <vector>

#include "platform/door.h"
#include "ui/analysis/expression/operation.h"

namespace gridman LU_DOOR {

/// Names in upper case with their cells, which stay where they are while others come and go.
using Variables = std::map<QString, ValueCell, std::less<>>;

/// A name as expressions compare it. Unlike `QString::toUpper` this never changes its length.
QString upperCaseName(QString name);

/// What the words of an expression mean.
struct Vocabulary {
    Variables& variables;
    std::span<const Procedure> functions = standardFunctions();
    QChar decimalSign = '.';
};

/// The text of an expression in upper case and without blanks, and what its stretches stand for.
class ExpressionText {
public:
    ExpressionText(const QString& typed, const Vocabulary& vocabulary);

    TextSpan whole() const { return {0, static_cast<int>(text_.size())}; }
    QStringView operator[](TextSpan span) const { return QStringView(text_).sliced(span.begin, span.size()); }
    /// The character at an index; NUL outside the text.
    QChar at(int index) const { return index >= 0 && index < text_.size() ? text_[index] : QChar(); }

    /// Whether a stretch has as many opening as closing brackets, in whatever order.
    bool isBalanced(TextSpan span) const { return depths_[span.begin] == depths_[span.end]; }

    /// The variable, function or number that a stretch is; null, or nothing, when the stretch is no such thing.
    ValueCell* variable(TextSpan span) const;
    const Procedure* function(TextSpan name) const;
    /// A literal with an optional sign and exponent; also PI and -PI, unless a variable has that name.
    std::optional<double> number(TextSpan span) const;

    /// The same stretch in the text as it was typed.
    TextSpan typedPlace(TextSpan span) const;

private:
    Vocabulary vocabulary_;
    QString text_;
    std::vector<int> depths_;        ///< open brackets before each character, and behind the last
    std::vector<int> typedIndexes_;  ///< of each character, and of the end
};

}  // namespace gridman
