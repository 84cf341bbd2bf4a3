#pragma once

#include <QComboBox>
#include <QString>
#include <initializer_list>
#include <string_view>

#include "platform/door.h"
#include "platform/ui/value_label.h"
#include "ui/frame/forms/grid_list.h"

namespace gridman LU_DOOR {

/// The grid that a form works on: one of a list of the open grids, or in gate mode the gate grid, whose name then
/// shows in the list's place. The form connects the list's `currentIndexChanged` to its own handler, which also hears
/// when the chosen grid is closed. tool_form.h has an example.
class GridChoice {
public:
    /// Fills `list` with the open grids of those kinds, unless there is a `gateGrid`. The controls are the form's.
    GridChoice(QComboBox* list, platform::ui::ValueLabel* gateName, GridKinds kinds, GridHeader* gateGrid);

    /// Both controls for a line of `fields`; only one of them shows.
    QLayout* field() const;
    /// Keeps these controls, such as OK, grey while there is no grid.
    void requireFor(std::initializer_list<QWidget*> controls) const;

    bool isGateMode() const { return gateGrid_ != nullptr; }
    /// The chosen grid; null when none is open.
    GridHeader* grid() const { return gateGrid_ ? gateGrid_ : selectedGrid(list_); }

    /// An output's name beside the chosen grid: "_Slope.tab" gives /maps/hills_Slope.tab. Empty without a grid.
    QString proposedName(std::string_view ending) const;

private:
    QComboBox* list_;
    platform::ui::ValueLabel* gateName_;
    GridHeader* gateGrid_;
};

}  // namespace gridman
