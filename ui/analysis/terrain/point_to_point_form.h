#pragma once

#include <QCheckBox>
#include <QComboBox>
#include <QPushButton>

#include "platform/door.h"
#include "ui/analysis/terrain/line_of_sight.h"
#include "ui/frame/controls/double_edit.h"
#include "ui/frame/forms/tool_form.h"
#include "ui/frame/session/gate_grid.h"
#include "ui/frame/session/picks.h"

namespace gridman LU_DOOR {

/// Asks whether two points on a grid can see each other. The window stays beside the host while the user draws line
/// after line; Cancel only hides it, and it keeps its settings until it is closed.
class TPointtoPoint : public ToolForm {
public:
    TPointtoPoint();

    /// Works on that grid alone or, given null, offers the open grids with the current one chosen. A gate grid that it
    /// held before is closed.
    void workOn(GateGrid gateGrid);
    /// The grid that it works on; null when no continuous grid is open.
    GridHeader* grid() const;
    void setEnds(const PickedLine& line);
    /// Closes the gate grid and has the window freed, whether it shows or not.
    void dismiss();

    void ComboBox3Change();  ///< another grid
    void Button3Click();     ///< Solve
    void Button4Click();     ///< 3D viewer
    void Button2Click();     ///< Cancel

    QComboBox* ComboBox3 = control<QComboBox>("ComboBox3");          ///< the open grids
    ValueLabel* Panel4 = control<ValueLabel>("Panel4");              ///< the gate grid
    TDoubleEdit* DoubleEdit1 = control<TDoubleEdit>("DoubleEdit1");  ///< from x
    TDoubleEdit* DoubleEdit2 = control<TDoubleEdit>("DoubleEdit2");  ///< from y
    TDoubleEdit* DoubleEdit3 = control<TDoubleEdit>("DoubleEdit3");  ///< from height
    QLabel* FromUnit = control<QLabel>("FromUnit");
    TDoubleEdit* DoubleEdit4 = control<TDoubleEdit>("DoubleEdit4");  ///< to x
    TDoubleEdit* DoubleEdit5 = control<TDoubleEdit>("DoubleEdit5");  ///< to y
    TDoubleEdit* DoubleEdit6 = control<TDoubleEdit>("DoubleEdit6");  ///< to height
    QLabel* ToUnit = control<QLabel>("ToUnit");
    QComboBox* ComboBox1 = control<QComboBox>("ComboBox1");          ///< curvature
    TDoubleEdit* DoubleEdit7 = control<TDoubleEdit>("DoubleEdit7");  ///< number of samples
    QCheckBox* CheckBox1 = control<QCheckBox>("CheckBox1", "&Plot on map");
    QCheckBox* CheckBox2 = control<QCheckBox>("CheckBox2", "Create results t&able");
    QPushButton* Button4 = control<QPushButton>("Button4", "&3D viewer");
    QPushButton* Button3 = control<QPushButton>("Button3", "&Solve");
    QPushButton* Button2 = control<QPushButton>("Button2", "Cancel");

protected:
    void FormShow() override;
    void FormClose() override { dismiss(); }
    void FormHide() override;

private:
    void layOut();
    /// What the fields ask; nothing, after a message, when they are refused.
    std::optional<SightQuestion> question();

    GateGrid gateGrid_;
    NumberedTables lineTables_{"LULine"};
    NumberedTables resultsTables_{"LUPTP"};
};

/// The Grid Manager's command: the ends are those of the line that is selected in the host.
void openPointToPoint();

}  // namespace gridman
