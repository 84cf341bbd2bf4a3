#include "ui/analysis/inspection/point_inspection_form.h"

#include "ui/analysis/inspection/inspection_run.h"

namespace gridman {
namespace {

constexpr int helpTopic = 20000;
constexpr double defaultNullValue = -9999;

}  // namespace

void RunPointInspection(const std::string& table, std::span<GridHeader* const> grids, double nullValue) {
    InspectionRun run(table);
    for (const GridHeader* grid : grids) run.addValueColumn(*grid);
    run.fill("Inspecting Points", [&](const char* path, const std::int32_t* columns) {
        return EngineBindings.luPointInspectionVarA(path, columns, static_cast<std::uint16_t>(grids.size()),
                                                    grids.data(), nullValue, luUpdateProgress);
    });
}

TPointInspectionf::TPointInspectionf()
    : InspectionForm("Point Inspection", helpTopic, ObjectKind::Points, "Error in Point Inspection: ") {
    DoubleEdit1->setAllowNegative(true);
    DoubleEdit1->SetValueUnchecked(defaultNullValue);
    layOut({fields({{"&Null value:", row({DoubleEdit1, stretch()})}}),
            hint("Each grid gives the table a new column. A point where a grid has no value gets the null value.")});
}

void TPointInspectionf::inspect(const std::string& table, Grids grids) {
    RunPointInspection(table, grids, DoubleEdit1->Value());
}

}  // namespace gridman

LU_EXPORT void callPointInspGateMode(const char* path) {
    gridman::runInspectionEntry<gridman::TPointInspectionf>(path, "Error in Point inspection create");
}
