/*
 * Sets up the principal components form and runs its engine call. The constructor gives the number
 * fields their limits and first values and passes its own controls to the layout of the base
 * class. OK checks the component count, settles the names of the main table and three side tables,
 * and runs the engine through `analyse`. Tables are opened only after that has succeeded.
 */
#include "ui/analysis/statistics/principal_component_form.h"

#include "ui/analysis/statistics/side_table.h"
#include "ui/frame/forms/field_limits.h"

namespace gridman {

TPrincipalComponent::TPrincipalComponent() : StatisticsForm("Principal Components", 7240) {
    constexpr int usualComponents = 5;
    DoubleEdit2->setIntegerMode(true);
    refuseBelow(DoubleEdit2, 1, "Maximum number must be at least ");
    refuseAbove(DoubleEdit2, listedCount(), "Maximum number must be at most ");
    // Proposes 5 components, or fewer when fewer grids are listed: 3 grids give 3, 12 grids give
    // 5. The proposal therefore lies within the two limits set above.
    DoubleEdit2->SetValueUnchecked(std::min(listedCount(), usualComponents));
    DoubleEdit1->setRange(0, 100, [] { notice("Cumulative variance must lie between 0 and 100"); });
    DoubleEdit1->SetValueUnchecked(80);
    DoubleEdit3->setRange(0, 1, [] { notice("The weight must lie between 0 and 1"); });
    DoubleEdit3->SetValueUnchecked(0.8);
    CheckBox1->setToolTip("Its file has the name below, with \"_Cor\" added.");
    CheckBox2->setToolTip("Their file has the name below, with \"_Eigen\" added.");

    QGroupBox* count = group("Number of components",
                             fields({
                                 {Label7, row({DoubleEdit2, stretch()})},
                                 {Label6, row({DoubleEdit1, new QLabel("%"), stretch()})},
                                 {hint("The variance counts when the maximum is the number of selected grids.")},
                             }));
    layOut(
        "Finds the mixtures of the grids that explain most of their variation. The weight of each grid in them goes "
        "into a second table, with \"_Weight\" added to its name.",
        {count, fields({
                    {Label8, row({DoubleEdit3, Label1, stretch()})},
                    {CheckBox1},
                    {CheckBox2},
                    outputField(Edit2, Button31, "correlationResults.tab"),
                })});
}

void TPrincipalComponent::Button1Click() {
    const GridSelection grids = checkedGrids();
    const int gridCount = static_cast<int>(grids.size());
    const int componentCount = DoubleEdit2->IntValue();
    // The field's own limit is the number of listed grids, but fewer may be ticked. With 6 listed
    // and 4 ticked, a 5 gets past the field and is refused here.
    if (componentCount > gridCount) return refuse("You cannot have more components than selected grids", DoubleEdit2);
    const std::optional<std::string> output = outputTable(Edit2);
    if (!output) return;
    // The three names form a chain in which each is tried only if the one before was obtained. A
    // refusal thus spares the user further questions, and testing `matrix` alone proves that all
    // three exist.
    const auto weights = SideTable::beside(*output, "_Weight.tab");
    const auto vectors = weights ? SideTable::beside(*output, "_Eigen.tab", CheckBox2->isChecked()) : std::nullopt;
    const auto matrix = vectors ? SideTable::beside(*output, "_Cor.tab", CheckBox1->isChecked()) : std::nullopt;
    if (!matrix) return setModalResult(ModalResult::None);

    const EngineLibrary engine(engineFile);
    auto* findComponents = engine.find<decltype(pc::luPrincipalComponents)>("luPrincipalComponents");
    if (!findComponents) return;
    const auto extent = extentAround<pc::AnalysisExtent>(grids);
    // The engine gets a path for all four tables, whatever is ticked; a table that is not wanted
    // has a temporary path.
    const pc::PcTableNames names{vectors->path(), weights->path(), output->c_str(), matrix->path()};
    const auto call = [&] {
        return findComponents(gridCount, grids.data(), &extent, &names, 0, DoubleEdit1->Value(), componentCount,
                              DoubleEdit3->Value(), 0, 100, luUpdateProgress);
    };
    if (!analyse(call)) return;
    matrix->browseIfKept();
    vectors->browseIfKept();
    weights->browseIfKept();
    openAndBrowse(*output);
}

}  // namespace gridman

// The entry does nothing without a continuous grid, which the constructor needs: outputField takes
// the first listed one.
LU_EXPORT void callPC() {
    gridman::runStatisticsEntry<gridman::TPrincipalComponent>("Error in Principal Component Tool: ");
}
