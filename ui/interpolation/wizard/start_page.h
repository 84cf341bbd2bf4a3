#pragma once

#include <QRadioButton>

#include "platform/door.h"
#include "ui/host/controls/radio_group.h"
#include "ui/interpolation/wizard/interpolate_wizard.h"
#include "ui/interpolation/wizard/method_picture.h"

namespace gridman LU_DOOR {

/// "Select Interpolation Method"
class StartPage : public WizardPage {
public:
    explicit StartPage(TInterpolateWizard& wizard);

    void RadioGroup10Click();
    void Button2Click();

    TRadioGroup* RadioGroup10;
    TRadioGroup* Variant = control<TRadioGroup>("Variant", "Natural neighbour", QStringList{"&Simple", "&Advanced"}, 2);
    MethodPicture* Image1 = control<MethodPicture>("Image1");
    QLabel* Memo1 = control<QLabel>("Memo1");
    QPushButton* Button2 = nextButton("Button2", [this] { Button2Click(); }, "N&ext >>");

private:
    TInterpolateWizard& wizard_;
};

}  // namespace gridman
