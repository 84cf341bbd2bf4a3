#pragma once

#include <functional>

#include "platform/door.h"
#include "platform/ui/spreadsheet.h"
#include "ui/analysis/contour/level_list.h"

namespace gridman LU_DOOR {

/// Tells the user, translated, where a bound has to lie.
QString refusalFor(const LevelList::Room& room);
/// With how many decimals a sheet shows the bounds: `DecimalPlaces`, or more where it takes them to tell a row's two
/// apart.
int decimalsOfBounds(const LevelList& levels);

/// Shows a list of levels and lets the user edit their values and, through the host, their styles.
class LevelSheet : public platform::ui::Spreadsheet {
public:
    enum Column { LowerColumn = 1, UpperColumn, StyleColumn };

    LevelSheet(LevelList* levels, QWidget* parent);

    /// Shows the list anew, after it was changed from outside.
    void showLevels();

    /// Called after the user changed the list, or tried to: then with the reason why the value was not taken.
    std::function<void(const QString& refusal)> onEdited;

private:
    bool takeValue(int column, int row);
    void chooseStyle(int row);
    void drawSample(QPainter& painter, const QRect& box, const LevelStyle& style) const;

    LevelList& levels_;
};

}  // namespace gridman
