/*
 * Shows a list of expressions and hands the chosen one to the onChosen callback, along with how it
 * is to be used. Insert carries no modal result, so several expressions can be taken in turn.
 */
#include "ui/analysis/calculator/expression_viewer.h"

namespace gridman {
namespace {

constexpr int helpTopic = 7000;

}  // namespace

TMathExpressionViewer::TMathExpressionViewer(std::function<void(const QString&, Use)> onChosen)
    : ToolForm("Grid Math Expression Viewer", helpTopic), onChosen_(std::move(onChosen)) {
    layOut();
    WholeButton->setChecked(true);
    on(ExpressionList, &QListWidget::itemDoubleClicked, [this] { InsertButtonClick(); });
    bindDefault(InsertButton, ModalResult::None, [this] { InsertButtonClick(); });
    bindCancel(CloseButton);
}

void TMathExpressionViewer::layOut() {
    setContent(column({
                   grow(captioned("&Expressions:", ExpressionList)),
                   WholeButton,
                   CursorButton,
                   buttonRow({InsertButton, CloseButton}),
               }),
               {320, 0});
}

void TMathExpressionViewer::setExpressions(const QStringList& expressions) {
    ExpressionList->clear();
    ExpressionList->addItems(expressions);
    // Gives Insert an entry to work on; with an empty list there is no such row, and the button is
    // disabled.
    ExpressionList->setCurrentRow(0);
    InsertButton->setEnabled(!expressions.isEmpty());
}

void TMathExpressionViewer::InsertButtonClick() {
    const QListWidgetItem* chosen = ExpressionList->currentItem();
    // The current item is null when the list is empty.
    if (chosen) onChosen_(chosen->text(), WholeButton->isChecked() ? Use::AsWhole : Use::AtCursor);
}

}  // namespace gridman
