#pragma once

#include <QComboBox>
#include <QLineEdit>
#include <QPushButton>
#include <string>

#include "platform/door.h"
#include "ui/frame/forms/tool_form.h"
#include "ui/frame/forms/unit_fields.h"

namespace gridman LU_DOOR {

/// "Grid Calculator - Save": the name, description and unit of the grid that an expression makes.
class TGridMathDlg : public ToolForm {
public:
    /// What the user has entered, as the engine takes it.
    struct Output {
        std::string table;
        std::string description;
        std::string zUnits;
        GridUnitCode zUnitCode;
    };

    TGridMathDlg(const QString& expression, const std::string& proposedTable);

    /// The answers; valid after OK.
    Output output() const;

    void OkButtonClick();

    QLineEdit* DescriptionEdit = control<QLineEdit>("DescriptionEdit");
    QComboBox* UnitBox = control<QComboBox>("UnitBox");
    QLabel* UserUnitLabel = control<QLabel>("UserUnitLabel", "Enter &user defined type: ");
    QLineEdit* UserUnitEdit = control<QLineEdit>("UserUnitEdit");
    QLineEdit* NameEdit = control<QLineEdit>("NameEdit");
    QPushButton* BrowseButton = control<QPushButton>("BrowseButton", "&Browse...");
    QPushButton* OkButton = control<QPushButton>("OkButton", "OK");
    QPushButton* CancelButton = control<QPushButton>("CancelButton", "Cancel");

private:
    void layOut();

    UnitFields unit_{UnitBox, UserUnitEdit};
};

}  // namespace gridman
