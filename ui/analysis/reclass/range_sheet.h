#pragma once

#include <functional>

#include "platform/door.h"
#include "platform/ui/spreadsheet.h"
#include "ui/analysis/reclass/class_ranges.h"

namespace gridman LU_DOOR {

/// Shows ranges with their classes and lets the user edit them. Of the columns for names and for new values only those
/// of the present kind of output show.
class RangeSheet : public platform::ui::Spreadsheet {
public:
    enum Column { LowerColumn = 1, UpperColumn, NameColumn, ValueColumn, ClassColourColumn, ValueColourColumn };

    RangeSheet(ClassRanges* ranges, QWidget* parent);

    /// Shows the ranges anew, after they were changed from outside.
    void showRanges();

    /// Called after the user changed a cell, or tried to: then with the reason why the value was not taken.
    std::function<void(const QString& refusal)> onEdited;

private:
    bool takeCell(int column, int row);
    void chooseColour(int row);

    ClassRanges& ranges_;
};

}  // namespace gridman
