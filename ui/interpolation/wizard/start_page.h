#pragma once

#include <QRadioButton>

#include "platform/door.h"
#include "ui/frame/controls/radio_group.h"
#include "ui/interpolation/wizard/interpolate_wizard.h"
#include "ui/interpolation/wizard/method_picture.h"

namespace gridman LU_DOOR {

/// "Select Interpolation Method": the wizard's first page.
class StartPage : public WizardPage {
public:
    explicit StartPage(TInterpolateWizard& wizard);

    void RadioGroup10Click();  ///< another method
    void Button2Click();       ///< Next

    TRadioGroup* RadioGroup10;  ///< the methods
    TRadioGroup* Variant = control<TRadioGroup>("Variant", "Natural neighbour", QStringList{"&Simple", "&Advanced"}, 2);
    MethodPicture* Image1 = control<MethodPicture>("Image1");  ///< a sketch of the chosen method
    QLabel* Memo1 = control<QLabel>("Memo1");                  ///< what it does
    QPushButton* Button2 = nextButton("Button2", [this] { Button2Click(); }, "N&ext >>");

private:
    TInterpolateWizard& wizard_;
};

}  // namespace gridman
