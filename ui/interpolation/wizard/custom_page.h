#pragma once

#include <QRadioButton>

#include "platform/door.h"
#include "ui/interpolation/wizard/method_page.h"

namespace gridman LU_DOOR {

/// "Custom Point Estimation": a plain statistic of the points around each cell.
class CustomPage : public GridPage {
public:
    explicit CustomPage(TInterpolateWizard& wizard);

    /// Either way to search was chosen.
    void RadioButton1Click();
    void RadioGroup9Click();  ///< another calculation
    void Button74Click();     ///< Finish

    TDoubleEdit* DoubleEdit27 = realField("DoubleEdit27");     ///< cell size
    TDoubleEdit* DoubleEdit29 = realField("DoubleEdit29");     ///< search radius
    TDoubleEdit* DoubleEdit30 = integerField("DoubleEdit30");  ///< fewest points in the radius
    TDoubleEdit* DoubleEdit31 = integerField("DoubleEdit31");  ///< closest points
    QRadioButton* RadioButton1 = control<QRadioButton>("RadioButton1", "In-&radius search");
    QRadioButton* RadioButton2 = control<QRadioButton>("RadioButton2", "Closest &points");
    TRadioGroup* RadioGroup9 = control<TRadioGroup>(
        "RadioGroup9", "Calculation:",
        QStringList{"Sum &of values", "M&inimum value", "&Average value", "Ma&ximum value", "Coun&t", "Me&dian value"},
        1);
    QLineEdit* Edit5 = control<QLineEdit>("Edit5");  ///< the output's name
    QPushButton* Button74 = finishButton("Button74", [this] { Button74Click(); });

private:
    void setDefaults() override;
    GridDimensions dimensions(double cellSize) const override;
    bool acceptsCellSize(double cellSize) const override { return acceptsAlongLongerSide(cellSize); }

    /// The output's name as last proposed; it follows the calculation until the user changes it.
    QString lastProposal_;
};

}  // namespace gridman
