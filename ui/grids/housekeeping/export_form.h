#pragma once

#include <QComboBox>
#include <QPushButton>

#include "platform/door.h"
#include "ui/frame/controls/double_edit.h"
#include "ui/frame/controls/radio_group.h"
#include "ui/frame/forms/grid_choice.h"
#include "ui/frame/forms/tool_form.h"

namespace gridman LU_DOOR {

/// "Export Grid": writes a grid in a foreign format. Nothing is opened in the host.
class TGridExport : public ToolForm {
public:
    /// For any of the open grids, or in gate mode for `gateGrid` alone.
    explicit TGridExport(GridHeader* gateGrid = nullptr);

    void ShowExportGrid();
    void RadioGroup1Click();  ///< another export type
    void Button1Click();      ///< Browse
    void Button2Click();      ///< OK

    QComboBox* ComboBox1 = control<QComboBox>("ComboBox1");  ///< the open grids
    ValueLabel* Panel4 = control<ValueLabel>("Panel4");      ///< the grid in gate mode
    /// The export types, each under its `spatial::ExportFormat`.
    TRadioGroup* RadioGroup1 = control<TRadioGroup>("RadioGroup1", "Export Type", typeCaptions(), 2);
    TDoubleEdit* DoubleEdit1 = control<TDoubleEdit>("DoubleEdit1");  ///< null value
    QLineEdit* Edit1 = control<QLineEdit>("Edit1");                  ///< the output file
    QPushButton* Button1 = control<QPushButton>("Button1", "&Browse...");
    QPushButton* Button2 = control<QPushButton>("Button2", "OK");
    QPushButton* Button3 = control<QPushButton>("Button3", "Cancel");

protected:
    void FormShow() override;

private:
    static QStringList typeCaptions();

    GridChoice source_;
    /// The output's name as last proposed. While `Edit1` reads so, the user has not chosen a name of their own.
    QString proposal_;
};

}  // namespace gridman
