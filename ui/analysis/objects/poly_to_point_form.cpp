#include "ui/analysis/objects/poly_to_point_form.h"

#include "platform/path.h"
#include "platform/ui/app.h"
#include "ui/analysis/objects/source_table.h"
#include "ui/frame/controls/name_list.h"
#include "ui/frame/forms/input_table.h"
#include "ui/frame/forms/output_name.h"
#include "ui/frame/forms/table_list.h"
#include "ui/frame/host/host_table.h"
#include "ui/frame/session/engines.h"
#include "ui/frame/session/session.h"
#include "ui/frame/session/unit_list.h"

namespace gridman {
namespace {

using platform::ui::toQt;

constexpr int helpTopic = 5488;

QString fullUnitName(std::string_view abbreviation) {
    const GridUnitCode code = gridfile::unitOfClauseName(abbreviation);
    if (code == GridUnitCode::SurveyFeet) return TranslateText("U.S. Survey Feet");
    return code == GridUnitCode::Unknown ? TranslateText("Unavailable") : UnitNameFromCode(code);
}

/// How many objects of each kind the engine has taken, and how many points it made of them.
struct ObjectCounts {
    std::int32_t points = 0;
    std::int32_t lines = 0;
    std::int32_t polylines = 0;
    std::int32_t regions = 0;
    std::int32_t pointsCreated = 0;

    QString text() const {
        const auto line = [](const char* caption, int count) -> QString {
            return '\n' + TranslateText(caption) + QString::number(count);
        };
        return TranslateText("Objects Processed: ") + line("Points:    ", points) + line("Lines:     ", lines) +
               line("Polylines: ", polylines) + line("Regions:   ", regions) +
               line("Total Points Created: ", pointsCreated);
    }
};

}  // namespace

Tpoly2point::Tpoly2point(const QStringList& tables) : ToolForm("Poly-to-Point", helpTopic) {
    CheckBox1->setChecked(true);
    RadioButton1->setChecked(true);
    layOut();
    setItems(*ListBox1, tables, proposedTable(tables, ObjectKind::Any));
    on(ListBox1, &QListWidget::currentRowChanged, [this] { ListBox1Click(); });
    bindBrowse(Button4, Edit1);
    bindOk(Button1, [this] { Button1Click(); });
    bindCancel(Button2);
    ListBox1Click();
    Panel1->setText(fullUnitName(coordinateUnitOf(HostTable(tableName()))));
}

void Tpoly2point::layOut() {
    ListBox1->setMinimumHeight(90);
    QGroupBox* kinds = group("Extract from", column({CheckBox3, CheckBox4, CheckBox1, CheckBox2}));
    setContent(column({
                   grow(captioned("Select &table:", grow(ListBox1))),
                   row({grow(kinds, 2), grow(spacingGroup(RadioButton1, RadioButton2, DoubleEdit1, Panel1), 3)}),
                   fields({{"&File name:", Edit1, Button4}}),
                   buttonRow({Button1, Button2}),
               }),
               {520, 0});
}

std::string Tpoly2point::tableName() const {
    return platform::ui::toUtf8(chosenIn(*ListBox1));
}

void Tpoly2point::ListBox1Click() {
    if (tableName().empty()) return;
    const HostTable table(tableName());
    Edit1->setText(toQt(freeOutputName(platform::folderOf(table.text(TableInfo::Path)) + tableName() + "_ptp.tab")));
    Panel1->setText(toQt(coordinateUnitOf(table)));
}

void Tpoly2point::Button1Click() {
    if (!CheckBox1->isChecked() && !CheckBox2->isChecked() && !CheckBox3->isChecked()) {
        return refuse("Select Object Type to Extract Points From.", CheckBox1);
    }
    if (tableName().empty()) return refuse("Please select a table", ListBox1);
    const std::optional<InputTable> input = prepareWholeTable(tableName());
    if (!input) return setModalResult(ModalResult::None);
    const std::optional<std::string> output = outputTable(Edit1);
    if (!output) return;

    ObjectCounts counts;
    const spatial::Poly2PntParams parameters{
        .inputPath = input->path.c_str(),
        .outputPath = output->c_str(),
        .maximumDistance = DoubleEdit1->Value(),
        .useMaximumDistance = engineFlag(RadioButton2->isChecked()),
        .usePolylines = engineFlag(CheckBox1->isChecked()),
        .useRegions = engineFlag(CheckBox2->isChecked()),
        .usePoints = engineFlag(CheckBox3->isChecked()),
        .useLines = engineFlag(CheckBox4->isChecked()),
        .pointCount = &counts.points,
        .regionCount = &counts.regions,
        .polylineCount = &counts.polylines,
        .lineCount = &counts.lines,
        .totalPointCount = &counts.pointsCreated,
        .progress = luUpdateProgress,
    };
    const RunOutcome outcome =
        runEngine("Extracting Points", [&] { return EngineBindings.luPoly2PntVarA(parameters); });
    finishRun(outcome, *output);
    if (outcome == RunOutcome::Done) plainNotice(counts.text());
}

}  // namespace gridman

LU_EXPORT void callpoly2point() {
    using namespace gridman;
    runEntry("Error in Poly-to-Point: ", [] {
        const QStringList tables =
            sourceTables({TableKind::Base, TableKind::Linked}, "Open a table of lines or regions first.");
        if (!tables.isEmpty()) Tpoly2point(tables).showModal();
    });
}
