#pragma once

#include <QComboBox>
#include <QPushButton>
#include <functional>

#include "platform/door.h"
#include "ui/frame/forms/tool_form.h"
#include "ui/frame/session/open_grids.h"
#include "ui/frame/session/window_slot.h"
#include "ui/grids/legends/legend_tree.h"

namespace gridman LU_DOOR {

/// "Grid Legends": a small window beside the map with the colour stops or classes of one of the open grids. Its list
/// follows theirs, and it hides with the last of them.
class TquickLegend : public ToolForm {
public:
    /// What "..." does with a classified grid. Without one the button is grey for those.
    using ClassEditor = std::function<void(GridHeader& grid)>;

    explicit TquickLegend(ClassEditor editClasses = {});

    /// Shows the chosen grid as it is now.
    void ComboBox1Click();
    void Button1Click();  ///< "...": edits the grid's colours or classes

    LegendTree* TreeView1 = control<LegendTree>("TreeView1");  ///< the legend
    ValueLabel* Panel1 = control<ValueLabel>("Panel1");        ///< the grid's units or description
    QComboBox* ComboBox1 = control<QComboBox>("ComboBox1");    ///< the open grids
    QPushButton* Button1 = control<QPushButton>("Button1", "...");

protected:
    void FormShow() override;
    void FormHide() override;

private:
    void listGrids(const GridHeader* chosen);
    void fillTree();

    const ClassEditor editClasses_;
};

/// The one such window, made at the start, hidden.
extern WindowSlot<TquickLegend> quickLegendWindow;

}  // namespace gridman
