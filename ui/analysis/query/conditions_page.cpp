#include <QHeaderView>
#include <algorithm>

#include "platform/ui/app.h"
#include "ui/analysis/query/condition_form.h"
#include "ui/analysis/query/query_form.h"
#include "ui/frame/controls/empty_hint.h"
#include "ui/frame/session/engine_bindings.h"
#include "ui/frame/session/gate_grid.h"

namespace gridman {
namespace {

using Connector = GridQuery::Connector;

constexpr int helpTopic = 9870;

/// The first column takes the room that the second leaves.
void setUpList(QTreeWidget& list, const QString& first, const QString& second) {
    list.setHeaderLabels({TranslateText(first), TranslateText(second)});
    list.setRootIsDecorated(false);
    list.setAllColumnsShowFocus(true);
    list.setContextMenuPolicy(Qt::ActionsContextMenu);
    list.header()->setSectionsMovable(false);
    list.header()->setStretchLastSection(false);
    list.header()->setSectionResizeMode(0, QHeaderView::Stretch);
    list.header()->setSectionResizeMode(1, QHeaderView::ResizeToContents);
}

bool isSameSystem(const char* first, const char* second) {
    return EngineBindings.luDoCoordSysMatch(first, second) != 0;
}

}  // namespace

QueryConditionsPage::QueryConditionsPage(TGridSelect& wizard)
    : WizardPage(wizard, "ConditionsPage", "Enter Query Conditions"), wizard_(wizard), query_(wizard.query) {
    platform::ui::setHelpTopic(this, helpTopic);
    layOut();
    listGrids();
    addMenus();
    form.bind(ExtentsButton, [this] { wizard_.ExtentsPage->openFrom(this); });
    form.on(GridList, &QTreeWidget::itemDoubleClicked, [this] { NewClick(); });
    form.on(ConditionList, &QTreeWidget::itemSelectionChanged, [this] { enableCommands(); });
    connect(ConditionList, &QTreeWidget::itemDoubleClicked, this,
            [this](QTreeWidgetItem*, int clicked) { (clicked == 0 ? EditButton : AndOrButton)->click(); });
    // The clauses point to the grids' records.
    form.on(&openGrids(), &OpenGrids::closing, [this] {
        grids_.clear();
        GridList->clear();
        ClearClick();
        open();
        form.setModalResult(ModalResult::Cancel);
    });
    showRows(0);
}

void QueryConditionsPage::layOut() {
    setUpList(*GridList, "Grid", "Type");
    GridList->setTextElideMode(Qt::ElideMiddle);
    GridList->setMinimumHeight(110);
    setUpList(*ConditionList, "Where", "And / Or");
    ConditionList->setSelectionMode(QAbstractItemView::ContiguousSelection);
    ConditionList->setWordWrap(true);
    hintWhileEmpty(ConditionList, TranslateText("Select a grid above and press New to enter a condition."));
    BracketButton->setToolTip("Puts brackets around the selected rows");
    setContent(
        "Build conditions on the open grids. AND and OR can only be mixed with brackets.",
        {
            grow(captioned("&Grids:", grow(row({grow(GridList), column({NewButton, InsertButton, stretch()})}))), 1),
            grow(captioned("Con&ditions:",
                           grow(row({grow(ConditionList), column({EditButton, RemoveButton, ClearButton, BracketButton,
                                                                  AndOrButton, stretch()})}))),
                 2),
            fields({{"Projection:", ProjectionLabel}}),
        },
        buttonRow({NextButton, cancelButton()}, {ExtentsButton, VerifyButton}));
    const int buttonWidth = BracketButton->sizeHint().width();
    for (QPushButton* beside : {NewButton, EditButton}) beside->setMinimumWidth(buttonWidth);
}

void QueryConditionsPage::listGrids() {
    grids_ = openGrids().all();
    for (const GridHeader* grid : grids_) {
        auto* item = new QTreeWidgetItem(GridList, {gridFileName(*grid), grid->isClassified() ? "GRC" : "GRD"});
        item->setToolTip(0, platform::ui::toQt(grid->gridPath));
    }
    GridList->setCurrentItem(GridList->topLevelItem(0));
}

void QueryConditionsPage::addMenus() {
    addMenuItem(GridList, "New Clause", NewButton);
    addMenuItem(GridList, "Insert Clause", InsertButton);
    addMenuItem(ConditionList, "Edit Clause", EditButton);
    addMenuItem(ConditionList, "Remove Clause", RemoveButton)->setShortcut(QKeySequence::Delete);
    addMenuItem(ConditionList, "Clear All", ClearButton);
    addMenuItem(ConditionList, BracketButton->text(), BracketButton);
    andOrItem_ = addMenuItem(ConditionList, {}, AndOrButton);
}

QAction* QueryConditionsPage::addMenuItem(QWidget* list, const QString& caption, QPushButton* twin) {
    QAction* item = list->addAction(TranslateText(caption));
    item->setShortcutContext(Qt::WidgetShortcut);
    connect(item, &QAction::triggered, twin, &QPushButton::click);
    menuItems_.emplace_back(item, twin);
    return item;
}

void QueryConditionsPage::NewClick() {
    addClause(query_.count());
}

void QueryConditionsPage::InsertClick() {
    addClause(selectedRows().at(0));
}

void QueryConditionsPage::addClause(int row) {
    const QList<QTreeWidgetItem*> chosen = GridList->selectedItems();
    if (chosen.size() != 1) return form.refuse("Please select a grid", GridList);
    TSelectCondition dialog(*grids_.at(GridList->indexOfTopLevelItem(chosen.front())));
    if (dialog.showModal() != ModalResult::Ok || grids_.empty()) return;
    const QueryClause clause = dialog.clause();
    if (!admit(clause.condition)) return;
    const std::vector<int> selected = selectedRows();
    const bool isAppended = row == query_.count();
    query_.insert(row, clause);
    showRows(isAppended && !selected.empty() ? selected.front() : row);
}

void QueryConditionsPage::EditClick() {
    const int edited = selectedRows().at(0);
    TSelectCondition dialog(query_.conditionOf(edited));
    if (dialog.showModal() != ModalResult::Ok || grids_.empty()) return;
    const QueryClause clause = dialog.clause();
    if (!admit(clause.condition)) return;
    query_.replace(edited, clause);
    showRows(edited);
}

bool QueryConditionsPage::admit(const GridQueryCondition& condition) {
    const GridHeader& grid = *condition.grid;
    if (condition.compareGrid && !isSameSystem(grid.coordSys, condition.compareGrid->coordSys)) {
        notice("Condition grids have different Coordsys, cannot add this condition");
        return false;
    }
    if (query_.empty()) {
        coordSys_ = grid.coordSys;
        ProjectionLabel->setText(platform::ui::toQt(coordinateSystemName(coordSys_)));
        wizard_.extent = QueryExtent::of(grid);
    } else if (isSameSystem(coordSys_.c_str(), grid.coordSys)) {
        wizard_.extent.include(QueryExtent::of(grid));
    } else {
        notice("Grid has a different Coordsys, cannot add this condition");
        return false;
    }
    return true;
}

void QueryConditionsPage::RemoveClick() {
    const int removed = selectedRows().at(0);
    query_.remove(removed);
    if (query_.empty()) return ClearClick();
    showRows(std::min(removed, query_.count() - 1));
}

void QueryConditionsPage::ClearClick() {
    query_.clear();
    coordSys_.clear();
    ProjectionLabel->clear();
    wizard_.extent = {};
    GridList->setFocus();
    showRows(0);
}

void QueryConditionsPage::BracketClick() {
    const std::vector<int> members = selectedRows();
    query_.bracket(members.at(0), static_cast<int>(members.size()));
    ConditionList->setFocus();
    showRows(members.front());
}

void QueryConditionsPage::AndOrClick() {
    const int toggled = selectedRows().at(0);
    query_.toggleConnector(toggled);
    showRows(toggled);
}

void QueryConditionsPage::VerifyClick() {
    if (wizard_.checkLogic()) notice("Syntax is correct.");
}

void QueryConditionsPage::NextClick() {
    if (query_.empty()) return form.refuse("There are no conditions entered", GridList);
    wizard_.OutputPage->open();
}

std::vector<int> QueryConditionsPage::selectedRows() const {
    std::vector<int> rows;
    for (const QModelIndex& index : ConditionList->selectionModel()->selectedRows()) rows.push_back(index.row());
    std::ranges::sort(rows);
    return rows;
}

void QueryConditionsPage::showRows(int selected) {
    {
        const QSignalBlocker quiet(ConditionList);
        ConditionList->clear();
        for (const GridQuery::Row& shown : query_.rows()) {
            auto* item = new QTreeWidgetItem(ConditionList, {shown.text, connectorText(shown.connector)});
            item->setToolTip(0, shown.text);
        }
        ConditionList->setCurrentItem(ConditionList->topLevelItem(selected), 0,
                                      QItemSelectionModel::ClearAndSelect | QItemSelectionModel::Rows);
    }
    enableCommands();
}

void QueryConditionsPage::enableCommands() {
    for (QPushButton* command : {ClearButton, ExtentsButton, VerifyButton, NextButton}) {
        command->setEnabled(!query_.empty());
    }
    ConditionList->setEnabled(!query_.empty());

    const std::vector<int> selected = selectedRows();
    const GridQuery::Row* only = selected.size() == 1 ? &query_.rows()[selected.front()] : nullptr;
    InsertButton->setEnabled(!selected.empty());
    RemoveButton->setEnabled(only != nullptr);
    EditButton->setEnabled(only && !only->isGroup());
    AndOrButton->setEnabled(only && only->connector != Connector::None);
    BracketButton->setEnabled(selected.size() > 1);
    andOrItem_->setText(TranslateText(only && only->connector == Connector::And ? "Change to OR" : "Change to AND"));
    for (const auto& [item, twin] : menuItems_) item->setEnabled(twin->isEnabled());
}

}  // namespace gridman
