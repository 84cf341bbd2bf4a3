#pragma once

#include <QCheckBox>

#include "platform/door.h"
#include "ui/interpolation/wizard/method_page.h"

namespace gridman LU_DOOR {

/// "Inverse Distance Weighting Interpolation": each cell gets a weighted mean of the points around it.
class InverseDistancePage : public GridPage {
public:
    explicit InverseDistancePage(TInterpolateWizard& wizard);

    bool DoubleEdit5VerifyValue(double displayRadius) const;  ///< whether that radius is accepted
    void DoubleEdit32ValueChanged();                          ///< fewest points
    void DoubleEdit33ValueChanged();                          ///< most points
    void Button15Click();                                     ///< Finish

    TDoubleEdit* DoubleEdit3 = realField("DoubleEdit3");       ///< cell size
    TDoubleEdit* DoubleEdit4 = realField("DoubleEdit4");       ///< search radius
    TDoubleEdit* DoubleEdit5 = realField("DoubleEdit5");       ///< display radius
    TDoubleEdit* DoubleEdit6 = realField("DoubleEdit6");       ///< exponent
    TDoubleEdit* DoubleEdit7 = realField("DoubleEdit7");       ///< zone orientation
    TDoubleEdit* DoubleEdit8 = realField("DoubleEdit8");       ///< radius multiplier
    TDoubleEdit* DoubleEdit32 = integerField("DoubleEdit32");  ///< fewest points
    TDoubleEdit* DoubleEdit33 = integerField("DoubleEdit33");  ///< most points
    TDoubleEdit* DoubleEdit34 = integerField("DoubleEdit34");  ///< zones
    QCheckBox* CheckBox13 = control<QCheckBox>("CheckBox13", "Weight to furthest &point only");
    QLineEdit* Edit19 = control<QLineEdit>("Edit19");  ///< the output's name
    QPushButton* Button15 = finishButton("Button15", [this] { Button15Click(); });

private:
    void layOut();
    void setDefaults() override;
    GridDimensions dimensions(double cellSize) const override;
    bool acceptsCellSize(double cellSize) const override;
    void cellSizeChanged() override;
    /// The longer side of the grid, which reaches the display radius beyond the points.
    double longerSide(double displayRadius) const { return data().box.largerSide() + 2 * displayRadius; }
};

}  // namespace gridman
