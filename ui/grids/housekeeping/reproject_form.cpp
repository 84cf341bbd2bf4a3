#include "ui/grids/housekeeping/reproject_form.h"

#include <algorithm>

#include "platform/ui/app.h"
#include "platform/ui/number_text.h"
#include "ui/frame/forms/place_label.h"
#include "ui/frame/session/engines.h"
#include "ui/frame/session/gate_grid.h"
#include "ui/frame/session/preferences.h"
#include "ui/frame/session/unit_list.h"

namespace gridman {
namespace {

using platform::ui::fromAnsi;

constexpr int helpTopic = 7262;

QString nameOf(GridUnitCode code) {
    if (code == GridUnitCode::SurveyFeet) return TranslateText("Survey Feet");
    return code == GridUnitCode::Unknown ? TranslateText("Unavailable") : UnitNameFromCode(code);
}

}  // namespace

TReproject::TReproject(GridHeader* gateGrid)
    : ToolForm("Reproject Grid", helpTopic), source_(ComboBox1, Panel6, GridKinds::Both, gateGrid) {
    layOut();
    source_.requireFor({Button5, Button2});
    DoubleEdit1->OnMinVoid = [this] {
        plainNotice(TranslateText("Cell Size must be greater than ") + cellSizeText(DoubleEdit1->MinValue()));
    };
    DoubleEdit1->OnMaxVoid = [this] {
        plainNotice(TranslateText("Cell Size must be less than ") + cellSizeText(DoubleEdit1->MaxValue()));
    };
    on(ComboBox1, &QComboBox::currentIndexChanged, [this] { ComboBox1Change(); });
    bind(Button5, [this] { Button5Click(); });
    bindBrowse(Button4, Edit3);
    bindOk(Button2, [this] { Button2Click(); });
    bindCancel(Button3);
}

void TReproject::layOut() {
    Panel14->setMinimumWidth(300);
    Panel1->setTextFormat(Qt::PlainText);
    QGroupBox* before = group("Now", fields({
                                         {"Old projection:", Panel5},
                                         {"Old cell size:", row({Panel3, Panel1, stretch()})},
                                     }));
    QGroupBox* after = group("Afterwards", fields({
                                               {"New projection:  ", Panel14, Button5},
                                               {"New &cell size:", DoubleEdit1, Panel2},
                                               {"Suggested range:", Panel4},
                                               {"Dimensions:", Panel12},
                                               {"File size:", Panel11},
                                           }));
    setContent(column({
                   fields({{"&Grid:", source_.field()}}),
                   before,
                   after,
                   fields({{"File &name:", Edit3, Button4}}),
                   buttonRow({Button2, Button3}),
               }),
               {467, 255});
}

void TReproject::FormShow() {
    DoubleEdit1->setDigits(DecimalPlaces);
    RefreshGridInfo();
    (source_.isGateMode() ? static_cast<QWidget*>(Button5) : ComboBox1)->setFocus();
}

void TReproject::ComboBox1Change() {
    RefreshGridInfo();
}

void TReproject::RefreshGridInfo() {
    target_.reset();
    cellSize_.dimensionsFor = nullptr;
    Panel14->setText(TranslateText("Choose a Projection!"));
    for (ValueLabel* ofTarget : {Panel4, Panel11, Panel12}) ofTarget->clear();
    Panel2->clear();
    DoubleEdit1->SetValueUnchecked(0);
    DoubleEdit1->setEnabled(false);
    const GridHeader* SourceGrid = source_.grid();
    if (!SourceGrid) return;

    Panel5->setText(fromAnsi(SourceGrid->coordSysName));
    showPlace(Panel3, SourceGrid->cellSize, SourceGrid->coordinateUnit());
    Panel1->setText(fromAnsi(SourceGrid->unitsName));
    Edit3->setText(source_.proposedName("_Reproject.tab"));
}

void TReproject::Button5Click() {
    if (chooser_.showModal() != ModalResult::Ok) return;
    Target target{chooser_.CoordSysClause, {}};
    const RunOutcome outcome = runEngine("Solving Projection Parameters", [&] {
        return EngineBindings.luCheckReprojectParameters(source_.grid(), target.NewCoordSys.c_str(),
                                                         &target.parameters);
    });
    if (outcome != RunOutcome::Done) return;
    showTarget(target);
    plainNotice(TranslateText("For optimal precision your cell size should ") + '\n' +
                TranslateText("range between a minium of: ") + cellSizeText(target.parameters.smallestCellSize) + '\n' +
                TranslateText("and a maximum of: ") + cellSizeText(target.parameters.largestCellSize));
}

void TReproject::showTarget(const Target& target) {
    const double smallest = target.parameters.smallestCellSize;
    const double largest = target.parameters.largestCellSize;
    const GridUnitCode unit = unitOfCoordSys(target.NewCoordSys);
    target_ = target;
    cellSize_.bytesPerCell = source_.grid()->bytesPerCell;
    cellSize_.dimensionsFor = [extent = target.parameters](double cellSize) {
        return GridDimensions::within(extent.xmax - extent.xmin, extent.ymax - extent.ymin, cellSize);
    };
    Panel14->setText(chooser_.ProjectionName);
    Panel2->setText(nameOf(unit));
    DoubleEdit1->setDigits(std::max(decimalsFor(smallest), placeDecimals(unit)));
    Panel4->setText(cellSizeText(smallest) + " to " + cellSizeText(largest));
    DoubleEdit1->setMinimum(smallest / 2);
    DoubleEdit1->setMaximum(largest * 2);
    DoubleEdit1->setEnabled(true);
    DoubleEdit1->setValue(largest);
}

QString TReproject::cellSizeText(double cellSize) const {
    return platform::ui::groupedText(cellSize, DoubleEdit1->Digits());
}

void TReproject::Button2Click() {
    if (!target_) return refuse("Please choose a new projection!", Button5);
    GridHeader* SourceGrid = source_.grid();
    const std::string clause = target_->NewCoordSys;
    if (clause == SourceGrid->coordSys || EngineBindings.luDoCoordSysMatch(SourceGrid->coordSys, clause.c_str()) != 0) {
        return refuse("Please select a different projection!", Button5);
    }
    const std::optional<std::string> output = outputName(Edit3);
    if (!output) return;
    const RunOutcome outcome = runEngine("Reprojecting Grid", [&] {
        return EngineBindings.luReprojectGrid(SourceGrid, output->c_str(), clause.c_str(), DoubleEdit1->Value(),
                                              luUpdateProgress);
    });
    finishRun(outcome, *output);
}

}  // namespace gridman

LU_EXPORT void callReprojectGateMode(const char* path) {
    gridman::runGateEntry(path, [](gridfile::GridHeader& grid) { gridman::TReproject(&grid).showModal(); });
}
