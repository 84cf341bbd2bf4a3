/*
 * Leads from the choice of a table and a column to a view of the variogram. The entry fills the
 * table list first and shows the form if that list has an item; a change of table refills the
 * columns. OK reads the points, computes the variogram in a second form and shows that one in
 * place of this. Input that cannot be used leaves this form open.
 */
#include "ui/interpolation/variogram/point_variogram_analysis_form.h"

#include "platform/named_column.h"
#include "ui/frame/controls/name_list.h"
#include "ui/frame/forms/table_list.h"
#include "ui/frame/host/host_table.h"
#include "ui/frame/session/session.h"
#include "ui/interpolation/point_input.h"
#include "ui/interpolation/point_table_page.h"
#include "ui/interpolation/variogram/variogram_form.h"

namespace gridman {
namespace {

using platform::ui::toUtf8;

constexpr int helpTopic = 51;
constexpr int lagsPerDiagonal = 250;

}  // namespace

TpointVariogramAnalysis::TpointVariogramAnalysis() : ToolForm("Semi-Variogram Analysis", helpTopic) {
    setContent(column({
        heading("Semi-Variogram Analysis", "Shows how the values of a column differ with distance and direction."),
        grow(row({grow(captioned("Select &table to grid:", grow(ListBox1))),
                  grow(column({grow(captioned("Select &column:", grow(ListBox2))), textColumns_}))})),
        missing_,
        CheckBox1,
        buttonRow({Button4, Button3}),
    }));
    on(ListBox1, &QListWidget::currentRowChanged, [this] { ListBox1Click(); });
    bindOk(Button4, [this] { Button4Click(); });
    bindCancel(Button3);
}

void TpointVariogramAnalysis::FormShow() {
    setWindowTitle(TranslateText("Select Table and Column"));
    ListBox1->setFocus();
    FillTableList();
}

void TpointVariogramAnalysis::FillTableList() {
    QStringList tables = tableNames();
    // "Selection" stays in the list by its name, without the host being asked whether it is
    // mappable.
    tables.removeIf(
        [](const QString& name) { return name != "Selection" && !HostTable(toUtf8(name)).is(TableInfo::IsMappable); });
    setItems(*ListBox1, tables, proposedTable(tables, ObjectKind::Points));
    showMissing(*missing_, tables);
    // Qt sends no signal when the current row stays the same, so the columns are filled by a
    // direct call.
    ListBox1Click();
    if (tables.isEmpty()) tellNoTables();
}

void TpointVariogramAnalysis::ListBox1Click() {
    showTextColumns(*textColumns_, chosenIn(*ListBox1));
    offerValueColumns(*ListBox2, chosenIn(*ListBox1));
}

void TpointVariogramAnalysis::Button4Click() {
    const std::string table = toUtf8(chosenIn(*ListBox1));
    const std::string valueColumn = toUtf8(valueColumnIn(*ListBox2));
    if (table.empty()) return refuse("Please select a table", ListBox1);
    if (valueColumn.empty()) return refuse("Please select a column", ListBox2);

    PointInput points;
    const PointChoice choice{
        .table = table,
        .valueColumn = platform::columnNamed(valueColumn),
        .ignoresZero = CheckBox1->isChecked(),
    };
    // The result None keeps the form open for another choice.
    if (!points.read(choice)) return setModalResult(ModalResult::None);

    TVariogramDisplay display;
    display.setViewOnly();
    display.setPoints(points.PointFileName(), points.PointHeader());
    // A diagonal of 2500 gives a lag distance of 10.
    display.setLagDistance(points.extents().diagonal() / lagsPerDiagonal);
    // Computed before this form is hidden, so that after a failure the user still has it in front.
    display.ComputeVariogram();
    if (!display.Computed) return setModalResult(ModalResult::None);
    hide();
    display.showModal(platform::ui::hostWindow());
}

}  // namespace gridman

LU_EXPORT void callsvariAnalysis() {
    gridman::runEntry({}, [] {
        gridman::TpointVariogramAnalysis form;
        form.FillTableList();
        // For an empty list FillTableList has already told the user why nothing opens.
        if (form.ListBox1->count() > 0) form.showModal();
    });
}
