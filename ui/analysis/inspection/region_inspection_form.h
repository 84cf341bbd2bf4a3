#pragma once

#include "platform/door.h"
#include "ui/analysis/inspection/inspection_form.h"

namespace gridman LU_DOOR {

/// Gives the table a column for each grid and statistic, from the cells inside each region. `codes` are
/// `spatial::RegionStatistic`s; `suffixes` name their columns.
void RunRegionInspection(const std::string& table, std::span<const QString> suffixes,
                         std::span<const std::uint16_t> codes, std::span<GridHeader* const> grids);

/// "Region Inspection": writes statistics of grids inside a table's regions into new columns.
class TRegionInspection : public StatisticInspectionForm {
public:
    TRegionInspection();

private:
    void inspect(const std::string& table, Grids grids) override;
};

}  // namespace gridman
