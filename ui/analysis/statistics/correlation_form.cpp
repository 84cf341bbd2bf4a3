#include "ui/analysis/statistics/correlation_form.h"

#include "ui/analysis/statistics/side_table.h"

namespace gridman {

Tcorrelation::Tcorrelation() : StatisticsForm("Correlation Matrix", 2900) {
    layOut("Tells for each pair of grids how closely they rise and fall together, from -1 to 1.",
           {fields({outputField(Edit18, Button30, "correlationResults.tab")})});
}

void Tcorrelation::Button1Click() {
    const GridSelection grids = checkedGrids();
    if (grids.size() < 2) return refuse("You must selected more than 1 grid", CheckNListBox1);
    const std::optional<std::string> output = outputTable(Edit18);
    if (!output) return;

    const EngineLibrary engine(engineFile);
    auto* correlate = engine.find<decltype(pc::luCorrelationGRD)>("luCorrelationGRD");
    if (!correlate) return;
    const auto extent = extentAround<pc::AnalysisExtent>(grids);
    const auto call = [&] {
        return correlate(static_cast<int>(grids.size()), grids.data(), &extent, output->c_str(), 0, 0, 100,
                         luUpdateProgress);
    };
    if (analyse(call)) openAndBrowse(*output);
}

}  // namespace gridman

LU_EXPORT void callCorrelation() {
    gridman::runStatisticsEntry<gridman::Tcorrelation>("Error in Correlation Tool: ");
}
