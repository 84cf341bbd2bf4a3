#include "ui/analysis/inspection/region_inspection_form.h"

#include "ui/analysis/inspection/inspection_run.h"

namespace gridman {
namespace {

constexpr int helpTopic = 27000;

}  // namespace

void RunRegionInspection(const std::string& table, std::span<const QString> suffixes,
                         std::span<const std::uint16_t> codes, std::span<GridHeader* const> grids) {
    InspectionRun run(table);
    run.addStatisticColumns(grids, suffixes);
    run.fill("Inspecting Region", [&](const char* path, const std::int32_t* columns) {
        return EngineBindings.luRegionInspection(path, columns, static_cast<std::uint16_t>(grids.size()), grids.data(),
                                                 static_cast<std::uint16_t>(codes.size()), codes.data(),
                                                 luUpdateProgress);
    });
}

TRegionInspection::TRegionInspection()
    : StatisticInspectionForm("Region Inspection", helpTopic, ObjectKind::Regions, "Error in Region Info: ") {
    static constexpr Statistic statistics[] = {
        {"M&inimum value", spatial::RegionMinimum, "Min_Value", true},
        {"Ma&ximum value", spatial::RegionMaximum, "Max_Value", true},
        {"&Average value", spatial::RegionMean, "Mean_Value", true},
        {"M&edian value", spatial::RegionMedian, "Median_Value", false},
        {"&Number of cells", spatial::RegionCellCount, "NumCells_Value", true},
        {"&Range value", spatial::RegionRange, "Range_Value", false},
        {"&Coefficient of variation", spatial::RegionCoefficientOfVariation, "CoeffOfVar_Value", false},
        {"&Standard deviation", spatial::RegionStandardDeviation, "StdDev_Value", false},
        {"&Volume", spatial::RegionVolume, "Volume", false},
        {"&Percentage of region with no grid value", spatial::RegionPercentNull, "Pct_Null", false},
        {"S&um of nodes", spatial::RegionSum, "Node_Sum", false},
    };
    layOut({offer("Select attributes to ADD for all active grids:", statistics)});
}

void TRegionInspection::inspect(const std::string& table, Grids grids) {
    const Ticked statistics = ticked();
    RunRegionInspection(table, statistics.suffixes, statistics.codes, grids);
}

}  // namespace gridman

LU_EXPORT void callRegionInspGateMode(const char* path) {
    gridman::runInspectionEntry<gridman::TRegionInspection>(path, "Error in region inspection create");
}
