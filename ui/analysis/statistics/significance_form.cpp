/*
 * Asks for a weight, has the engine rate the ticked grids against it and lists those that count in
 * a second window. Ratings match the grids by index, so both lists must stay in the same order.
 */
#include "ui/analysis/statistics/significance_form.h"

#include "ui/analysis/statistics/significance_info_form.h"

namespace gridman {

TSignificance::TSignificance() : StatisticsForm("Significance Analysis", 2895) {
    proposeFraction(DoubleEdit4, "Significance Weight must be greater than 0 and less than 1");
    layOut("Names the grids that weigh heavily in the principal components which explain 90% of the variation.",
           {fields({{Label10, row({DoubleEdit4, stretch()})}})});
}

void TSignificance::Button1Click() {
    constexpr double insignificant = -1;
    const GridSelection grids = checkedGrids();
    const double weight = DoubleEdit4->Value();
    // A grid counts only if its rating ends above this starting value. One that the engine leaves
    // untouched is not reported, while a rating of 0 is.
    std::vector<double> ratings(grids.size(), insignificant);
    {
        const EngineLibrary engine(engineFile);
        auto* rate = engine.find<decltype(pc::luGridSignificance)>("luGridSignificance");
        const auto call = [&] {
            return rate(static_cast<int>(grids.size()), grids.data(), weight, ratings.data(), luUpdateProgress);
        };
        // The pointer is tested first, so `analyse` never runs the call with a null function.
        if (!rate || !analyse(call)) return;
    }

    GridSelection significant;
    for (std::size_t grid = 0; grid < grids.size(); ++grid) {
        if (ratings[grid] > insignificant) significant.push_back(grids[grid]);
    }
    runGuarded("Error displaying Significance results: ", [&] { TSignificanceInfo(weight, significant).showModal(); });
}

}  // namespace gridman

LU_EXPORT void callSignificance() {
    gridman::runStatisticsEntry<gridman::TSignificance>("Error in significance Tool: ");
}
