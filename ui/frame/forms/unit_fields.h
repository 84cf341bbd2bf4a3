#pragma once

#include <QComboBox>
#include <QLineEdit>

#include "platform/door.h"
#include "ui/frame/session/unit_list.h"

namespace gridman LU_DOOR {

/// The longest description or name of a unit that a grid keeps, for `cutToBytes`.
constexpr int mostBytesOfGridText = 31;

/// The unit of a new grid's values: a list of the units, and a field for the name of the user's own, which is grey
/// while another is chosen. The controls are the form's.
class UnitFields {
public:
    /// Fills the list and chooses "User Defined".
    UnitFields(QComboBox* list, QLineEdit* ownName);

    void choose(GridUnitCode unit) const;

    GridUnitCode code() const { return UnitCodeFromName(list_->currentText()); }
    /// The name that the grid gets: the list's, or as much of the user's own as it keeps.
    QString name() const;

private:
    QComboBox* list_;
    QLineEdit* ownName_;
};

}  // namespace gridman
