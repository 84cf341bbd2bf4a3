#pragma once

#include <QCheckBox>
#include <QLineEdit>
#include <optional>

#include "platform/door.h"
#include "ui/interpolation/modelling/modelling_wizard.h"
#include "ui/interpolation/point_table_page.h"

namespace gridman LU_DOOR {

/// The table of the sites, and the column of their weights or their attractiveness.
class SiteTablePage : public PlacedTablePage {
public:
    explicit SiteTablePage(TModellingWizard& wizard);

    /// Opens the page for the chosen model, if there is a table for it. What was chosen stays until another model is.
    void begin();
    /// Lists the tables that suit the chosen model; false when there is none.
    bool FillTableList();
    PointChoice choice() const override;

    void Button13Click();  ///< Open table
    void Button3Click();   ///< Back
    void Button2Click();   ///< Next

    QLineEdit* Edit1 = control<QLineEdit>("Edit1");  ///< description
    QCheckBox* CheckBox1 = control<QCheckBox>("CheckBox1", "Ignore &records containing zero");
    QPushButton* Button13 = button("Button13", "&Open table...", [this] { Button13Click(); });
    QPushButton* Button3 = backButton("Button3", [this] { Button3Click(); });
    QPushButton* Button2 = nextButton("Button2", [this] { Button2Click(); });

private:
    TModellingWizard& wizard_;
    std::optional<Model> filledFor_;
};

}  // namespace gridman
