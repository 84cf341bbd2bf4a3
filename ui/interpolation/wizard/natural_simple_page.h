#pragma once

#include <QCheckBox>

#include "platform/door.h"
#include "ui/interpolation/wizard/method_page.h"
#include "ui/interpolation/wizard/natural_run.h"

namespace gridman LU_DOOR {

/// "Simple Natural Neighbour Interpolation": all settings follow from the kind of surface.
class NaturalSimplePage : public GridPage {
public:
    explicit NaturalSimplePage(TInterpolateWizard& wizard);

    void Button48Click();  ///< Finish

    TDoubleEdit* DoubleEdit24 = realField("DoubleEdit24");  ///< cell size
    TDoubleEdit* DoubleEdit21 = realField("DoubleEdit21");  ///< aggregation distance
    TRadioGroup* RadioGroup4 = control<TRadioGroup>(
        "RadioGroup4", "Surface solution type",
        QStringList{"&Linear", "S&moothed, without overshoot", "Sm&oother, allowing overshoot"}, 1);
    QCheckBox* CheckBox4 = control<QCheckBox>("CheckBox4", "Pick boundary &region from map window");
    QLineEdit* Edit3 = control<QLineEdit>("Edit3");  ///< the output's name
    QPushButton* Button48 = finishButton("Button48", [this] { Button48Click(); });

private:
    void setDefaults() override;
    void cellSizeChanged() override;
    void proposeDistance();
    GridDimensions dimensions(double cellSize) const override;
    natneigh::NatNeighParams settings(double cellSize) const;

    double proposedDistance_ = 0;
};

}  // namespace gridman
