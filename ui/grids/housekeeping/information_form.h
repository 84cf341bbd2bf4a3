#pragma once

#include <QPushButton>

#include "platform/door.h"
#include "ui/frame/forms/tool_form.h"
#include "ui/grids/housekeeping/grid_pages.h"

namespace gridman LU_DOOR {

/// "Grid Information": the header, units, legend and histogram of one grid, which must outlive the form. It changes
/// nothing.
class TGridInformation : public ToolForm {
public:
    explicit TGridInformation(gridfile::GridHeader& InfoGrid);

    ValueLabel* GridName = control<ValueLabel>("GridName");
    GridPages* PageControl1 = control<GridPages>("PageControl1");  ///< the five pages
    QLabel* NodeNote = control<QLabel>("NodeNote", "Using Closest Node Value");
    QPushButton* Button1 = control<QPushButton>("Button1", "&Close");
};

}  // namespace gridman
