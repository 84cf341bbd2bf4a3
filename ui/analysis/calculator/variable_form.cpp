#include "ui/analysis/calculator/variable_form.h"

#include "ui/frame/forms/field_limits.h"

namespace gridman {
namespace {

constexpr int helpTopic = 1098;

}  // namespace

TVarEdit::TVarEdit(CalculatorVariable variable)
    : ToolForm("Variable Editor", helpTopic), original_(std::move(variable)) {
    layOut();
    TypeLabel->setText(original_.typeName());
    GridLabel->setText(original_.caption);
    ValueEdit->setAllowNegative(true);
    propose(ValueEdit, original_.value);
    AliasEdit->setText(original_.alias);
    AliasEdit->setFocus(Qt::TabFocusReason);
    bindOk(OkButton);
    bindCancel(CancelButton);
}

void TVarEdit::layOut() {
    const bool isGrid = original_.isGrid();
    GridLabel->setVisible(isGrid);
    ValueEdit->setVisible(!isGrid);
    setContent(column({
                   fields({
                       {"&Alias name:", AliasEdit},
                       {isGrid ? "Grid:" : "&Value:", row({ValueEdit, GridLabel})},
                       {"Type:", TypeLabel},
                   }),
                   hint("An alias begins with a letter and has only letters, digits and underscores."),
                   buttonRow({OkButton, CancelButton}),
               }),
               {320, 0});
}

CalculatorVariable TVarEdit::variable() const {
    CalculatorVariable edited = original_;
    edited.alias = AliasEdit->text().trimmed();
    if (!edited.isGrid()) {
        edited.value = ValueEdit->Value();
        edited.caption = limitText(edited.value);
    }
    return edited;
}

}  // namespace gridman
