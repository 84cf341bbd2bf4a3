#include "ui/grids/housekeeping/resizer_form.h"

#include "platform/ui/app.h"
#include "platform/ui/number_text.h"
#include "ui/frame/forms/field_limits.h"
#include "ui/frame/session/engines.h"
#include "ui/frame/session/gate_grid.h"
#include "ui/frame/session/session.h"

namespace gridman {
namespace {

constexpr int helpTopic = 1620;

}  // namespace

TResizerForm::TResizerForm(GridHeader* gateGrid)
    : ToolForm("Resizer", helpTopic), source_(ComboBox1, Panel4, GridKinds::Both, gateGrid) {
    QGroupBox* before = group("Now", fields({
                                         {"Old cell size:", row({Panel6, Label6, stretch()})},
                                         {"Dimensions:", oldDimensions_},
                                         {"File size:", oldFileSize_},
                                     }));
    QGroupBox* after = group("Afterwards", fields({
                                               {"New &cell size:", DoubleEdit1, Label7},
                                               {"Dimensions:", Panel2},
                                               {"File size:", Panel3},
                                           }));
    setContent(column({
                   fields({{"&Grid:", source_.field()}}),
                   row({grow(before), grow(after)}),
                   fields({{"File &name:", Edit3, Button1}}),
                   buttonRow({Button6, Button5}),
               }),
               {540, 175});
    for (QLabel* units : {Label6, Label7}) units->setTextFormat(Qt::PlainText);
    refuseUpTo(DoubleEdit1, 0);
    source_.requireFor({DoubleEdit1, Button6});
    on(ComboBox1, &QComboBox::currentIndexChanged, [this] { ShowResizeGrid(); });
    bindBrowse(Button1, Edit3);
    bindOk(Button6, [this] { Button6Click(); });
    bindCancel(Button5);
}

void TResizerForm::FormShow() {
    ShowResizeGrid();
    (source_.isGateMode() ? static_cast<QWidget*>(DoubleEdit1) : ComboBox1)->setFocus(Qt::TabFocusReason);
}

void TResizerForm::ShowResizeGrid() {
    const GridHeader* SourceGrid = source_.grid();
    if (!SourceGrid) return;
    cellSize_.bytesPerCell = SourceGrid->bytesPerCell;
    cellSize_.spanExtent(SourceGrid->xmax - SourceGrid->xmin, SourceGrid->ymax - SourceGrid->ymin);
    cellSize_.propose(SourceGrid->cellSize);
    Panel6->setRounded(DoubleEdit1->text(), platform::ui::exactText(SourceGrid->cellSize));
    oldDimensions_->setText(Panel2->text());
    oldFileSize_->setText(Panel3->text());
    for (QLabel* units : {Label6, Label7}) units->setText(platform::ui::fromAnsi(SourceGrid->unitsName));
    Edit3->setText(source_.proposedName("_Resized.tab"));
}

void TResizerForm::Button6Click() {
    const std::optional<std::string> output = outputName(Edit3);
    if (!output) return;
    const double cellSize = DoubleEdit1->Value();
    const RunOutcome outcome = runEngine("Resizing Grids", [&] {
        return EngineBindings.luResizeGrid(source_.grid(), cellSize, output->c_str(), luUpdateProgress);
    });
    finishRun(outcome, *output);
}

}  // namespace gridman

LU_EXPORT void callResizeGateMode(const char* path) {
    using namespace gridman;
    runGateEntry(path, [](GridHeader& grid) {
        runGuarded("Error in Resize create ", [&grid] { TResizerForm(&grid).showModal(); });
    });
}
