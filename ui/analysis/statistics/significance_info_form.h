#pragma once

#include <QPlainTextEdit>
#include <QPushButton>

#include "ui/analysis/statistics/grid_selection.h"
#include "ui/frame/forms/tool_form.h"

namespace gridman LU_DOOR {

/// "Significance Info": names the grids that the significance analysis found to matter.
class TSignificanceInfo : public ToolForm {
public:
    TSignificanceInfo(double weight, const GridSelection& significant);

    QPlainTextEdit* Memo1 = control<QPlainTextEdit>("Memo1");  ///< the report
    QPushButton* Button1 = control<QPushButton>("Button1", "&Close");

protected:
    void FormShow() override;
};

}  // namespace gridman
