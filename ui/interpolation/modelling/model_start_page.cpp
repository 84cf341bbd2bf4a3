#include "ui/interpolation/modelling/model_start_page.h"

#include "ui/frame/host/host_table.h"
#include "ui/interpolation/modelling/site_table_page.h"

namespace gridman {
namespace {

QString descriptionOf(Model model) {
    if (model == Model::LocationProfile) {
        return TranslateText(
            "Cell values are calculated as the average distance to all points found inside of a user-defined search "
            "radius. Near points count more than far ones, by the decay curves.");
    }
    if (model == Model::SingleSite) {
        return TranslateText(
            "The trade area for a selected retail site is calculated using the distance customers live from the "
            "retail site and the ability of the site to attract customers. Cell values represent the probability of "
            "a person patronizing the site.");
    }
    return TranslateText(
               "Trade areas for a selection of retail sites are calculated using the distance customers live from "
               "the retail site and the ability of the site to attract customers.") +
           '\n' +
           TranslateText(
               "Cell values represent the probability of a person patronizing any one of the sites in the selection.");
}

}  // namespace

ModelStartPage::ModelStartPage(TModellingWizard& wizard)
    : WizardPage(wizard, "TabSheet1", "Select Modelling Method"), wizard_(wizard) {
    Memo1->setTextFormat(Qt::PlainText);
    Memo1->setWordWrap(true);
    Memo1->setAlignment(Qt::AlignTop);
    // Room for the longest description, so that the picture keeps its size from model to model.
    Memo1->setMinimumHeight(5 * Memo1->fontMetrics().lineSpacing());
    QGroupBox* methods = group("Method", fields({{RadioButton1}, {RadioButton2}}));
    QGroupBox* sites = group("Trade area of", fields({{RadioButton3}, {RadioButton4}}));
    QGroupBox* explanation = group("How it works", column({grow(Image3), Memo1}));
    setContent(hostTableCount() > 0 ? "Choose what the grid is to tell about your sites."
                                    : "No table is open. Open the table of your sites first.",
               {grow(row({column({methods, sites, stretch()}), grow(explanation)}))},
               buttonRow({Button4, cancelButton()}));

    for (QRadioButton* first : {RadioButton1, RadioButton3}) {
        first->setChecked(true);
        form.on(first, &QRadioButton::toggled, [this] { RadioButton1Click(); });
    }
    RadioButton1Click();
}

Model ModelStartPage::chosenModel() const {
    if (RadioButton1->isChecked()) return Model::LocationProfile;
    return RadioButton3->isChecked() ? Model::SingleSite : Model::MultipleSites;
}

void ModelStartPage::RadioButton1Click() {
    const Model model = chosenModel();
    for (QRadioButton* sites : {RadioButton3, RadioButton4}) sites->setEnabled(model != Model::LocationProfile);
    Image3->setModel(model);
    Memo1->setText(descriptionOf(model));
}

void ModelStartPage::Button4Click() {
    wizard_.ModelMode = chosenModel();
    wizard_.TabSheet2->begin();
}

}  // namespace gridman
