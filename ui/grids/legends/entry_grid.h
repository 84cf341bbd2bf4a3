#pragma once

#include <functional>

#include "platform/door.h"
#include "ui/frame/controls/string_grid.h"
#include "ui/grids/legends/legend_settings.h"

namespace gridman LU_DOOR {

/// The entries of a legend as rows of value, percentile and two check boxes, which say what of them is labelled. It
/// only shows them; a click or the space bar on a box asks for it to be turned over, and a number that is typed or
/// pasted belongs into the fields beside it.
class EntryGrid : public TAdvStringGrid {
public:
    explicit EntryGrid(QWidget* parent = nullptr);

    /// Shows the entries of these settings. The current row stays, as far as it can.
    void showEntries(const LegendSettings& settings);

    std::function<void(LabelKind kind, int row)> onToggle;
    std::function<void(QKeyEvent* key)> onTyped;

protected:
    void keyPressEvent(QKeyEvent* event) override;

private:
    void toggle(int row, int column) const;
};

}  // namespace gridman
