#include "ui/interpolation/modelling/modelling_wizard.h"

#include "ui/frame/session/picks.h"
#include "ui/frame/session/session.h"
#include "ui/interpolation/extents_page.h"
#include "ui/interpolation/modelling/curves_page.h"
#include "ui/interpolation/modelling/huff_page.h"
#include "ui/interpolation/modelling/location_page.h"
#include "ui/interpolation/modelling/model_start_page.h"
#include "ui/interpolation/modelling/site_table_page.h"

namespace gridman {
namespace {

constexpr int helpTopic = 200;

}  // namespace

TModellingWizard::TModellingWizard()
    : WizardForm(helpTopic),
      points(tooFewSites),
      TabSheet1(new ModelStartPage(*this)),
      TabSheet2(new SiteTablePage(*this)),
      TabSheet3(new ExtentsPage(*this, "TabSheet3")),
      TabSheet4(new HuffPage(*this)),
      TabSheet5(new LocationPage(*this)),
      TabSheet6(new CurvesPage(*this)) {}

void TModellingWizard::FormShow() {
    PickPending.clear(PickWaiter::HuffModel);
    TabSheet1->open();
}

void TModellingWizard::beginModel() {
    if (ModelMode == Model::LocationProfile) {
        TabSheet5->begin();
    } else {
        TabSheet4->begin();
    }
}

}  // namespace gridman

LU_EXPORT void callModel() {
    gridman::runEntry("Error in Model: ", [] { gridman::TModellingWizard().showModal(); });
}
