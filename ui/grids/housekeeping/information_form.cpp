#include "ui/grids/housekeeping/information_form.h"

#include "platform/ui/app.h"
#include "ui/frame/session/gate_grid.h"
#include "ui/frame/session/session.h"

namespace gridman {
namespace {

constexpr int helpTopic = 12005;

}  // namespace

TGridInformation::TGridInformation(GridHeader& InfoGrid) : ToolForm("Grid Information", helpTopic) {
    setContent(column({fields({{"Grid:", GridName}}), grow(PageControl1), buttonRow({Button1})}));
    GridName->setText(platform::ui::toQt(InfoGrid.gridPath));
    PageControl1->showGrid(&InfoGrid);

    // The metadata are the host's, which need not have this grid open.
    PageControl1->removeTab(PageControl1->indexOf(PageControl1->TabSheet4));
    if (InfoGrid.isClassified()) PageControl1->removeTab(PageControl1->indexOf(PageControl1->TabSheet3));
    delete PageControl1->TabSheet3->layout()->replaceWidget(PageControl1->CheckBox1, NodeNote);
    PageControl1->CheckBox1->hide();
    NodeNote->setVisible(InfoGrid.isContinuous() && InfoGrid.hasFlag(gridfile::gridFlag::cellValue));
    bindDefault(Button1, ModalResult::Cancel);
}

}  // namespace gridman

LU_EXPORT void callGridInformation(const char* path) {
    using namespace gridman;
    runGateEntry(path, [](GridHeader& grid) {
        runGuarded("Error in Show Information: ", [&grid] { TGridInformation(grid).showModal(); });
    });
}
