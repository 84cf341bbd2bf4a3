#pragma once

#include <QCheckBox>
#include <QComboBox>
#include <QLineEdit>
#include <QListWidget>

#include "platform/door.h"
#include "ui/host/forms/projection_form.h"
#include "ui/host/forms/unit_fields.h"
#include "ui/interpolation/wizard/interpolate_wizard.h"

namespace gridman LU_DOOR {

/// "Select Table and Column": the points that are to be interpolated.
class TablePage : public WizardPage {
public:
    explicit TablePage(TInterpolateWizard& wizard);

    /// Empty when there is none to choose.
    QString tableName() const;
    QString columnName() const;

    void FillTableList();
    void ListBox1Click();
    /// Opens this page, for whichever method is chosen.
    void Button12Click();
    void Button42Click();
    void Button7Click();
    void Button27Click();
    void Button5Click();
    void Button4Click();

    QListWidget* ListBox1 = control<QListWidget>("ListBox1");  ///< tables
    QListWidget* ListBox2 = control<QListWidget>("ListBox2");  ///< columns
    QCheckBox* CheckBox1 = control<QCheckBox>("CheckBox1", "&Ignore records containing zero");
    QLineEdit* Edit1 = control<QLineEdit>("Edit1");          ///< description
    QComboBox* ComboBox2 = control<QComboBox>("ComboBox2");  ///< unit
    QLineEdit* Edit2 = control<QLineEdit>("Edit2");          ///< the user's own unit
    QComboBox* ComboBox3 = control<QComboBox>("ComboBox3");  ///< X column
    QComboBox* ComboBox4 = control<QComboBox>("ComboBox4");  ///< Y column
    ValueLabel* ProjectionName = control<ValueLabel>("ProjectionName");
    QPushButton* Button27 = button("Button27", "P&rojection...", [this] { Button27Click(); });
    QPushButton* Button42 = button("Button42", "&Open table...", [this] { Button42Click(); });
    QPushButton* Button7 = button("Button7", "Open .tri &file...", [this] { Button7Click(); });
    QPushButton* Button5 = backButton("Button5", [this] { Button5Click(); });
    QPushButton* Button4 = nextButton("Button4", [this] { Button4Click(); });

private:
    void layOut();
    bool isComplete();
    PointChoice choice() const;

    TInterpolateWizard& wizard_;
    UnitFields unit_{ComboBox2, Edit2};
    TProjection chooser_;
};

}  // namespace gridman
