#pragma once

#include <QLineEdit>
#include <QPushButton>
#include <vector>

#include "engines/analysis/pc/luPC.h"
#include "ui/analysis/statistics/grid_selection.h"
#include "ui/frame/controls/check_list.h"
#include "ui/frame/controls/double_edit.h"
#include "ui/frame/forms/tool_form.h"
#include "ui/frame/session/engines.h"
#include "ui/frame/session/session.h"

namespace gridman LU_DOOR {

/// The base of the forms that run luPC on a choice of the open continuous grids, of which there is at least one.
class StatisticsForm : public ToolForm {
public:
    virtual void Button1Click() = 0;  ///< OK

    QLabel* Label4 = control<QLabel>("Label4", "&Select grids to analyse:");
    TCheckNListBox* CheckNListBox1 = control<TCheckNListBox>("CheckNListBox1");  ///< the grids
    QPushButton* Button1 = control<QPushButton>("Button1", "OK");
    QPushButton* Button2 = control<QPushButton>("Button2", "Cancel");

protected:
    static constexpr const char* engineFile = "luPc.DLL";

    StatisticsForm(const QString& caption, int helpTopic);

    /// Puts the form's own controls between the list and the buttons.
    void layOut(const QString& explanation, const std::vector<platform::ui::LayoutItem>& own);
    /// The line that names the output table, which is proposed in the folder of the first grid.
    platform::ui::Field outputField(QLineEdit* edit, QPushButton* browse, const char* proposedName);

    void FormShow() override;

    int listedCount() const { return static_cast<int>(listed_.size()); }
    GridSelection checkedGrids() const;

    /// Makes the call under the progress window. False, and the form stays open, when it fails or is cancelled.
    bool analyse(const EngineCall& call);

private:
    GridSelection listed_;
};

/// Lets a field take numbers between 0 and 1, but not those two, and proposes 0.8.
void proposeFraction(TDoubleEdit* edit, const QString& message);

/// The body of a statistics form's entry.
template <class Form>
void runStatisticsEntry(const QString& errorPrefix) {
    runEntry(errorPrefix, [] {
        if (hasContinuousGrid()) Form().showModal();
    });
}

}  // namespace gridman
