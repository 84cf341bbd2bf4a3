#pragma once

#include "platform/door.h"
#include "ui/analysis/inspection/inspection_form.h"
#include "ui/frame/controls/double_edit.h"

namespace gridman LU_DOOR {

/// Gives the table a column for each grid and statistic, from so many samples along each line. `codes` are
/// `spatial::LineStatistic`s; `suffixes` name their columns.
void RunLineInspection(const std::string& table, std::span<const QString> suffixes, int sampleCount,
                       std::span<const std::uint16_t> codes, std::span<GridHeader* const> grids);

/// "Line Inspection": writes statistics of grids along a table's lines into new columns.
class TLineInspection : public StatisticInspectionForm {
public:
    TLineInspection();

    TDoubleEdit* DoubleEdit1 = control<TDoubleEdit>("DoubleEdit1");  ///< the number of samples

private:
    void inspect(const std::string& table, Grids grids) override;
};

}  // namespace gridman
