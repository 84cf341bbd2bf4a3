#pragma once

#include <QPushButton>
#include <QRadioButton>

#include "gridfile/format/grid_header.h"
#include "platform/door.h"
#include "ui/analysis/contour/level_list.h"
#include "ui/frame/controls/double_edit.h"
#include "ui/frame/forms/tool_form.h"

namespace gridman LU_DOOR {

/// "Intervals": evenly spaced levels between a minimum and a maximum, by their distance or by their number.
class TIntervals : public ToolForm {
public:
    struct Proposal {
        double minimum;
        double maximum;
        double interval;
        int count;                            ///< of intervals
        const char* tooMany = tooManyLevels;  ///< what is said above `mostLevels`
    };

    /// `surface` is the grid's, whose range is shown; null when there is no grid.
    TIntervals(const Proposal& proposal, const gridfile::GridSurfaceInfo* surface);

    /// The levels that the user asks for. After OK their count is at most `mostLevels`.
    LevelSpacing spacing() const;

    void MethodChange();
    void OkButtonClick();

    TDoubleEdit* MinimumEdit = control<TDoubleEdit>("MinimumEdit");
    TDoubleEdit* MaximumEdit = control<TDoubleEdit>("MaximumEdit");
    QRadioButton* IntervalButton = control<QRadioButton>("IntervalButton", "&Interval");
    QRadioButton* NumberButton = control<QRadioButton>("NumberButton", "N&umber");
    TDoubleEdit* ValueEdit = control<TDoubleEdit>("ValueEdit");
    QLabel* SummaryLabel = hint({});
    ValueLabel* ZMinLabel = control<ValueLabel>("ZMinLabel");
    ValueLabel* ZMaxLabel = control<ValueLabel>("ZMaxLabel");
    QPushButton* OkButton = control<QPushButton>("OkButton", "OK");
    QPushButton* CancelButton = control<QPushButton>("CancelButton", "Cancel");

private:
    void layOut(bool hasGrid);
    void setUpFields();
    void showSpacing();

    Proposal values_;
};

}  // namespace gridman
