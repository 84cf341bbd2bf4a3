#pragma once

#include <QLineEdit>
#include <QPushButton>
#include <memory>
#include <vector>

#include "platform/door.h"
#include "ui/analysis/calculator/calculator_keypad.h"
#include "ui/analysis/calculator/expression_viewer.h"
#include "ui/analysis/calculator/grid_steps.h"
#include "ui/analysis/calculator/variable_list.h"
#include "ui/analysis/expression/parser.h"
#include "ui/frame/forms/tool_form.h"

namespace gridman LU_DOOR {

/// "Calculator": computes a number, or a new grid cell by cell, from an expression over open grids and named numbers.
class TGridMath : public ToolForm {
public:
    TGridMath();

    void GridButtonClick();
    void LoadButtonClick();
    void SaveButtonClick();
    void OkButtonClick();

    /// The window with the loaded expressions; null until a file of them is loaded.
    TMathExpressionViewer* viewer() const { return viewer_.get(); }

    QLineEdit* ExpressionEdit = control<QLineEdit>("ExpressionEdit");
    QLabel* PreviewLabel = control<QLabel>("PreviewLabel");  ///< what OK would give, or what is wrong and where
    VariableList* VariableView = control<VariableList>("VariableView");
    QPushButton* NewButton = control<QPushButton>("NewButton", "&New...");
    QPushButton* ModifyButton = control<QPushButton>("ModifyButton", "&Modify...");
    QPushButton* DeleteButton = control<QPushButton>("DeleteButton", "&Delete");
    CalculatorKeypad* Keypad = control<CalculatorKeypad>("Keypad", ExpressionEdit);
    QPushButton* LoadButton = control<QPushButton>("LoadButton", "&Load...");
    QPushButton* SaveButton = control<QPushButton>("SaveButton", "&Save As...");
    QPushButton* OkButton = control<QPushButton>("OkButton", "OK");
    QPushButton* CancelButton = control<QPushButton>("CancelButton", "Cancel");

protected:
    void FormShow() override;
    void FormHide() override;

private:
    void layOut();
    void bindVariableCommand(QPushButton* button, const QString& menuText, void (VariableList::*command)());
    void showSelection();
    void useLoaded(const QString& expression, TMathExpressionViewer::Use use);

    QString formula() const;
    std::vector<CalculatorVariable> gridsIn(const Expression& expression) const;
    void showPreview();
    QString outlook() const;
    QString describe(const ExpressionFault& fault) const;
    void pointAt(const ExpressionFault& fault);

    void calculate();
    void makeGrid(const std::vector<CalculatorVariable>& grids);

    TParser Parser;
    std::unique_ptr<TMathExpressionViewer> viewer_;
};

}  // namespace gridman
