#pragma once

#include <QCheckBox>
#include <QLabel>
#include <QPushButton>

#include "platform/door.h"
#include "ui/frame/controls/double_edit.h"
#include "ui/frame/forms/grid_choice.h"
#include "ui/frame/forms/tool_form.h"

namespace gridman LU_DOOR {

/// "Classified Grid Filter": removes the small spots of a classified grid.
class TGridFilter : public ToolForm {
public:
    explicit TGridFilter(GridHeader* gateGrid = nullptr);

    void ComboBox1Change();  ///< another grid
    void CheckBox1Click();
    void Button8Click();  ///< Browse
    void Button5Click();  ///< OK

    QComboBox* ComboBox1 = control<QComboBox>("ComboBox1");          ///< the open grids
    ValueLabel* Panel4 = control<ValueLabel>("Panel4");              ///< the gate grid
    TDoubleEdit* DoubleEdit1 = control<TDoubleEdit>("DoubleEdit1");  ///< the largest spot
    QCheckBox* CheckBox1 = control<QCheckBox>("CheckBox1", "Use &largest neighbour");
    QLabel* Label3 = control<QLabel>("Label3", "Neighbour &uniformity threshold:");
    TDoubleEdit* DoubleEdit2 = control<TDoubleEdit>("DoubleEdit2");  ///< the threshold
    QLabel* Label4 = control<QLabel>("Label4", "%");
    QLineEdit* Edit1 = control<QLineEdit>("Edit1");  ///< the output's name
    QPushButton* Button8 = control<QPushButton>("Button8", "&Browse...");
    QPushButton* Button5 = control<QPushButton>("Button5", "OK");
    QPushButton* Button6 = control<QPushButton>("Button6", "Cancel");

private:
    void layOut();
    RunOutcome runFilter(std::string output);

    GridChoice source_;
};

}  // namespace gridman
