#pragma once

#include "platform/door.h"
#include "ui/frame/forms/wizard_form.h"
#include "ui/interpolation/data_extents.h"
#include "ui/interpolation/unit_labels.h"

namespace gridman LU_DOOR {

/// "Data Extents": a look at the points from any page of a wizard, to which it leads back.
class ExtentsPage : public WizardPage {
public:
    ExtentsPage(WizardForm& form, const char* name, QString caption = "Data Extents");

    /// Shows these extents in place of the current page.
    void present(const DataExtents& data);

    void Button18Click();  ///< Close
    bool closeQuery() override;

    ValueLabel* XMin = control<ValueLabel>("XMin");
    ValueLabel* XMax = control<ValueLabel>("XMax");
    ValueLabel* YMin = control<ValueLabel>("YMin");
    ValueLabel* YMax = control<ValueLabel>("YMax");
    ValueLabel* ZMin = control<ValueLabel>("ZMin");
    ValueLabel* ZMax = control<ValueLabel>("ZMax");
    ValueLabel* PointDensity = control<ValueLabel>("PointDensity");
    UnitLabels DistanceUnits;
    UnitLabels ValueUnits;
    QPushButton* Button18 = nextButton("Button18", [this] { Button18Click(); }, "&Close");

private:
    WizardPage* ReturnPage = nullptr;
};

}  // namespace gridman
