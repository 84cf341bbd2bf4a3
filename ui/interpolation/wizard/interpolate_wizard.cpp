#include "ui/interpolation/wizard/interpolate_wizard.h"

#include "ui/host/picks.h"
#include "ui/host/session.h"
#include "ui/interpolation/extents_page.h"
#include "ui/interpolation/wizard/rectangular_page.h"
#include "ui/interpolation/wizard/start_page.h"
#include "ui/interpolation/wizard/table_page.h"

namespace gridman {

TInterpolateWizard::TInterpolateWizard()
    : TabSheet1(new StartPage(*this)),
      TabSheet2(new TablePage(*this)),
      TabSheet3(new ExtentsPage(*this, "TabSheet3")),
      TabSheet4(new RectangularPage(*this)),
      firstPages_{
          {InterpolationMethod::Rectangular, TabSheet4},
      } {
    preferDataDirectory();
}

void TInterpolateWizard::FormShow() {
    PickPending.clear(PickWaiter::NaturalNeighbour);
    TabSheet1->open();
    TabSheet2->FillTableList();
}

void TInterpolateWizard::beginMethod() {
    firstPages_.at(MethodCode)->prepare(points.extents());
}

}  // namespace gridman

LU_EXPORT void callInterpolate() {
    gridman::runEntry("Error in Interpolation: ", [] { gridman::TInterpolateWizard().showModal(); });
}
