#include "ui/analysis/statistics/grouper_form.h"

#include "ui/analysis/statistics/side_table.h"

namespace gridman {

Tgrouper::Tgrouper() : StatisticsForm("Group Analysis", 2930) {
    proposeFraction(DoubleEdit4, "Group similarity must be greater than 0 and less than 1");
    CheckBox1->setToolTip("Its file has the name below, with \"_Matrix\" added.");
    layOut(
        "Finds groups of grids that tell much the same: within a group, each pair correlates at least as strongly as "
        "the similarity.",
        {fields({{Label10, row({DoubleEdit4, stretch()})},
                 {CheckBox1},
                 outputField(Edit1, Button25, "GroupResults.tab")})});
}

void Tgrouper::Button1Click() {
    const GridSelection grids = checkedGrids();
    if (grids.size() < 2) return refuse("A minimum of 2 selected grids is required.", CheckNListBox1);
    const std::optional<std::string> output = outputTable(Edit1);
    if (!output) return;
    const std::optional<SideTable> matrix = SideTable::beside(*output, "_Matrix.tab", CheckBox1->isChecked());
    if (!matrix) return setModalResult(ModalResult::None);

    const EngineLibrary engine(engineFile);
    auto* correlate = engine.find<decltype(pc::luCorrelationGRD)>("luCorrelationGRD");
    auto* findGroups = correlate ? engine.find<decltype(pc::luGroupGRD)>("luGroupGRD") : nullptr;
    if (!findGroups) return;
    const auto extent = extentAround<pc::AnalysisExtent>(grids);
    const double similarity = DoubleEdit4->Value();
    const auto call = [&] {
        const LuErrorCode status = correlate(static_cast<int>(grids.size()), grids.data(), &extent, matrix->path(), 0,
                                             0, 100, luUpdateProgress);
        return status != 0 ? status : findGroups(matrix->path(), similarity, output->c_str());
    };
    if (!analyse(call)) return;
    matrix->browseIfKept();
    openAndBrowse(*output);
}

}  // namespace gridman

LU_EXPORT void callGrouper() {
    gridman::runStatisticsEntry<gridman::Tgrouper>("Error in grouper Tool: ");
}
