#include "viewer/windows/close_grids_dialog.h"

#include "platform/ui/app.h"
#include "platform/ui/layout.h"

namespace viewer {

using namespace platform::ui;

CTsCloseGridsDlg::CTsCloseGridsDlg(CTsDoc& document) : Form("Close Grids"), document_(document) {
    setContent(column({grow(captioned("&Grids to close:", GridList)), buttonRow({OkButton, CancelButton})}), {340, 0});
    bindOk(OkButton, [this] { OnOK(); });
    bindCancel(CancelButton);
    on(GridList, &QListWidget::itemSelectionChanged,
       [this] { OkButton->setEnabled(!GridList->selectedItems().isEmpty()); });
    OnInitDialog();
}

void CTsCloseGridsDlg::OnInitDialog() {
    GridList->setSelectionMode(QAbstractItemView::ExtendedSelection);
    for (int index = 1; const CTsGrid* grid = document_.scene.GetGrid(index); ++index) {
        auto* item = new QListWidgetItem(toQt(grid->GetFileTitle()), GridList);
        item->setToolTip(toQt(grid->GridFileName));
    }
    OkButton->setEnabled(false);
    GridList->setFocus();
}

void CTsCloseGridsDlg::OnOK() {
    std::vector<int> indexes;
    for (const QListWidgetItem* item : GridList->selectedItems()) indexes.push_back(GridList->row(item) + 1);
    document_.closeGrids(indexes);
}

}  // namespace viewer
