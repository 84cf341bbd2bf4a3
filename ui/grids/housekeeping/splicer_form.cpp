#include "ui/grids/housekeeping/splicer_form.h"

#include <QShortcut>
#include <algorithm>
#include <bit>

#include "platform/ui/app.h"
#include "platform/ui/drawn_icon.h"
#include "ui/frame/forms/grid_list.h"
#include "ui/frame/forms/output_name.h"
#include "ui/frame/forms/start_folder.h"
#include "ui/frame/session/engines.h"
#include "ui/frame/session/session.h"

namespace gridman {
namespace {

using platform::ui::toQt;

constexpr int helpTopic = 4971;

constexpr std::pair<const char*, spatial::SpliceMethod> overlapRules[] = {
    {"AVERAGE", spatial::SpliceMean},    {"AVERAGE of MIN & MAX", spatial::SpliceMidRange},
    {"MAXIMUM", spatial::SpliceMaximum}, {"MEDIAN ", spatial::SpliceMedian},
    {"MINIMUM", spatial::SpliceMinimum},
};

constexpr platform::ui::Drawing stamping{"M 7 12.5 2.5 12.5 2.5 2.5 12.5 2.5 12.5 7",
                                         "M 7.5 7.5 17.5 7.5 17.5 17.5 7.5 17.5 Z"};
constexpr platform::ui::Drawing merging{"M 7.5 12.5 2.5 12.5 2.5 2.5 12.5 2.5 12.5 7.5 17.5 7.5 17.5 17.5 7.5 17.5 Z",
                                        "M 7.5 7.5 12.5 7.5 12.5 12.5 7.5 12.5 Z M 7.5 12.5 12.5 7.5"};

/// An entry keeps its grid as a number, since a drag writes out all its data and cannot do so with a pointer.
GridHeader* gridOf(const QListWidgetItem* entry) {
    return std::bit_cast<GridHeader*>(entry->data(Qt::UserRole).value<quintptr>());
}

void addEntry(QListWidget& list, GridHeader* grid, const QString& text) {
    auto* entry = new QListWidgetItem(text);
    entry->setData(Qt::UserRole, QVariant::fromValue(std::bit_cast<quintptr>(grid)));
    entry->setToolTip(toQt(grid->gridPath));
    list.addItem(entry);
}

std::vector<GridHeader*> gridsOf(const QListWidget& list, bool onlySelected = false) {
    std::vector<GridHeader*> grids;
    for (int row = 0; row < list.count(); ++row) {
        if (!onlySelected || list.item(row)->isSelected()) grids.push_back(gridOf(list.item(row)));
    }
    return grids;
}

/// -1 for a grid that the list doesn't have.
int rowOf(const QListWidget& list, const GridHeader* grid) {
    int row = list.count() - 1;
    while (row >= 0 && gridOf(list.item(row)) != grid) --row;
    return row;
}

}  // namespace

TGridSplicerForm::TGridSplicerForm() : ToolForm("Grid Splicer", helpTopic) {
    layOut();
    for (const auto& [name, method] : overlapRules) ComboBox2->addItem(TranslateText(name), static_cast<int>(method));
    FillGridComboBox(ComboBox1, GridKinds::Both);
    setMode(Mode::Merge);

    on(ComboBox1, &QComboBox::currentIndexChanged, [this] { ComboBox1Change(); });
    on(ComboBox2, &QComboBox::currentIndexChanged, [this] { explainProcess(); });
    on(ListBox1, &QListWidget::doubleClicked, [this] { Button2Click(); });
    on(ListBox2, &QListWidget::doubleClicked, [this] { Button4Click(); });
    on(ListBox2, &QListWidget::currentRowChanged, [this] { updateButtons(); });
    on(ListBox2->model(), &QAbstractItemModel::rowsMoved, [this] { keepBaseGridFirst(); });
    for (const int step : {-1, 1}) {
        auto* keys = new QShortcut(Qt::ALT | (step < 0 ? Qt::Key_Up : Qt::Key_Down), ListBox2);
        keys->setContext(Qt::WidgetShortcut);
        on(keys, &QShortcut::activated,
           [this, step] { moveEntry(ListBox2->currentRow(), ListBox2->currentRow() + step); });
    }
    connect(&openGrids(), &OpenGrids::closing, this, &TGridSplicerForm::forget);
    bind(Button2, [this] { Button2Click(); });
    bind(Button3, [this] { Button3Click(); });
    bind(Button4, [this] { Button4Click(); });
    bind(Button5, [this] { Button5Click(); });
    bind(NTIBitBtn1, [this] { setMode(Mode::Stamp); });
    bind(NTIBitBtn2, [this] { setMode(Mode::Merge); });
    bindBrowse(ButtonBrowse, EditFilename);
    bindOk(ButtonOk, [this] { ButtonOkClick(); });
    bindCancel(ButtonCancel);
}

void TGridSplicerForm::layOut() {
    ListBox1->setSelectionMode(QAbstractItemView::ExtendedSelection);
    ListBox2->setDragDropMode(QAbstractItemView::InternalMove);
    ListBox2->setToolTip("Drag a grid, or press Alt+Up and Alt+Down, to change the order");
    for (QListWidget* list : {ListBox1, ListBox2}) {
        list->setTextElideMode(Qt::ElideMiddle);
        list->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    }
    for (const auto& [button, drawing] : {std::pair{NTIBitBtn1, stamping}, {NTIBitBtn2, merging}}) {
        button->setBitmap(platform::ui::drawnIcon(drawing).pixmap({30, 30}, devicePixelRatioF()));
        button->setGlyphLayout(TNTIBitBtn::GlyphLayout::Top);
    }
    Label5->setBuddy(ListBox2);
    Label1->setTextFormat(Qt::PlainText);
    Label1->setWordWrap(true);
    Label1->setAlignment(Qt::AlignTop);
    Label1->setMinimumHeight(2 * fontMetrics().lineSpacing());
    QBoxLayout* process = column({Label5, grow(ListBox2)});
    process->setSpacing(4);

    setContent(column({
                   fields({{"Begin splicing &with:", ComboBox1}, {"Projection:  ", panel14}}),
                   grow(row({grow(captioned("Spliceable &grids:", ListBox1)),
                             column({stretch(), Button2, Button3, Button4, Button5, stretch()}), grow(process)})),
                   group("Where grids overlap", row({NTIBitBtn1, NTIBitBtn2, grow(column({ComboBox2, Label1}))})),
                   fields({{"&File name:", EditFilename, ButtonBrowse}}),
                   buttonRow({ButtonOk, ButtonCancel}),
               }),
               {457, 431});
}

void TGridSplicerForm::FormShow() {
    ComboBox1Change();
    const GridHeader* BaseGrid = selectedGrid(ComboBox1);
    EditFilename->setText(toQt(freeOutputName(startFolder(BaseGrid ? BaseGrid->tablePath : "") + "SplicedGrid.tab")));
    ComboBox1->setFocus();
}

void TGridSplicerForm::ComboBox1Change() {
    const GridHeader* BaseGrid = selectedGrid(ComboBox1);
    panel14->setText(BaseGrid ? platform::ui::fromAnsi(BaseGrid->coordSysName) : QString());
    FillJoinableGrids();
    Button5Click();
}

void TGridSplicerForm::FillJoinableGrids() {
    ListBox1->clear();
    GridHeader* BaseGrid = selectedGrid(ComboBox1);
    if (!BaseGrid) return;
    for (GridHeader* grid : openGrids().all()) {
        if (EngineBindings.luAreGridsJoinable(BaseGrid, grid) == 0) addEntry(*ListBox1, grid, gridLabel(*grid));
    }
    ListBox1->setCurrentRow(0);
    NTIBitBtn2->setEnabled(BaseGrid->isContinuous());
    if (BaseGrid->isClassified()) setMode(Mode::Stamp);
}

void TGridSplicerForm::setMode(Mode mode) {
    NTIBitBtn1->setDown(mode == Mode::Stamp);
    NTIBitBtn2->setDown(mode == Mode::Merge);
    ComboBox2->setEnabled(mode == Mode::Merge);
    explainProcess();
}

void TGridSplicerForm::explainProcess() {
    const bool merges = NTIBitBtn2->Down();
    Label5->setText(TranslateText(merges ? "Merging &Process:" : "Stamping &Process:"));
    Label1->setText(
        merges ? TranslateText("Overlapping areas are calculated by ") + ComboBox2->currentText()
               : TranslateText("Top Grid is stamped onto the second, the result is stamped onto the third, etc.."));
}

void TGridSplicerForm::addToProcess(const std::vector<GridHeader*>& grids) {
    for (GridHeader* grid : grids) {
        if (rowOf(*ListBox2, grid) < 0) addEntry(*ListBox2, grid, gridFileName(*grid));
    }
    updateButtons();
}

void TGridSplicerForm::Button2Click() {
    addToProcess(gridsOf(*ListBox1, true));
}

void TGridSplicerForm::Button3Click() {
    addToProcess(gridsOf(*ListBox1));
}

void TGridSplicerForm::Button4Click() {
    if (ListBox2->currentRow() > 0) delete ListBox2->currentItem();
    updateButtons();
}

void TGridSplicerForm::Button5Click() {
    ListBox2->clear();
    if (GridHeader* BaseGrid = selectedGrid(ComboBox1)) {
        addEntry(*ListBox2, BaseGrid, ComboBox1->currentText());
        ListBox2->item(0)->setFlags(Qt::ItemIsEnabled | Qt::ItemIsSelectable);
    }
    updateButtons();
}

void TGridSplicerForm::moveEntry(int from, int to) {
    if (std::min(from, to) < 1 || to >= ListBox2->count()) return;
    ListBox2->model()->moveRow({}, from, {}, to > from ? to + 1 : to);
}

void TGridSplicerForm::keepBaseGridFirst() {
    const int row = rowOf(*ListBox2, selectedGrid(ComboBox1));
    if (row > 0) ListBox2->model()->moveRow({}, row, {}, 0);
}

void TGridSplicerForm::forget(const GridHeader* grid) {
    for (QListWidget* list : {ListBox1, ListBox2}) delete list->item(rowOf(*list, grid));
    updateButtons();
}

void TGridSplicerForm::updateButtons() {
    Button4->setEnabled(ListBox2->currentRow() > 0);
    Button5->setEnabled(ListBox2->count() > 1);
    ButtonOk->setEnabled(ListBox2->count() > 0);
}

void TGridSplicerForm::ButtonOkClick() {
    const std::optional<std::string> output = outputName(EditFilename);
    if (!output) return;
    const std::vector<GridHeader*> grids = gridsOf(*ListBox2);
    const int method = NTIBitBtn2->Down() ? ComboBox2->currentData().toInt() : static_cast<int>(spatial::SpliceStamp);
    const RunOutcome outcome = runEngine("Splicing Grids", [&] {
        return EngineBindings.luSpliceGrids(grids.data(), static_cast<std::int32_t>(grids.size()), method,
                                            output->c_str(), luUpdateProgress);
    });
    finishRun(outcome, *output);
}

}  // namespace gridman

/// Works on the open grids, whatever the path.
LU_EXPORT void callSpliceGateMode(const char* /*path*/) {
    using namespace gridman;
    runEntry("Error in Splice create ", [] {
        if (openGrids().count() == 0) return notice("No open grids to splice");
        TGridSplicerForm().showModal();
    });
}
