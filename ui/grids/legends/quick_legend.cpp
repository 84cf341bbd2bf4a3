#include "ui/grids/legends/quick_legend.h"

#include "platform/ui/app.h"
#include "ui/frame/controls/empty_hint.h"
#include "ui/frame/forms/grid_list.h"
#include "ui/frame/host/host_commands.h"
#include "ui/frame/session/session.h"
#include "ui/grids/legends/grid_colouring.h"
#include "ui/grids/legends/legend_subject.h"

namespace gridman {
namespace {

constexpr int helpTopic = 42000;
constexpr platform::ui::PlaceNames placeNames{"GLT", "GLL", "GLW", "GLH"};
constexpr QSize smallestSize(140, 200);

/// `command` is "Show" or "Hide".
void offerTo(const std::string& command) {
    nameMenuItem(HostMenuItem::GridLegend, command + R"( Gri&d Legend\tCtrl+L/W^L/XCtrl+l)");
}

QString noteOn(const GridHeader& grid) {
    if (grid.isClassified()) return platform::ui::fromAnsi(grid.description);
    const QString unit = unitNameOf(grid);
    const bool isUsersOwn = grid.surface->valueKind == gridfile::GridUnitCode::UserDefined;
    return unit.isEmpty() ? unit : TranslateText(isUsersOwn ? "Units: User Defined - " : "Units: ") + unit;
}

}  // namespace

WindowSlot<TquickLegend> quickLegendWindow(WindowRole::Standing);

TquickLegend::TquickLegend(ClassEditor editClasses)
    : ToolForm("Grid Legends", helpTopic), editClasses_(std::move(editClasses)) {
    hintWhileEmpty(TreeView1, "No grid is open.");
    setContent(column({grow(TreeView1), Panel1, row({grow(ComboBox1), Button1})}), smallestSize);
    layout()->setContentsMargins(6, 6, 6, 6);
    Button1->setFixedWidth(32);
    Button1->setToolTip("Edits the colours of this grid");
    ComboBox1->setMinimumWidth(80);
    resize(220, 260);
    restorePlace(placeNames);
    listGrids(nullptr);

    OpenGrids* grids = &openGrids();
    const auto keepChoice = [this] { listGrids(selectedGrid(ComboBox1)); };
    on(grids, &OpenGrids::added, keepChoice);
    on(grids, &OpenGrids::moved, keepChoice);
    on(grids, &OpenGrids::labelsChanged, keepChoice);
    on(grids, &OpenGrids::removed, [this] {
        listGrids(CurrentGrid());
        if (openGrids().count() == 0) hide();
    });
    on(grids, &OpenGrids::changed, [this] { ComboBox1Click(); });
    on(ComboBox1, &QComboBox::activated, [this] { ComboBox1Click(); });
    bind(Button1, [this] { Button1Click(); });
}

void TquickLegend::listGrids(const GridHeader* chosen) {
    FillGridComboBox(ComboBox1, GridKinds::Both);
    if (!selectGrid(ComboBox1, chosen)) ComboBox1->setCurrentIndex(0);
    ComboBox1->setEnabled(ComboBox1->count() > 0);
    ComboBox1Click();
}

void TquickLegend::FormShow() {
    offerTo("Hide");
    listGrids(CurrentGrid());
    fillTree();
    TreeView1->setFocus();
}

void TquickLegend::FormHide() {
    offerTo("Show");
    savePlace(placeNames);
}

void TquickLegend::ComboBox1Click() {
    const GridHeader* grid = selectedGrid(ComboBox1);
    Button1->setEnabled(grid && (grid->isContinuous() || editClasses_));
    // A grid may have thousands of classes, which nobody is to wait for while the window is hidden.
    isVisible() ? fillTree() : TreeView1->clear();
}

void TquickLegend::fillTree() {
    const GridHeader* grid = selectedGrid(ComboBox1);
    grid ? showLegend(*TreeView1, *grid) : TreeView1->clear();
    Panel1->setText(grid ? noteOn(*grid) : QString());
}

void TquickLegend::Button1Click() {
    GridHeader* grid = selectedGrid(ComboBox1);
    if (grid) grid->isContinuous() ? colourGradient(*grid) : editClasses_(*grid);
}

}  // namespace gridman

/// Shows the Grid Legends window, or hides it when it shows.
LU_EXPORT void callQuickLegend() {
    using namespace gridman;
    runEntry("Error in Quick Legend: ", [] {
        TquickLegend& window = *quickLegendWindow.get();
        window.isVisible() ? window.hide() : window.showModeless();
    });
}
