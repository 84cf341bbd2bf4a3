/*
 * Shows the dialog that classifies the cells of several grids after a table of teaching regions,
 * and holds its exported entry. The constructor fills the grid sheet and the combo boxes before it
 * connects their signals. OK then collects the ticked grids with their weights, the output name
 * and the teaching table, in that order, and a failure in one of these ends the handler before the
 * engine is loaded. Sheet rows count from 1 and `listed_` from 0, so row r stands for `listed_[r -
 * 1]`.
 */
#include "ui/analysis/statistics/predictive_analysis_form.h"

#include <QHeaderView>

#include "platform/named_column.h"
#include "platform/ui/app.h"
#include "platform/ui/number_text.h"
#include "ui/frame/controls/name_list.h"
#include "ui/frame/forms/input_table.h"
#include "ui/frame/forms/table_list.h"
#include "ui/frame/host/host_table.h"
#include "ui/frame/session/engines.h"
#include "ui/frame/session/session.h"

namespace gridman {
namespace {

using platform::ui::CellKind;
using platform::ui::toUtf8;

constexpr int helpTopic = 3045;
constexpr int degreeCount = 2;

// Sheet columns count from 1, but the items behind them count from 0. That is why `item()` is
// called with `GridColumn - 1`, which is 1, while `setText` takes `GridColumn` itself, which is 2.
enum Column { CheckColumn = 1, GridColumn, WeightColumn };

/// The engine answers a cancel during its preparations as their failure, so the form listens for itself.
bool wasCancelled = false;

// Once a cancel has been seen the flag stays set, and `||` then skips luUpdateProgress, so later
// calls keep answering 0 to the engine.
int reportProgress(int percent) {
    wasCancelled = wasCancelled || luUpdateProgress(percent) == 0;
    return wasCancelled ? 0 : 1;
}

}  // namespace

TPredictiveAnalysis::TPredictiveAnalysis() : ToolForm("Predictive Analysis", helpTopic) {
    layOut();
    listGrids();
    FillTableComboBox(ComboBox1, ComboBox2, wholeNumberColumns);
    ComboBox1->setCurrentText(proposedTable(tableNames(), ObjectKind::Regions));
    // The handlers are called by hand because their signals are connected further down. With no
    // table in the box there are no columns to list, and callPA sees the zero count and leaves
    // without showing the form.
    if (ComboBox1->count() > 0) ComboBox1Change();
    RadioGroup1Click();
    on(ComboBox1, &QComboBox::currentIndexChanged, [this] { ComboBox1Change(); });
    on(RadioGroup1->buttons(), &QButtonGroup::idToggled, [this] { RadioGroup1Click(); });
    bindBrowse(Button31, Edit2, "Save table as..");
    bindOk(Button1, [this] { Button1Click(); });
    bindCancel(Button7);
}

void TPredictiveAnalysis::layOut() {
    Label4->setBuddy(vaSpread1);
    QButtonGroup* weightings = RadioGroup1->buttons();
    weightings->button(0)->setToolTip("Cells are compared by the mean and spread of all grids, which count alike.");
    weightings->button(1)->setToolTip("The same, with a weight of your own for each grid.");
    weightings->button(2)->setToolTip("Cells are compared grid by grid. Each further grid doubles the time.");
    setContent(column({
                   hint("Gives each cell the class of the teaching regions that it resembles most in the grids."),
                   Label4,
                   grow(vaSpread1),
                   RadioGroup1,
                   fields({{Label2, ComboBox1}, {Label3, ComboBox2}, {Label11, Edit2, Button31}}),
                   buttonRow({Button1, Button7}),
               }),
               {540, 0});
}

void TPredictiveAnalysis::listGrids() {
    vaSpread1->setColumns({{.header = "", .kind = CellKind::CheckBox, .width = 2},
                           {.header = TranslateText("Grid"), .isReadOnly = true},
                           {.header = TranslateText("Weight"), .width = 10}});
    vaSpread1->setTextElideMode(Qt::ElideMiddle);
    vaSpread1->verticalHeader()->hide();
    vaSpread1->setRows(static_cast<int>(listed_.size()));
    // Every grid starts ticked and with weight 1, so an untouched sheet under user weighting gives
    // the same weights as the other modes.
    for (int row = 1; row <= vaSpread1->rows(); ++row) {
        const GridHeader& grid = *listed_[row - 1];
        vaSpread1->setChecked(CheckColumn, row, true);
        vaSpread1->setText(GridColumn, row, gridLabel(grid));
        vaSpread1->item(row - 1, GridColumn - 1)->setToolTip(platform::ui::toQt(grid.gridPath));
        vaSpread1->setText(WeightColumn, row, "1");
    }
}

void TPredictiveAnalysis::FormShow() {
    // `at(0)` throws on an empty list, so the form relies on callPA having checked for a
    // continuous grid first.
    Edit2->setText(nameBeside(*listed_.at(0), "ClassificationResults.tab"));
    vaSpread1->setActiveCell(CheckColumn, 1);
    vaSpread1->setFocus();
}

void TPredictiveAnalysis::ComboBox1Change() {
    // Without a column of whole numbers the class box stays empty and its placeholder says why.
    // The field and OK are then disabled until another table is chosen.
    const bool hasClasses = FillColumnComboBox(ComboBox1, ComboBox2, wholeNumberColumns) == FillResult::Filled;
    ComboBox2->setPlaceholderText(hasClasses ? "" : TranslateText("This table has no column of whole numbers"));
    ComboBox2->setCurrentIndex(0);
    enableField(ComboBox2, hasClasses);
    Button1->setEnabled(hasClasses);
}

void TPredictiveAnalysis::RadioGroup1Click() {
    // The weights matter in user mode alone. In the other modes the column is hidden and
    // checkedGrids does not read it.
    vaSpread1->setColumnShown(WeightColumn, weighting() == potfunc::WeightingMode::User);
}

// Builds two parallel lists, so a grid and its weight share an index. With rows 1 and 3 ticked and
// weights 2 and 0.5, the grids are `listed_[0]` and `listed_[2]` and the weights {2, 0.5}.
// Unticked rows are skipped before their weight is parsed, so an unreadable weight there stops
// nothing.
std::optional<TPredictiveAnalysis::WeightedGrids> TPredictiveAnalysis::checkedGrids() {
    WeightedGrids checked;
    for (int row = 1; row <= vaSpread1->rows(); ++row) {
        if (!vaSpread1->isChecked(CheckColumn, row)) continue;
        const std::optional<double> weight = weighting() == potfunc::WeightingMode::User
                                                 ? platform::ui::parseUserNumber(vaSpread1->text(WeightColumn, row))
                                                 : 1.0;
        // Tests whether a number could be read, not whether it is zero: a weight of 0 passes.
        if (!weight) {
            vaSpread1->setActiveCell(WeightColumn, row);
            refuse("A weight must be a number", vaSpread1);
            return {};
        }
        checked.grids.push_back(listed_[row - 1]);
        checked.weights.push_back(*weight);
    }
    return checked;
}

void TPredictiveAnalysis::Button1Click() {
    std::optional<WeightedGrids> input = checkedGrids();
    if (!input) return;
    const std::optional<std::string> output = outputName(Edit2);
    if (!output) return;
    const std::string name = toUtf8(ComboBox1->currentText());
    const HostTable table(name);
    const std::optional<InputTable> teaching =
        PrepareInputTable(name, {.value = platform::columnNamed(toUtf8(ComboBox2->currentText()))});
    // Resetting the modal result keeps the form open, so that the user can choose another table or
    // column.
    if (!teaching) return setModalResult(ModalResult::None);
    // The engine receives this buffer as a bare pointer without a length, so its size has to be
    // settled here: the row count plus 2, which is 12 elements for a table of 10 rows.
    std::vector<double> classErrors(table.integer(TableInfo::RowCount) + 2);
    const auto extent = extentAround<potfunc::CommonExtent>(input->grids);

    const EngineLibrary engine("luPotFunc.DLL");
    auto* classify = engine.find<decltype(potfunc::luPotentialFunctionsGRD)>("luPotentialFunctionsGRD");
    if (!classify) return;
    // The flag outlives the form. Without this reset, a cancel in an earlier run would stop the
    // next one at its first progress report.
    wasCancelled = false;
    const RunOutcome outcome = runEngine("Analysing Grids", [&] {
        const LuErrorCode status =
            classify(static_cast<int>(input->grids.size()), input->grids.data(), teaching->path.c_str(),
                     teaching->columns.value, input->weights.data(), degreeCount, &extent, 0,
                     static_cast<int>(weighting()), output->c_str(), classErrors.data(), reportProgress);
        // A cancel that reportProgress has noted takes precedence over whatever status the engine
        // returned.
        return wasCancelled ? gridfile::status::cancelled : status;
    });
    finishRun(outcome, *output);
}

}  // namespace gridman

LU_EXPORT void callPA() {
    using namespace gridman;
    runEntry("Error in General Predictive Analysis Tool: ", [] {
        if (!hasContinuousGrid()) return;
        TPredictiveAnalysis form;
        // The table box is filled by the constructor, so the form must exist before its count can
        // tell whether there is anything to teach from.
        if (form.ComboBox1->count() == 0) return notice("There are no valid region tables open");
        runGuarded("Error in Show Predictive Analysis Tool: ", [&] { form.showModal(); });
    });
}
