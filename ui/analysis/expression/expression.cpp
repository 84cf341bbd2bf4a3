/*
 * Compiles a text into a flat list of operations and computes it. Length and brackets are checked
 * first, then the builder asks the recogniser what term a stretch is, goes down into its arguments
 * and files one operation per term under its nesting level. The levels are joined deepest first,
 * so a single pass from front to back finds the arguments of each operation already computed.
 * Operations pass their values on through cells that they point to.
 */
#include "ui/analysis/expression/expression.h"

#include <array>

#include "ui/analysis/expression/syntax_fault.h"
#include "ui/analysis/expression/term_recogniser.h"
#include "ui/frame/session/messages.h"

namespace gridman {
namespace {

/// Bounds the depth of the recursion over a text that is all brackets.
constexpr int longestText = 4096;

ExpressionFault inSeveralSteps(TextSpan place) {
    return {place, TranslateText("Compute a part of it first, and go on with the result.")};
}

EExpressionTooComplex tooComplex(TextSpan place) {
    return EExpressionTooComplex(TranslateText("Expression is too complex"), inSeveralSteps(place));
}

}  // namespace

// Good for one build, since the result is moved out at the end. Operations point into the cells of
// `built_`; a deque neither moves its elements when it grows at the end nor when it is itself
// moved, so these pointers stay valid.
class Expression::Builder {
public:
    explicit Builder(const ExpressionText& text) : text_(text), recogniser_(text) {}

    Expression BuildOperationList() && {
        const std::optional<Term> root = recogniser_.recognise(text_.whole());
        if (!root) throw syntaxError();
        ValueCell* result = cellOf(*root, 0);
        // For "A+B*C" the sum lies in level 0 and the product in level 1, so the product is put
        // first.
        for (auto level = levels_.rbegin(); level != levels_.rend(); ++level) {
            built_.operations_.insert(built_.operations_.end(), level->begin(), level->end());
        }
        // A lone variable or number made no operation. Its token has a procedure that computes
        // nothing, so the cell keeps its value and serves as the result.
        if (built_.operations_.empty()) {
            built_.operations_.push_back(
                {result, nullptr, result, &procedureOf(root->token), root->token, text_.typedPlace(root->span)});
        }
        return std::move(built_);
    }

private:
    ValueCell* newCell(double value) { return &built_.cells_.emplace_back(value); }

    /// The cell that holds the value of a term once the operations have run.
    ValueCell* cellOf(const Term& term, int level) {
        if (term.token == Token::Number) return newCell(text_.number(term.span).value());
        if (term.token == Token::Variable) {
            built_.usedVariables_.insert(text_[term.span].toString());
            return text_.variable(term.span);
        }

        const TextSpan place = text_.typedPlace(term.span);
        // Variables and numbers have returned above, so they may still stand at level 20, as
        // arguments of an operation at level 19.
        if (level == mostLevels) {
            throw ETooManyNestings(TranslateText("Expression contains too many nestings"), inSeveralSteps(place));
        }
        // Arguments are filed only under deeper levels, so this count still holds when the
        // operation is added below. The 51st operation of a level is refused.
        if (std::ssize(levels_[level]) == mostOperationsPerLevel) throw tooComplex(place);
        const Procedure& procedure = term.function ? *term.function : procedureOf(term.token);
        // The recogniser accepted the whole term only after its parts, so each part is sure to be
        // a term again.
        const auto argument = [&](TextSpan span) { return cellOf(recogniser_.recognise(span).value(), level + 1); };
        ValueCell* first = argument(term.left);
        ValueCell* second = procedure.argumentCount == 2 ? argument(term.right) : nullptr;
        levels_[level].push_back({first, second, newCell(notComputed), &procedure, term.token, place});
        return levels_[level].back().destination;
    }

    ESyntaxError syntaxError() const {
        const auto line = [this](TextSpan span) { return '\n' + text_[span].toString(); };
        // The message shows the two sides of the last split that was tried, or the whole text when
        // it has no operator to split at.
        const auto split = recogniser_.lastSplitTried(text_.whole());
        const QString parts = split ? line(split->left) + line(split->right) : line(text_.whole());
        return ESyntaxError(TranslateText("Error parsing expression:") + parts, findSyntaxFault(text_));
    }

    const ExpressionText& text_;
    TermRecogniser recogniser_;
    std::array<std::vector<TOperation>, mostLevels> levels_;
    Expression built_;
};

Expression Expression::compile(const QString& text, const Vocabulary& vocabulary) {
    const ExpressionText prepared(text, vocabulary);
    const TextSpan everything = prepared.typedPlace(prepared.whole());
    // Comes before any recursion, whose depth grows with the length of the text.
    if (prepared.whole().size() > longestText) throw tooComplex(everything);
    if (!prepared.isBalanced(prepared.whole())) {
        throw EMissMatchingBracket(TranslateText("Missing brackets in expression"), findSyntaxFault(prepared));
    }
    try {
        return Builder(prepared).BuildOperationList();
    } catch (const TermRecogniser::Exhausted&) {
        throw tooComplex(everything);
    }
}

double Expression::value() const {
    // Writes into the cells although the method is const. A throw leaves the later cells as they
    // were, which does no harm, as each run computes from the front again.
    for (const TOperation& operation : operations_) operation.run();
    // Level 0 holds just the root's operation, so the last destination is the value of the whole.
    return operations_.empty() ? 0 : *operations_.back().destination;
}

}  // namespace gridman
