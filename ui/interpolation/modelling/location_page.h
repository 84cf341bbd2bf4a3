#pragma once

#include <QCheckBox>
#include <QSpinBox>

#include "platform/door.h"
#include "ui/interpolation/modelling/site_page.h"

namespace gridman LU_DOOR {

/// "Location Profiler": the mean distance from each cell to the sites around it.
class LocationPage : public SitePage {
public:
    explicit LocationPage(TModellingWizard& wizard);

    void CheckBox4Click();  ///< Decay curves
    void Button11Click();   ///< Settings
    void Button15Click();   ///< Finish

    TDoubleEdit* DoubleEdit1 = realField("DoubleEdit1", 1);  ///< cell size
    TDoubleEdit* DoubleEdit2 = realField("DoubleEdit2", 1);  ///< search radius
    TDoubleEdit* DoubleEdit3 = realField("DoubleEdit3", 1);  ///< display radius
    TDoubleEdit* DoubleEdit8 = realField("DoubleEdit8");     ///< exclusion radius
    QComboBox* ComboBox2 = control<QComboBox>("ComboBox2");  ///< unit of the radii
    ValueLabel* Panel4 = control<ValueLabel>("Panel4");      ///< the same when there is no choice
    ValueLabel* Panel15 = control<ValueLabel>("Panel15");    ///< dimensions
    ValueLabel* Panel16 = control<ValueLabel>("Panel16");    ///< file size
    QSpinBox* SpinEdit4 = control<QSpinBox>("SpinEdit4");    ///< fewest points
    QSpinBox* SpinEdit5 = control<QSpinBox>("SpinEdit5");    ///< most points
    QCheckBox* CheckBox4 = control<QCheckBox>("CheckBox4", "&Decay curves");
    QPushButton* Button11 = button("Button11", "Se&ttings...", [this] { Button11Click(); });
    TNTIBitBtn* NTIBitBtn4 = control<TNTIBitBtn>("NTIBitBtn4", "&Crow fly (straight line)");
    TNTIBitBtn* NTIBitBtn5 = control<TNTIBitBtn>("NTIBitBtn5", "Man&hattan (orthogonal)");
    QLineEdit* Edit19 = control<QLineEdit>("Edit19");  ///< the output's name
    QPushButton* Button17 = control<QPushButton>("Button17", "Bro&wse...");
    QPushButton* Button15 = finishButton("Button15", [this] { Button15Click(); });

private:
    void layOut();
    void setDefaults() override;
    void limitRadii() override;
    double reachFor(double displayRadius) const override;
};

}  // namespace gridman
