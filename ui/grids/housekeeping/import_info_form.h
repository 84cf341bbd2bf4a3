#pragma once

#include <QCheckBox>
#include <QComboBox>
#include <QPushButton>

#include "platform/door.h"
#include "ui/frame/controls/double_edit.h"
#include "ui/frame/forms/tool_form.h"
#include "ui/frame/forms/unit_fields.h"

namespace gridman LU_DOOR {

struct ImportedUnit {
    GridUnitCode code = GridUnitCode::UserDefined;
    QString name;
};

/// Asks for what a file to be imported doesn't tell: the value that marks its empty cells, or the unit of its values.
/// It keeps its answers from one question to the next.
class TGridImportInfo : public ToolForm {
public:
    TGridImportInfo();

    /// These ask the two questions, and are false after a cancel.
    bool askNullValue(const QString& fileName);
    bool askZUnits(const QString& fileName);

    double NullValueChoice() const { return DoubleEdit1->Value(); }
    ImportedUnit ZUnitChoice() const;

    QLabel* Label2 = control<QLabel>("Label2");                      ///< the question
    QComboBox* Combobox1 = control<QComboBox>("Combobox1");          ///< unit type
    QLineEdit* Edit2 = control<QLineEdit>("Edit2");                  ///< the user's own unit
    TDoubleEdit* DoubleEdit1 = control<TDoubleEdit>("DoubleEdit1");  ///< null value
    QCheckBox* CheckBox1 = control<QCheckBox>("CheckBox1", "&Use for all imports of similar type.");
    QPushButton* Button1 = control<QPushButton>("Button1", "OK");
    QPushButton* Button2 = control<QPushButton>("Button2", "Cancel");

private:
    /// Shows the form with one of its two sets of fields.
    bool askWith(QWidget* shown, QWidget* firstField, const QString& caption, int helpTopic);

    QWidget* nullFields_ = panel(fields({{"&Null Value", DoubleEdit1}}));
    QWidget* unitFields_ = panel(fields({{"U&nit type:", Combobox1}, {"&Enter user defined type: ", Edit2}}));
    UnitFields units_{Combobox1, Edit2};
};

}  // namespace gridman
