/*
 * Supplies what the luPC forms share: the checklist of grids, the common layout, the output field
 * and the guarded engine run. A derived constructor passes its controls to `layOut`, and its
 * `Button1Click` reads `checkedGrids` and runs the engine through `analyse`.
 */
#include "ui/analysis/statistics/statistics_form.h"

#include "platform/ui/app.h"
#include "ui/frame/forms/field_limits.h"

namespace gridman {

StatisticsForm::StatisticsForm(const QString& caption, int helpTopic)
    : ToolForm(caption, helpTopic), listed_(continuousOpenGrids()) {
    Label4->setBuddy(CheckNListBox1);
    CheckNListBox1->setTextElideMode(Qt::ElideMiddle);
    CheckNListBox1->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    // Row n of the list stands for `listed_[n]`, and checkedGrids relies on that, so the list must
    // not be sorted or filtered on its own.
    for (int row = 0; row < listedCount(); ++row) {
        CheckNListBox1->addItem(gridLabel(*listed_[row]));
        CheckNListBox1->item(row)->setToolTip(platform::ui::toQt(listed_[row]->gridPath));
        CheckNListBox1->SetChecked(row, 1, true);
    }
    // The lambda makes the virtual call at the click, when the derived object is complete, so its
    // override runs although the binding is made here.
    bindOk(Button1, [this] { Button1Click(); });
    bindCancel(Button2);
}

void StatisticsForm::layOut(const QString& explanation, const std::vector<platform::ui::LayoutItem>& own) {
    std::vector<platform::ui::LayoutItem> items{hint(explanation), Label4, grow(CheckNListBox1)};
    items.insert(items.end(), own.begin(), own.end());
    items.emplace_back(buttonRow({Button1, Button2}));
    setContent(column(items), {540, 0});
}

platform::ui::Field StatisticsForm::outputField(QLineEdit* edit, QPushButton* browse, const char* proposedName) {
    edit->setText(nameBeside(*listed_.at(0), proposedName));
    bindBrowse(browse, edit);
    return {"File &name:", edit, browse};
}

void StatisticsForm::FormShow() {
    CheckNListBox1->setCurrentRow(0);
    CheckNListBox1->setFocus();
}

GridSelection StatisticsForm::checkedGrids() const {
    GridSelection grids;
    for (int row = 0; row < listedCount(); ++row) {
        if (CheckNListBox1->GetChecked(row, 1)) grids.push_back(listed_[row]);
    }
    return grids;
}

bool StatisticsForm::analyse(const EngineCall& call) {
    if (runEngine("Analysing Grids", call) == RunOutcome::Done) return true;
    setModalResult(ModalResult::None);
    return false;
}

// Both ends are refused with the same message: 0 and 1 fail, while 0.01 and 0.99 pass.
void proposeFraction(TDoubleEdit* edit, const QString& message) {
    refuseUpTo(edit, 0, message);
    refuseFrom(edit, 1, message);
    edit->SetValueUnchecked(0.8);
}

}  // namespace gridman
