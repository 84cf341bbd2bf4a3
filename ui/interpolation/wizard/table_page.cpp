#include "ui/interpolation/wizard/table_page.h"

#include "platform/ui/dialogs.h"
#include "ui/host/controls/name_list.h"
#include "ui/host/forms/table_list.h"
#include "ui/host/session/host_tables.h"
#include "ui/host/session/session.h"
#include "ui/interpolation/wizard/start_page.h"
#include "ui/interpolation/wizard/tin_grid_page.h"

namespace gridman {
namespace {

using platform::ui::toUtf8;

void setItems(QComboBox& combo, const QStringList& items, int preferred) {
    combo.clear();
    combo.addItems(items);
    combo.setCurrentIndex(preferred < items.size() ? preferred : 0);
}

}  // namespace

TablePage::TablePage(TInterpolateWizard& wizard)
    : WizardPage(wizard, "TabSheet2", "Select Table and Column"), wizard_(wizard) {
    layOut();
    form.on(ListBox1, &QListWidget::currentRowChanged, [this] { ListBox1Click(); });
}

void TablePage::layOut() {
    for (QListWidget* list : {ListBox1, ListBox2}) {
        list->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Ignored);
        list->setMinimumHeight(90);
    }
    QGroupBox* values = group("Values", fields({
                                            {"&Description:", Edit1},
                                            {"&Unit type:", ComboBox2},
                                            {"User d&efined type:", Edit2},
                                        }));
    QGroupBox* places = group("Table without map objects", fields({
                                                               {"&X column:", ComboBox3},
                                                               {"&Y column:", ComboBox4},
                                                               {row({grow(ProjectionName), Button27})},
                                                           }));
    setContent("Choose the table that holds the points, and the column with their values.",
               {
                   grow(row({grow(captioned("Select &table to grid:", grow(ListBox1))),
                             grow(captioned("Select &column:", grow(ListBox2)))})),
                   CheckBox1,
                   row({grow(values), grow(places)}),
               },
               buttonRow({Button5, Button4, cancelButton()}, {Button42, Button7}));
}

QString TablePage::tableName() const {
    return chosenIn(*ListBox1);
}

QString TablePage::columnName() const {
    return chosenIn(*ListBox2);
}

void TablePage::FillTableList() {
    unit_.choose(GridUnitCode::UserDefined);
    setItems(*ListBox1, tableNames());
    ListBox1Click();
    if (ListBox1->count() == 0 && hostTableCount() > 0) notice("No Valid Tables");
}

void TablePage::ListBox1Click() {
    const std::string table = toUtf8(tableName());
    const QStringList columns = table.empty() ? QStringList() : columnNames(table, numericColumns);
    setItems(*ListBox2, columns);
    setItems(*ComboBox3, columns, 1);
    setItems(*ComboBox4, columns, 2);
    const bool needsPlaces = !table.empty() && !HostTable(table).is(TableInfo::IsMappable);
    for (QWidget* field : QWidgetList{ComboBox3, ComboBox4, ProjectionName, Button27}) enableField(field, needsPlaces);
}

void TablePage::Button12Click() {
    Button7->setVisible(wizard_.MethodCode == InterpolationMethod::Triangulation);
    open();
}

void TablePage::Button42Click() {
    const std::optional<std::string> path = platform::ui::chooseFileToOpen({
        .title = TranslateText("open .TAB file"),
        .filter = TranslateText("Kestova Tables (*.tab)|*.tab"),
        .folder = LastOutputDirectory,
    });
    if (!path) return;
    const QString table = tableName();
    const QString column = columnName();
    HostDispatch.openTable(*path);
    FillTableList();
    choose(*ListBox1, table);
    choose(*ListBox2, column);
}

void TablePage::Button7Click() {
    wizard_.TabSheet7->openSavedNetwork();
}

void TablePage::Button27Click() {
    if (chooser_.showModal() == ModalResult::Ok) ProjectionName->setText(chooser_.ProjectionName);
}

void TablePage::Button5Click() {
    wizard_.TabSheet1->open();
}

void TablePage::Button4Click() {
    Edit1->setText(cutToBytes(Edit1->text(), mostBytesOfGridText));
    if (isComplete() && wizard_.points.read(choice())) wizard_.beginMethod();
}

bool TablePage::isComplete() {
    const auto refuse = [this](const char* message, QWidget* field) {
        form.refuse(message, field);
        return false;
    };
    if (tableName().isEmpty()) return refuse("Please select a table", Button42);
    if (columnName().isEmpty()) return refuse("Please select a column", ListBox1);
    if (!ComboBox3->isEnabled()) return true;
    if (chooser_.CoordSysClause.empty()) return refuse("Please select the Coordinate System", Button27);
    const QString x = ComboBox3->currentText();
    const QString y = ComboBox4->currentText();
    if (x == y || x == columnName() || y == columnName()) {
        return refuse("Data, X Coordinate and Y Coordinate must be different columns!", ListBox2);
    }
    return true;
}

PointChoice TablePage::choice() const {
    const HostTable table(toUtf8(tableName()));
    PointChoice chosen{
        .table = toUtf8(tableName()),
        .valueColumn = table.columnNumber(toUtf8(columnName())),
        .ignoresZero = CheckBox1->isChecked(),
        .description = Edit1->text(),
        .unitName = unit_.name(),
        .unitCode = unit_.code(),
    };
    if (ComboBox3->isEnabled()) {
        chosen.xColumn = table.columnNumber(toUtf8(ComboBox3->currentText()));
        chosen.yColumn = table.columnNumber(toUtf8(ComboBox4->currentText()));
        chosen.coordSys = chooser_.CoordSysClause;
    }
    return chosen;
}

}  // namespace gridman
