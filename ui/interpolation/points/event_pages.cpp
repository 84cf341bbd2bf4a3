#include "ui/interpolation/points/event_pages.h"

#include <utility>

#include "engines/estimators/node_layout.h"
#include "platform/path.h"
#include "ui/frame/forms/output_name.h"
#include "ui/frame/host/host_table.h"

namespace gridman {

EventTablePage::EventTablePage(WizardForm& form, const Wording& wording, Handler next)
    : PointTablePage(form, wording.name),
      IgnoreZero(control<QCheckBox>(wording.ignoreZeroName, "&Ignore records containing zero")),
      next_(std::move(next)) {
    for (QLineEdit* text : {Edit1, Edit2}) text->setMaxLength(mostBytesOfGridText);
    QGroupBox* values = group("Values", fields({
                                            {"Enter data &description: ", Edit1},
                                            {"&Unit type:", ComboBox2},
                                            {"Enter user d&efined type: ", Edit2},
                                        }));
    setContent(wording.explanation, {lists("Select &table to grid:", wording.columnCaption), IgnoreZero, values},
               buttonRow({Button4, cancelButton()}));
}

void EventTablePage::FillTableList(const QStringList& tables) {
    offerTables(tables, "Count Points Only");
}

void EventTablePage::Button4Click() {
    Edit1->setText(cutToBytes(Edit1->text().trimmed(), mostBytesOfGridText));
    if (isComplete() && points.read(choice())) next_();
}

PointChoice EventTablePage::choice() const {
    PointChoice chosen = PointTablePage::choice();
    chosen.ignoresZero = IgnoreZero->isChecked();
    chosen.description = Edit1->text();
    chosen.unitName = unit_.name();
    chosen.unitCode = unit_.code();
    return chosen;
}

EventGridPage::EventGridPage(WizardForm& form, const char* name, QString caption, const EventTablePage& events)
    : GridSettingsPage(form, name, std::move(caption)), events(events) {
    refuseUpTo(DoubleEdit29, 0, "Search radius must be greater than 0");
}

void EventGridPage::setDefaults() {
    proposeCellSize(data().diagonal() / 300, "Cell size");
    const InputTable& source = events.points.source();
    const std::string stem =
        source.copy ? events.points.outputFolder() + "Selection" : platform::replaceExtension(source.path, "");
    Edit5->setText(platform::ui::toQt(freeOutputName(stem + "_Density.tab")));
}

GridDimensions EventGridPage::dimensions(double cellSize) const {
    const estimators::NodeLayout nodes = estimators::kernelLayout(data().box, cellSize);
    return GridDimensions::of(nodes.columns, nodes.rows);
}

QStringList eventTableNames(const TableFilter& filter) {
    const QStringList tables = tableNames(filter);
    if (tables.isEmpty()) tellNoTables();
    return tables;
}

}  // namespace gridman
