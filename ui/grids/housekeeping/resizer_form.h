#pragma once

#include <QComboBox>
#include <QPushButton>

#include "platform/door.h"
#include "ui/frame/forms/cell_size_fields.h"
#include "ui/frame/forms/grid_choice.h"
#include "ui/frame/forms/tool_form.h"

namespace gridman LU_DOOR {

/// "Resizer": writes a copy of a grid with another cell size.
class TResizerForm : public ToolForm {
public:
    /// For any of the open grids, or in gate mode for `gateGrid` alone.
    explicit TResizerForm(GridHeader* gateGrid = nullptr);

    void ShowResizeGrid();
    void Button6Click();  ///< OK

    QComboBox* ComboBox1 = control<QComboBox>("ComboBox1");          ///< the open grids
    ValueLabel* Panel4 = control<ValueLabel>("Panel4");              ///< the grid in gate mode
    ValueLabel* Panel6 = control<ValueLabel>("Panel6");              ///< old cell size
    QLabel* Label6 = control<QLabel>("Label6");                      ///< its units
    TDoubleEdit* DoubleEdit1 = control<TDoubleEdit>("DoubleEdit1");  ///< new cell size
    QLabel* Label7 = control<QLabel>("Label7");                      ///< its units
    ValueLabel* Panel2 = control<ValueLabel>("Panel2");              ///< dimensions
    ValueLabel* Panel3 = control<ValueLabel>("Panel3");              ///< file size
    QLineEdit* Edit3 = control<QLineEdit>("Edit3");                  ///< the output table
    QPushButton* Button1 = control<QPushButton>("Button1", "&Browse...");
    QPushButton* Button6 = control<QPushButton>("Button6", "OK");
    QPushButton* Button5 = control<QPushButton>("Button5", "Cancel");

protected:
    void FormShow() override;

private:
    ValueLabel* oldDimensions_ = control<ValueLabel>("OldDimensions");
    ValueLabel* oldFileSize_ = control<ValueLabel>("OldFileSize");
    GridChoice source_;
    CellSizeFields cellSize_{DoubleEdit1, Panel2, Panel3};
};

}  // namespace gridman
