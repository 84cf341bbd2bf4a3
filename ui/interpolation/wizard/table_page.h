#pragma once

#include <QCheckBox>
#include <QComboBox>
#include <QLineEdit>

#include "platform/door.h"
#include "ui/frame/forms/unit_fields.h"
#include "ui/interpolation/point_table_page.h"
#include "ui/interpolation/wizard/interpolate_wizard.h"

namespace gridman LU_DOOR {

/// "Select Table and Column": the points that are to be interpolated.
class TablePage : public PlacedTablePage {
public:
    explicit TablePage(TInterpolateWizard& wizard);

    void FillTableList();
    /// Opens this page, for whichever method is chosen.
    void Button12Click();
    void Button42Click();  ///< Open table
    void Button7Click();   ///< Open .tri file
    void Button5Click();   ///< Back
    void Button4Click();   ///< Next

    QCheckBox* CheckBox1 = control<QCheckBox>("CheckBox1", "&Ignore records containing zero");
    QLineEdit* Edit1 = control<QLineEdit>("Edit1");          ///< description
    QComboBox* ComboBox2 = control<QComboBox>("ComboBox2");  ///< unit
    QLineEdit* Edit2 = control<QLineEdit>("Edit2");          ///< the user's own unit
    QPushButton* Button42 = button("Button42", "&Open table...", [this] { Button42Click(); });
    QPushButton* Button7 = button("Button7", "Open .tri &file...", [this] { Button7Click(); });
    QPushButton* Button5 = backButton("Button5", [this] { Button5Click(); });
    QPushButton* Button4 = nextButton("Button4", [this] { Button4Click(); });

private:
    void layOut();
    PointChoice choice() const override;

    TInterpolateWizard& wizard_;
    UnitFields unit_{ComboBox2, Edit2};
};

}  // namespace gridman
