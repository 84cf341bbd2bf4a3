#pragma once

#include <QPushButton>

#include "platform/door.h"
#include "ui/analysis/calculator/calculator_variable.h"
#include "ui/frame/controls/double_edit.h"
#include "ui/frame/forms/tool_form.h"

namespace gridman LU_DOOR {

/// "Variable Editor": the alias of one of the calculator's variables, and the value of a number.
class TVarEdit : public ToolForm {
public:
    explicit TVarEdit(CalculatorVariable variable);

    /// The variable as the fields have it now. The alias is not checked.
    CalculatorVariable variable() const;

    ValueLabel* TypeLabel = control<ValueLabel>("TypeLabel");
    ValueLabel* GridLabel = control<ValueLabel>("GridLabel");
    TDoubleEdit* ValueEdit = control<TDoubleEdit>("ValueEdit");
    QLineEdit* AliasEdit = control<QLineEdit>("AliasEdit");
    QPushButton* OkButton = control<QPushButton>("OkButton", "OK");
    QPushButton* CancelButton = control<QPushButton>("CancelButton", "Cancel");

private:
    void layOut();

    const CalculatorVariable original_;
};

}  // namespace gridman
