#include "ui/interpolation/wizard/interpolate_wizard.h"

#include "ui/frame/session/picks.h"
#include "ui/frame/session/session.h"
#include "ui/interpolation/extents_page.h"
#include "ui/interpolation/wizard/custom_page.h"
#include "ui/interpolation/wizard/inverse_distance_page.h"
#include "ui/interpolation/wizard/kriging_aggregation_page.h"
#include "ui/interpolation/wizard/kriging_grid_page.h"
#include "ui/interpolation/wizard/kriging_settings_page.h"
#include "ui/interpolation/wizard/natural_advanced_pages.h"
#include "ui/interpolation/wizard/natural_simple_page.h"
#include "ui/interpolation/wizard/rectangular_page.h"
#include "ui/interpolation/wizard/start_page.h"
#include "ui/interpolation/wizard/table_page.h"
#include "ui/interpolation/wizard/tin_grid_page.h"
#include "ui/interpolation/wizard/tin_page.h"

namespace gridman {
namespace {

constexpr int helpTopic = 100;
constexpr int tableTopic = 105;
constexpr int triangulationTopic = 110;
constexpr int inverseDistanceTopic = 120;
constexpr int naturalNeighbourTopic = 130;
constexpr int rectangularTopic = 140;
constexpr int krigingTopic = 150;
constexpr int customTopic = 160;

void setTopicOfPages(int topic, std::initializer_list<QWidget*> pages) {
    for (QWidget* page : pages) platform::ui::setHelpTopic(page, topic);
}

}  // namespace

TInterpolateWizard::TInterpolateWizard()
    : WizardForm(helpTopic),
      TabSheet1(new StartPage(*this)),
      TabSheet2(new TablePage(*this)),
      TabSheet3(new ExtentsPage(*this, "TabSheet3")),
      TabSheet4(new RectangularPage(*this)),
      TabSheet5(new InverseDistancePage(*this)),
      TabSheet6(new TinPage(*this)),
      TabSheet7(new TinGridPage(*this)),
      TabSheet8(new NaturalSimplePage(*this)),
      TabSheet9(new NaturalAggregationPage(*this)),
      TabSheet11(new NaturalSolutionPage(*this)),
      TabSheet10(new NaturalGridPage(*this)),
      TabSheet12(new KrigingAggregationPage(*this)),
      TabSheet13(new KrigingGridPage(*this)),
      TabSheet14(new KrigingSettingsPage(*this)),
      TabSheet15(new CustomPage(*this)),
      firstPages_{
          {InterpolationMethod::Rectangular, TabSheet4},
          {InterpolationMethod::InverseDistance, TabSheet5},
          {InterpolationMethod::Triangulation, TabSheet6},
          {InterpolationMethod::SimpleNaturalNeighbour, TabSheet8},
          {InterpolationMethod::AdvancedNaturalNeighbour, TabSheet9},
          {InterpolationMethod::Kriging, TabSheet12},
          {InterpolationMethod::CustomEstimation, TabSheet15},
      } {
    setTopicOfPages(tableTopic, {TabSheet2, TabSheet3});
    setTopicOfPages(triangulationTopic, {TabSheet6, TabSheet7});
    setTopicOfPages(inverseDistanceTopic, {TabSheet5});
    setTopicOfPages(naturalNeighbourTopic, {TabSheet8, TabSheet9, TabSheet10, TabSheet11});
    setTopicOfPages(rectangularTopic, {TabSheet4});
    setTopicOfPages(krigingTopic, {TabSheet12, TabSheet13, TabSheet14});
    setTopicOfPages(customTopic, {TabSheet15});
}

void TInterpolateWizard::FormShow() {
    PickPending.clear(PickWaiter::NaturalNeighbour);
    TabSheet1->open();
    TabSheet2->FillTableList();
}

void TInterpolateWizard::beginMethod() {
    firstPages_.at(MethodCode)->begin(points);
}

}  // namespace gridman

LU_EXPORT void callInterpolate() {
    gridman::runEntry("Error in Interpolation: ", [] { gridman::TInterpolateWizard().showModal(); });
}
