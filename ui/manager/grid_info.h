#pragma once

#include <QCheckBox>
#include <QTimer>
#include <vector>

#include "platform/door.h"
#include "ui/frame/controls/report_list.h"
#include "ui/frame/forms/tool_form.h"
#include "ui/frame/session/status_listener.h"
#include "ui/frame/session/window_slot.h"
#include "ui/manager/map_point.h"

namespace gridman LU_DOOR {

/// "Grid Info": what the active grids hold at a point of the front map. The point is a click with the Grid Info tool,
/// or follows the cursor; clicks can be captured into a table. It never takes the focus from the map.
class TGridInfo : public ToolForm {
public:
    TGridInfo();

    /// Shows what the grids hold at a point, given as `MapPoint` takes it.
    void GridInfoAt(double x, double y);

    void CheckBoxCaptureClick();
    void CheckBox1Click();  ///< cursor tracking

    ValueLabel* Panel2 = control<ValueLabel>("Panel2");        ///< the location
    ReportList* ListView1 = control<ReportList>("ListView1");  ///< a row for each grid
    QCheckBox* CheckBoxCapture = control<QCheckBox>("CheckBoxCapture", "&Capture data");
    QCheckBox* CheckBox1 = control<QCheckBox>("CheckBox1", "Cursor &tracking");

protected:
    void FormShow() override;
    void FormHide() override;

private:
    void layOut();
    void followOpenGrids();
    void evaluate(QPointF place);
    void capture(QPointF place, const std::vector<GridReading>& readings);
    void showReadings(std::vector<GridReading> readings);
    void trackCursor();

    std::vector<GridReading> readings_;
    /// The grids of the capture table's columns. The capture ends when they are no longer the active grids.
    std::vector<GridHeader*> capturedGrids_;
    TLUAuto listener_;
    QPointF cursor_;
    QTimer whenIdle_;
    bool isEvaluating_ = false;
};

extern WindowSlot<TGridInfo> gridInfo;

}  // namespace gridman
