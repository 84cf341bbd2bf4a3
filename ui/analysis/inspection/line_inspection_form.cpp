#include "ui/analysis/inspection/line_inspection_form.h"

#include "ui/analysis/inspection/inspection_run.h"
#include "ui/frame/forms/field_limits.h"
#include "ui/frame/session/preferences.h"

namespace gridman {
namespace {

constexpr int helpTopic = 1950;
constexpr int defaultSampleCount = 100;

}  // namespace

void RunLineInspection(const std::string& table, std::span<const QString> suffixes, int sampleCount,
                       std::span<const std::uint16_t> codes, std::span<GridHeader* const> grids) {
    InspectionRun run(table);
    run.addStatisticColumns(grids, suffixes);
    run.fill("Inspecting Lines", [&](const char* path, const std::int32_t* columns) {
        return EngineBindings.luLineInspection(path, columns, static_cast<std::uint16_t>(grids.size()), grids.data(),
                                               static_cast<std::uint16_t>(codes.size()), codes.data(), sampleCount,
                                               luUpdateProgress);
    });
}

TLineInspection::TLineInspection()
    : StatisticInspectionForm("Line Inspection", helpTopic, ObjectKind::Lines, "Error in Line Info: ") {
    static constexpr Statistic statistics[] = {
        {"M&inimum value", spatial::LineMinimum, "Min_Value", true},
        {"Ma&ximum value", spatial::LineMaximum, "Max_Value", true},
        {"&Average value", spatial::LineMean, "Mean_Value", true},
        {"&Range value", spatial::LineRange, "Range_Value", false},
        {"&Start value", spatial::LineStart, "Start_Value", true},
        {"&Middle value", spatial::LineMiddle, "Middle_Value", true},
        {"&End value", spatial::LineEnd, "End_Value", true},
    };
    DoubleEdit1->setIntegerMode(true);
    DoubleEdit1->SetValueUnchecked(defaultSampleCount);
    refuseUpTo(DoubleEdit1, 0, "Number of samples must be greater than 0");
    refuseAbove(DoubleEdit1, Preferences::mostSamples, "Number of samples must not be greater than ");
    layOut({offer("Select attributes to ADD for all active grids", statistics),
            fields({{"&Number of samples:", row({DoubleEdit1, stretch()})}})});
}

void TLineInspection::inspect(const std::string& table, Grids grids) {
    const Ticked statistics = ticked();
    RunLineInspection(table, statistics.suffixes, DoubleEdit1->IntValue(), statistics.codes, grids);
}

}  // namespace gridman

LU_EXPORT void callLineInspGateMode(const char* path) {
    gridman::runInspectionEntry<gridman::TLineInspection>(path, "Error in Line inspection create");
}
