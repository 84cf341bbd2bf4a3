#include "ui/analysis/calculator/variable_list.h"

#include <QHeaderView>
#include <algorithm>

#include "platform/ui/app.h"
#include "platform/ui/number_text.h"
#include "ui/analysis/calculator/variable_form.h"
#include "ui/analysis/expression/expression_text.h"
#include "ui/frame/session/dictionary.h"
#include "ui/frame/session/open_grids.h"

namespace gridman {
namespace {

constexpr const char* aliasIsTaken = "There is already a variable with the same name";

bool isValidAlias(const QString& alias) {
    if (alias.isEmpty()) return false;
    if (IvBinaryDictionary1.isFarEastern()) return true;
    const auto mayStand = [](QChar c) { return c.unicode() < 128 && (c.isLetterOrNumber() || c == '_'); };
    return !alias.front().isDigit() && std::ranges::all_of(alias, mayStand);
}

QString quoted(const QString& alias) {
    return '"' + alias + '"';
}

}  // namespace

VariableList::VariableList(QWidget* parent) : QTreeWidget(parent) {
    setHeaderLabels({TranslateText("Grid/Value"), TranslateText("Type"), TranslateText("Alias Name")});
    setRootIsDecorated(false);
    setAllColumnsShowFocus(true);
    setTextElideMode(Qt::ElideMiddle);
    header()->setStretchLastSection(false);
    header()->setSectionResizeMode(QHeaderView::ResizeToContents);
    header()->setSectionResizeMode(0, QHeaderView::Stretch);
}

int VariableList::selectedRow() const {
    return indexOfTopLevelItem(selectedItems().value(0));
}

const CalculatorVariable* VariableList::selected() const {
    return selectedRow() >= 0 ? &variables_.at(selectedRow()) : nullptr;
}

void VariableList::listOpenGrids() {
    variables_.clear();
    for (const GridHeader* grid : openGrids().all()) {
        if (!grid->isContinuous()) continue;
        variables_.push_back({"Grid" + QString::number(variables_.size() + 1), gridFileName(*grid), grid->tablePath});
    }
    showRows(0);
}

void VariableList::addNumber() {
    TVarEdit editor({});
    if (editor.showModal() != ModalResult::Ok) return;
    const CalculatorVariable added = editor.variable();
    if (isTaken(added.alias)) return notice(aliasIsTaken);
    if (!isValidAlias(added.alias))
        return plainNotice(quoted(added.alias) + ' ' + TranslateText("is an invalid alias."));
    variables_.push_back(added);
    showRows(static_cast<int>(variables_.size()) - 1);
}

void VariableList::modifySelected() {
    const int row = selectedRow();
    if (row < 0) return;
    TVarEdit editor(variables_[row]);
    if (editor.showModal() != ModalResult::Ok) return;
    const CalculatorVariable modified = editor.variable();
    if (!isValidAlias(modified.alias)) throw EBadName(quoted(modified.alias) + TranslateText(" is a bad name"));
    if (isTaken(modified.alias, row)) return notice(aliasIsTaken);
    variables_[row] = modified;
    showRows(row);
}

void VariableList::deleteSelected() {
    const int row = selectedRow();
    if (row < 0) return;
    variables_.erase(variables_.begin() + row);
    showRows(std::min(row, static_cast<int>(variables_.size()) - 1));
}

bool VariableList::isTaken(const QString& alias, int butForRow) const {
    for (int row = 0; row < std::ssize(variables_); ++row) {
        if (row != butForRow && upperCaseName(variables_[row].alias) == upperCaseName(alias)) return true;
    }
    return false;
}

void VariableList::showRows(int rowToSelect) {
    {
        const QSignalBlocker untilRowsAndVariablesAgree(this);
        clear();
        for (const CalculatorVariable& variable : variables_) {
            auto* item = new QTreeWidgetItem(this, {variable.caption, variable.typeName(), variable.alias});
            item->setToolTip(0, variable.isGrid() ? platform::ui::toQt(variable.tablePath)
                                                  : platform::ui::exactText(variable.value));
        }
        setCurrentItem(topLevelItem(rowToSelect));
    }
    Q_EMIT variablesChanged();
}

}  // namespace gridman
