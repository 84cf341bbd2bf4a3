#pragma once

#include <QPointF>
#include <QPushButton>
#include <vector>

#include "platform/door.h"
#include "spatial/records.h"
#include "ui/frame/controls/double_edit.h"
#include "ui/frame/controls/radio_group.h"
#include "ui/frame/forms/grid_choice.h"
#include "ui/frame/forms/tool_form.h"

namespace gridman LU_DOOR {

/// Where the viewers stand, in the grid's coordinate system.
struct ViewPlaces {
    std::vector<QPointF> points;
    /// They came from several objects and are shown as a list; otherwise there is one, which can be typed over.
    bool areListed = false;
};

/// Makes and maps a grid of what can be seen from one or more points.
class TViewShed : public ToolForm {
public:
    TViewShed(ViewPlaces places, GridHeader* gateGrid);

    void ComboBox3Change();  ///< another grid
    void Button1Click();     ///< OK

    QComboBox* ComboBox3 = control<QComboBox>("ComboBox3");  ///< the open grids
    ValueLabel* Panel4 = control<ValueLabel>("Panel4");      ///< the gate grid
    TRadioGroup* RadioGroup1 =
        control<TRadioGroup>("RadioGroup1", "Viewshed method",
                             QStringList{"&Simple calculation (classified grid: visible / invisible)",
                                         "&Complex calculation ( +/- height to make JUST visible)"},
                             1);
    TDoubleEdit* DoubleEdit4 = control<TDoubleEdit>("DoubleEdit4");  ///< x
    TDoubleEdit* DoubleEdit5 = control<TDoubleEdit>("DoubleEdit5");  ///< y
    QComboBox* ComboBox1 = control<QComboBox>("ComboBox1");          ///< the listed points
    TDoubleEdit* DoubleEdit6 = control<TDoubleEdit>("DoubleEdit6");  ///< height of the eye
    QLabel* HeightUnit = control<QLabel>("HeightUnit");
    TDoubleEdit* DoubleEdit7 = control<TDoubleEdit>("DoubleEdit7");  ///< height of what is looked at
    QLabel* OffsetUnit = control<QLabel>("OffsetUnit");
    TDoubleEdit* DoubleEdit8 = control<TDoubleEdit>("DoubleEdit8");  ///< radius
    QComboBox* ComboBox7 = control<QComboBox>("ComboBox7");          ///< its unit on a grid in degrees
    QLabel* Label11 = control<QLabel>("Label11");                    ///< its unit on any other
    QComboBox* ComboBox2 = control<QComboBox>("ComboBox2");          ///< curvature
    QLineEdit* Edit2 = control<QLineEdit>("Edit2");                  ///< description
    QLineEdit* Edit1 = control<QLineEdit>("Edit1");                  ///< file name
    QPushButton* Button3 = control<QPushButton>("Button3", "&Browse...");
    QPushButton* Button1 = control<QPushButton>("Button1", "OK");
    QPushButton* Button2 = control<QPushButton>("Button2", "Cancel");

protected:
    void FormHide() override;

private:
    void layOut();
    QGroupBox* placesCard();
    void proposeRadius(const GridHeader& grid);
    std::vector<spatial::ViewPoint> viewPoints();

    GridChoice source_;
    ViewPlaces places_;
    bool isLongLat_ = false;
    double proposedRadius_ = 0;
};

/// The Grid Manager's command: the viewers stand on the points that are selected in the host.
void OpenViewshedForCurrentGrid();

}  // namespace gridman
