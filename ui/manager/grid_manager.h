#pragma once

#include <QAction>
#include <QSplitter>
#include <QToolButton>
#include <utility>
#include <vector>

#include "platform/door.h"
#include "ui/frame/controls/check_list.h"
#include "ui/frame/forms/tool_form.h"
#include "ui/frame/session/open_grids.h"
#include "ui/frame/session/window_slot.h"
#include "ui/grids/housekeeping/grid_pages.h"
#include "ui/manager/command_table.h"

namespace gridman LU_DOOR {

/// "Grid Manager": the view of `openGrids()`, with the pages of the current grid and the buttons and menus that
/// command_table.cpp lists. Closing only hides it.
class TGridManager : public ToolForm {
public:
    TGridManager();

    void ToolButton1Click();  ///< Info: shows or hides the pages
    /// The user has changed a box of a row.
    void CheckNListBox1ClickCheck(int row, GridBox box);
    void UpdateMenuStates();

    /// The button or menu item of that name in the table of commands; throws when there is none.
    QAction& command(const QString& name) const;

    TCheckNListBox* CheckNListBox1 = control<TCheckNListBox>("CheckNListBox1");  ///< the open grids
    QToolButton* ToolButton1 = control<QToolButton>("ToolButton1");              ///< Info
    GridPages* PageControl1 = control<GridPages>("PageControl1");                ///< describes the current grid

protected:
    void FormShow() override;
    void FormHide() override;

private:
    friend void restoreGridManagerPlace();
    friend void saveGridManagerPlace();

    void layOut();
    QLayout* makeHeader();
    QLayout* makeToolBar();
    QToolButton* makeButton(const ManagerButton& button);
    QAction* makeAction(const ManagerCommand& command);
    void followOpenGrids();

    void showRow(int row);
    void showRows();
    void showCurrentGrid();
    void showPages(bool shown);

    QSplitter* splitter_ = new QSplitter(Qt::Vertical, this);
    std::vector<std::pair<const ManagerCommand*, QAction*>> actions_;
    int pagesHeight_ = 280;  ///< that they have when they are shown next
};

/// The one Grid Manager, which lives from the system's start to its end.
extern WindowSlot<TGridManager> gridManager;

/// These put the window where it was in the last session, and store its corner among the preferences.
void restoreGridManagerPlace();
void saveGridManagerPlace();

}  // namespace gridman
