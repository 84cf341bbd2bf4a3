#pragma once

#include <QCheckBox>
#include <optional>
#include <string>

#include "platform/door.h"
#include "platform/system.h"
#include "ui/interpolation/wizard/method_page.h"

namespace gridman LU_DOOR {

/// "TIN Interpolation: Create TRI": joins the points into a network of triangles.
class TinPage : public MethodPage {
public:
    explicit TinPage(TInterpolateWizard& wizard);

    void CheckBox3Click();  ///< Save .tri file
    void Button22Click();   ///< Browse
    void Button20Click();   ///< Next

    TDoubleEdit* DoubleEdit9 = realField("DoubleEdit9");    ///< longest side
    TDoubleEdit* DoubleEdit10 = realField("DoubleEdit10");  ///< coincident distance
    TRadioGroup* RadioGroup2 =
        control<TRadioGroup>("RadioGroup2", "Coincident point aggregation",
                             QStringList{"M&inimum value", "&Average value", "Ma&ximum value", "Me&dian value",
                                         "A&verage of min && max values", "S&um of values"},
                             2);
    QCheckBox* CheckBox3 = control<QCheckBox>("CheckBox3", "&Save .tri file");
    QLineEdit* Edit20 = control<QLineEdit>("Edit20");  ///< the name of the .tri file
    QPushButton* Button22 = button("Button22", "Bro&wse...", [this] { Button22Click(); });
    QPushButton* Button20 = nextButton("Button20", [this] { Button20Click(); });

private:
    /// Everything that goes into a TIN file.
    struct Network {
        std::string TinFileName;
        int pointsRevision;
        double maxSide;
        double coincidentDistance;
        int aggregation;

        bool operator==(const Network&) const = default;
    };

    void setDefaults() override;
    Network chosenNetwork() const;
    bool build();

    platform::TempFile unsavedFile_;
    std::optional<Network> built_;
};

}  // namespace gridman
