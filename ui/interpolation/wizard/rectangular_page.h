#pragma once

#include "platform/door.h"
#include "ui/interpolation/wizard/method_page.h"

namespace gridman LU_DOOR {

/// "Rectangular Interpolation": each cell blends the nearest point of each quadrant.
class RectangularPage : public GridPage {
public:
    explicit RectangularPage(TInterpolateWizard& wizard);

    void Button11Click();  ///< Finish

    TDoubleEdit* DoubleEdit1 = realField("DoubleEdit1");  ///< cell size
    TDoubleEdit* DoubleEdit2 = realField("DoubleEdit2");  ///< search radius
    QLineEdit* Edit18 = control<QLineEdit>("Edit18");     ///< the output's name
    QPushButton* Button11 = finishButton("Button11", [this] { Button11Click(); });

private:
    void setDefaults() override;
    GridDimensions dimensions(double cellSize) const override;
};

}  // namespace gridman
