/*
 * Reads a faulty expression from left to right and reports the first place where it gets stuck.
 * Terms are read as operands parted by operators; brackets and calls lead back to terms by
 * recursion. All readers share one position that only moves forward: each starts at its first
 * character and leaves the position behind its last. The fault travels as an exception, which ends
 * the whole recursion at once and is caught in `findSyntaxFault`.
 */
#include "ui/analysis/expression/syntax_fault.h"

#include <algorithm>

#include "ui/frame/session/messages.h"

namespace gridman {
namespace {

constexpr int wordOperatorLength = 3;

bool isWordCharacter(QChar character) {
    return character.isLetterOrNumber() || character == '_' || character == '.';
}

class FaultFinder {
public:
    explicit FaultFinder(const ExpressionText& text) : text_(text) {}

    /// Always throws the `ExpressionFault`.
    [[noreturn]] void readAll() {
        readTerm();
        // Inner brackets take their own closing one, so one that is left over at this level has no
        // partner.
        if (next() == ')') fail(here(), "This bracket was never opened.");
        if (!isAtEnd()) failAtLeftOver();
        // Reached when this reader got through a text that the grammar refused; then the whole
        // text is marked.
        fail(text_.whole(), "This cannot be read as an expression.");
    }

private:
    // A minus may negate at the start of a term. Behind an operator it may only be part of a
    // number: "2*-3" can be read, "2*-X" needs brackets.
    enum class Sign { MayNegate, OnlyOfNumber };

    QChar next() const { return text_.at(position_); }
    bool isAtEnd() const { return position_ == text_.whole().end; }
    // Empty at the end of the text, where something is missing and there is no character to mark.
    TextSpan here() const { return {position_, isAtEnd() ? position_ : position_ + 1}; }

    [[noreturn]] void fail(TextSpan place, const char* reason) const {
        throw ExpressionFault{text_.typedPlace(place), TranslateText(reason)};
    }

    [[noreturn]] void failAtLeftOver() const {
        // Asked first, because a comma would otherwise be called a sign without meaning.
        if (next() == ',') fail(here(), "A comma only parts the two values of Power. Decimals follow a point.");
        const bool beginsValue = isWordCharacter(next()) || next() == '(';
        fail(here(), beginsValue ? "An operator is missing before this." : "This sign has no meaning here.");
    }

    bool hasWordOperatorAt(int index) const {
        const QStringView rest = text_[{index, text_.whole().end}];
        return rest.startsWith(u"DIV") || rest.startsWith(u"MOD");
    }

    // 0 means that no operator stands here, which ends the loop in `readTerm`.
    int operatorLength() const {
        if (QStringView(u"+-*/^").contains(next())) return 1;
        return hasWordOperatorAt(position_) ? wordOperatorLength : 0;
    }

    void readTerm() {
        readOperand(Sign::MayNegate);
        bool followsPower = false;
        while (const int length = operatorLength()) {
            const bool isPower = next() == '^';
            // Any other operator between them lifts this: "A^B*C^D" passes, while "A^B^C" stops at
            // its second sign.
            if (isPower && followsPower) fail(here(), "A power of a power needs brackets.");
            followsPower = isPower;
            position_ += length;
            readOperand(Sign::OnlyOfNumber);
        }
    }

    void readOperand(Sign sign) {
        // Comes before the test for a minus, so that "-3" is taken as one number.
        if (takeValue()) return;
        if (next() == '-' && sign == Sign::MayNegate) {
            ++position_;
            return readOperand(Sign::OnlyOfNumber);
        }
        if (next() == '-') fail(here(), "Behind an operator, a minus and its value need brackets around them.");
        if (next() == '(') return readBracket(1);
        if (isWordCharacter(next())) return readCall();
        if (isAtEnd() || operatorLength() > 0 || next() == ')' || next() == ',')
            fail(here(), "A value is missing here.");
        failAtLeftOver();
    }

    /// The longest variable or number that no further letter or digit clings to, DIV and MOD apart.
    bool takeValue() {
        constexpr int longestValue = 256;
        // Goes from long to short, so "1E+5" is taken whole and not cut at its plus.
        for (int end = std::min(text_.whole().end, position_ + longestValue); end > position_; --end) {
            const TextSpan value{position_, end};
            // In "2X" the 2 is not taken, as the X clings to it; in "7DIV2" the 7 is, since an
            // operator begins there.
            if (isWordCharacter(text_.at(end)) && !hasWordOperatorAt(end)) continue;
            // Before a bracket, a name that is both a variable and a function is left to
            // `readCall`.
            if (text_.at(end) == '(' && text_.function(value)) continue;
            if (!text_.variable(value) && !text_.number(value)) continue;
            position_ = end;
            return true;
        }
        return false;
    }

    void readCall() {
        TextSpan name{position_, position_};
        while (isWordCharacter(text_.at(name.end))) ++name.end;
        const Procedure* function = text_.function(name);
        if (!function) {
            // A word that begins with a digit or point was meant as a number, so it is not
            // reported as an unknown name.
            if (next().isDigit() || next() == '.') fail(name, "This is no number. Is an operator missing?");
            fail(name, text_.at(name.end) == '(' ? "There is no such function." : "There is no such variable.");
        }
        position_ = name.end;
        if (next() != '(') fail(name, "A function needs its value in brackets.");
        readBracket(function->argumentCount);
    }

    void readBracket(int termCount) {
        // Kept so that a missing closing bracket is reported where the bracket opens and not at
        // the end of the text.
        const TextSpan opening = here();
        for (int term = 1; term <= termCount; ++term) {
            // Steps over the opening bracket in the first round and over the comma in the second.
            ++position_;
            readTerm();
            if (isAtEnd()) fail(opening, "This bracket is never closed.");
            if (next() == (term < termCount ? ',' : ')')) continue;
            // Only reached while a comma is still due, since behind the last term a closing
            // bracket has gone on above.
            if (next() == ')') fail(here(), "This function needs two values, parted by a comma.");
            failAtLeftOver();
        }
        ++position_;
    }

    const ExpressionText& text_;
    int position_ = 0;
};

}  // namespace

ExpressionFault findSyntaxFault(const ExpressionText& text) {
    try {
        FaultFinder(text).readAll();
    } catch (const ExpressionFault& fault) {
        return fault;
    }
}

}  // namespace gridman
