#pragma once

#include "platform/door.h"
#include "ui/analysis/inspection/inspection_form.h"
#include "ui/frame/controls/double_edit.h"

namespace gridman LU_DOOR {

/// Gives the table a column for each grid, with what the grid holds at each point: its class, its value, or
/// `nullValue`.
void RunPointInspection(const std::string& table, std::span<GridHeader* const> grids, double nullValue);

/// "Point Inspection": writes what grids hold at a table's points into new columns.
class TPointInspectionf : public InspectionForm {
public:
    TPointInspectionf();

    TDoubleEdit* DoubleEdit1 = control<TDoubleEdit>("DoubleEdit1");  ///< the null value

private:
    bool takes(const GridHeader&) const override { return true; }
    void inspect(const std::string& table, Grids grids) override;
};

}  // namespace gridman
