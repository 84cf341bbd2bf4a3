#pragma once

#include <QGroupBox>
#include <QLabel>
#include <QRadioButton>
#include <QStringList>
#include <vector>

#include "platform/door.h"
#include "ui/frame/controls/double_edit.h"
#include "ui/frame/host/host_table.h"

/// What the forms share that convert the objects of a table.
namespace gridman LU_DOOR {

/// The open tables of those kinds that have objects. When there is none, the user has been told, with `advice` where
/// points, which columns of places give, would not do.
QStringList sourceTables(std::vector<TableKind> kinds, const QString& advice = {});

/// The distance between points that a form proposes, in the table's unit.
constexpr double defaultSpacing = 1000;

/// The card "Distance between points" of a form's controls. `distance` starts at `defaultSpacing`, and is grey unless
/// `useMaximum` is chosen.
QGroupBox* spacingGroup(QRadioButton* nodesOnly, QRadioButton* useMaximum, TDoubleEdit* distance, QLabel* unit);

/// A flag of an engine's parameter record.
constexpr int engineFlag(bool isSet) {
    return isSet ? -1 : 0;
}

}  // namespace gridman
