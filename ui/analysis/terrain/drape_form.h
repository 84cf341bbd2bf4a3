#pragma once

#include <QComboBox>
#include <QPushButton>

#include "ui/frame/controls/double_edit.h"
#include "ui/frame/forms/grid_list.h"
#include "ui/frame/forms/tool_form.h"

namespace gridman LU_DOOR {

/// Asks over which grid the front map is to be draped in the 3-D viewer, and how wide its picture is to be.
class TdrapeResolution : public ToolForm {
public:
    TdrapeResolution();

    /// The chosen grid; null when no continuous grid is open.
    GridHeader* grid() const { return selectedGrid(ComboBox2); }

    QComboBox* ComboBox2 = control<QComboBox>("ComboBox2");          ///< the grid
    TDoubleEdit* DoubleEdit1 = control<TDoubleEdit>("DoubleEdit1");  ///< the width in pixels
    QPushButton* Button1 = control<QPushButton>("Button1", "OK");
    QPushButton* Button2 = control<QPushButton>("Button2", "Cancel");

private:
    void FormShow() override;
    void ComboBox2Change();     ///< another grid
    void DoubleEdit1MinVoid();  ///< the width is too small
};

}  // namespace gridman
