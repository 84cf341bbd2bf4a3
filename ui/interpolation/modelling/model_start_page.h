#pragma once

#include <QRadioButton>

#include "platform/door.h"
#include "ui/interpolation/modelling/model_picture.h"
#include "ui/interpolation/modelling/modelling_wizard.h"

namespace gridman LU_DOOR {

/// "Select Modelling Method": the first page, on which the model is chosen.
class ModelStartPage : public WizardPage {
public:
    explicit ModelStartPage(TModellingWizard& wizard);

    void RadioButton1Click();  ///< any of the four choices
    void Button4Click();       ///< Next

    QRadioButton* RadioButton1 = control<QRadioButton>("RadioButton1", "&Location Profiler");
    QRadioButton* RadioButton2 = control<QRadioButton>("RadioButton2", "&Trade Area Analysis");
    QRadioButton* RadioButton3 = control<QRadioButton>("RadioButton3", "&Single site");
    QRadioButton* RadioButton4 = control<QRadioButton>("RadioButton4", "&Multiple sites");
    ModelPicture* Image3 = control<ModelPicture>("Image3");  ///< a sketch of the chosen model
    QLabel* Memo1 = control<QLabel>("Memo1");                ///< what the chosen model does
    QPushButton* Button4 = nextButton("Button4", [this] { Button4Click(); });

private:
    Model chosenModel() const;

    TModellingWizard& wizard_;
};

}  // namespace gridman
