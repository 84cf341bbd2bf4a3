#include "ui/analysis/objects/source_table.h"

#include <utility>

#include "ui/frame/forms/field_limits.h"
#include "ui/frame/forms/table_list.h"
#include "ui/frame/forms/tool_form.h"

namespace gridman {

QStringList sourceTables(std::vector<TableKind> kinds, const QString& advice) {
    QStringList names = tableNames({.kinds = std::move(kinds), .needsObjects = true, .offersSelection = false});
    if (names.isEmpty()) tellNoTables(advice);
    return names;
}

QGroupBox* spacingGroup(QRadioButton* nodesOnly, QRadioButton* useMaximum, TDoubleEdit* distance, QLabel* unit) {
    propose(distance, defaultSpacing);
    refuseUpTo(distance, 0, "Distance must be greater than 0");
    auto* caption = new QLabel("&Distance:");
    for (QWidget* part : QWidgetList{caption, distance, unit}) {
        part->setEnabled(useMaximum->isChecked());
        QObject::connect(useMaximum, &QRadioButton::toggled, part, &QWidget::setEnabled);
    }
    return group("Distance between points",
                 column({nodesOnly, useMaximum, fields({{caption, row({distance, unit, stretch()})}}), stretch()}));
}

}  // namespace gridman
